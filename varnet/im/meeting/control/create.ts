/*
 * Calls the people of a conversation into a new meeting. The exported function finds the session,
 * settles whom to call, asks the server for a room and hands its answer to startConference; each
 * step can end the attempt, mostly after telling the user why. The flag running.isCreating is set
 * only once the callees are settled and lasts until call() has settled. Only then is a call looked
 * for that came in meanwhile.
 */
import ondrel from 'ondrel';
import { codeOf, reasonOf } from '../../../shared/answers/answer';
import { handsFree } from '../../../shared/answers/free-hands';
import { fromHere } from '../../../shared/answers/here';
import { getText } from '../../../shared/lang';
import type { SessionRecord } from '../../../shared/types';
import { record, text } from '../../../shared/values/read';
import { openOrCreateSession } from '../../opener';
import { NO_CONTACT } from '../../opener/request';
import { sendLocalTips } from '../../send';
import { store } from '../../store';
import { type MeetingPerson, readParticipants, readPerson } from '../../store/meetings';
import { CONFERENCE_MEDIA_AUDIO } from '../../store/meetings/constants';
import { getCurrUid, ownPerson, showConfirm, showErrorMsg } from '../../store/meetings/talk';
import { conferenceBase } from '../media/door';
import type { CurrentMeeting } from './current';
import { takeMissedCall } from './join';
import { answerToCall } from './lost-call';
import { startConference } from './meeting';
import { isMaxBrowser } from './permissions';
import { running } from './running';
import { meetingScreens } from './screens';
import { throttled } from './throttled';

/**
 * A groupId of '0' stands for a call outside a group. The users include the caller himself when a
 * single person is called.
 */
interface Callees {
  groupId: string;
  users: readonly MeetingPerson[];
}

function tellOldBrowser(): void {
  void showConfirm({
    title: getText('conference.tip', '提示'),
    content: getText(
      'conference.error.browser',
      '当前浏览器不支持该会议，最小支持chrome67、firefox60、safari11浏览器',
    ),
    btnType: 'know',
  });
}

function calleeOf(session: SessionRecord): Callees | undefined {
  const { id, avatarUrl, title, isOneCompany, isExternalUser } = session;
  // Only '0' in isExternalUser rules a person out, so a session without that field still counts as
  // a contact. With isOneCompany '0' and isExternalUser '0' the user gets a tip in the
  // conversation and no call is made.
  const isContact = isOneCompany === '1' || isExternalUser !== '0';
  if (!isContact) {
    void sendLocalTips(id, { event: 'notFriend' });
    return undefined;
  }
  return { groupId: '0', users: [ownPerson(), { uid: id, avatar_url: avatarUrl, name: title }] };
}

async function chosenMembers({ id }: SessionRecord): Promise<Callees | undefined> {
  // Taken before the members are fetched: if the user starts to write meanwhile, the chooser is
  // not opened over his work.
  const mayAsk = handsFree();
  const members = await store.action.group.syncGroupMemberList(id, true);
  if (!mayAsk()) return undefined;
  if (members.length === 0) {
    const told = getText('conference.error.getUserList', '获取群成员未成功，无法发起会议！');
    showErrorMsg(told);
    return undefined;
  }
  // Members are read one by one, so that the fields which the chooser needs can be added from the
  // very member. One that readParticipants drops yields an empty list and disappears.
  const users = members.flatMap((member) =>
    readParticipants([member]).map((user) => ({
      ...user,
      corp_list: member.corp_list,
      is_one_company: text(member.is_one_company),
      is_external_user: text(member.is_external_user),
      checked: user.uid === getCurrUid(),
    })),
  );
  const chosen = await meetingScreens().ChooseConferenceUsers({ isCreate: true, users });
  // A choice of one person is no meeting and ends like a closed chooser, without a message.
  return chosen && chosen.length > 1 ? { groupId: id, users: chosen } : undefined;
}

async function calleesOf(session: SessionRecord): Promise<Callees | undefined> {
  if (session.type === ondrel.CONVERSATION_TYPE_SINGLE) return calleeOf(session);
  if (session.type === ondrel.CONVERSATION_TYPE_GROUP) return chosenMembers(session);
  showErrorMsg(getText('conference.error.type', '会话类型不支持创建会议。'));
  return undefined;
}

/** The conversation to meet in. A person who is called from his card may have none yet: one is made. */
async function sessionOf(id: string | null): Promise<SessionRecord | undefined> {
  const { sessionInfo } = store.state.session;
  const opened =
    id && !sessionInfo.has(id)
      ? await openOrCreateSession({
          sessionId: id,
          openSession: false,
          needAddFriendErrMsg: getText(
            'hostCall.stranger',
            '非好友不允许通话，清先添加 {uname} 为联系人',
          ),
        })
      : undefined;
  // Read again, since the opener puts the new session into the store. For somebody who is no
  // contact the opener was given its own message, so a second one is left out.
  const session = id ? sessionInfo.get(id) : undefined;
  if (!session && codeOf(opened) !== NO_CONTACT) {
    showErrorMsg(getText('conference.error.session', '会话不存在，无法创建会议。'));
  }
  return session;
}

/** Answers where the server has the user if he can't call. */
async function call(
  sessionId: string,
  media: string,
  callees: Callees,
): Promise<CurrentMeeting | undefined> {
  const { groupId, users } = callees;
  // Who writes on while it is called doesn't look at the meeting yet.
  const takesKeys = handsFree();
  const request = store.action.conference.createConference({ groupId, media, users });
  // The answer may stand for a call whose own reply was lost. If it fails, current goes back to
  // the caller, who looks there for a missed call.
  const { answer, current } = await answerToCall(request, callees);
  if (codeOf(answer) !== 0) {
    showErrorMsg(reasonOf(answer));
    return current;
  }
  const room = record(record(answer).datas);
  void conferenceBase().playRing();
  const meeting = {
    media,
    groupId,
    sessionId,
    roomId: text(room.room_id) ?? null,
    roomStatus: text(room.status) ?? '0',
    creatorInfo: readPerson(room.creator_info),
    newUsers: readParticipants(room.users),
  };
  await startConference(meeting, takesKeys());
  return undefined;
}

export interface NewMeeting {
  sessionId?: string | null;
  media?: string;
}

/** Calls the people of a conversation, the open one unless told otherwise. */
export const createConferenceBySessionId = throttled(
  async ({ sessionId: given, media }: NewMeeting): Promise<void> => {
    const { isStart, receive } = store.state.conference;
    // Covers a running meeting, an incoming ring and a call still being made, since the store
    // alone doesn't show the last.
    if (isStart || receive || running.isCreating) {
      return showErrorMsg(getText('conference.busy', '正在参会中。'));
    }
    if (!isMaxBrowser()) return tellOldBrowser();
    const isStillHere = fromHere();
    const session = await sessionOf(given || store.state.session.current);
    // The user has gone elsewhere, and nobody has been called yet.
    if (!session || !isStillHere()) return;
    const callees = await calleesOf(session);
    if (!callees) return;
    running.isCreating = true;
    let current: CurrentMeeting | undefined;
    try {
      current = await call(session.id, media || CONFERENCE_MEDIA_AUDIO, callees);
    } finally {
      // Reset on failure too, or each later call would be told that the user is busy. It has to
      // come before takeMissedCall, as invitations are ignored while the flag is set.
      running.isCreating = false;
    }
    // The called person may have called this user at the same moment, and his call was ignored
    // meanwhile.
    void takeMissedCall(current);
  },
);
