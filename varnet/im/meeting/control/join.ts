import { handsFree } from '../../../shared/answers/free-hands';
import { getText } from '../../../shared/lang';
import { record, text } from '../../../shared/values/read';
import { store } from '../../store';
import { type Participant, readParticipants } from '../../store/meetings';
import {
  CONFERENCE_STATUS_DEF,
  CONFERENCE_TYPE_PART,
  USER_STATUS_CONNECTION,
  USER_STATUS_OUT,
  USER_STATUS_REFUSE,
} from '../../store/meetings/constants';
import { getCurrUid, ownPerson, showConfirm, showErrorMsg } from '../../store/meetings/talk';
import { type CurrentMeeting, currentMeeting } from './current';
import { sayGoodbye } from './farewell';
import { onConferenceInvited } from './invitation';
import { startConference } from './meeting';
import { DEVICE } from './own-device';
import { isInOtherTab } from './tabs';
import { throttled } from './throttled';

interface RunningMeeting {
  room_id?: string;
  /** The client stopped in the middle of this meeting, and asks to come back. */
  byAppStart?: boolean;
}

const question = (byAppStart: boolean): string =>
  byAppStart
    ? getText('conference.rejoin', '您有正在进行中的会议，请确定是否现在加入？')
    : getText('conference.join', '确定要加入会议吗？');

/**
 * The conversation that gets the line about the meeting: the one with the person who called this
 * user. The creator was called by nobody: for him it's the group, or the other person.
 */
function conversationOf(own: Participant, group: string, users: readonly Participant[]) {
  if (own.inviter && own.inviter !== own.uid) return own.inviter;
  return group === '0' ? users.find(({ uid }) => uid !== own.uid)?.uid : group;
}

/** Takes part in a meeting that runs, once the user has agreed. */
export const onJoinConferenve = throttled(
  async ({ room_id: roomId = '', byAppStart = false }: RunningMeeting): Promise<void> => {
    const { conference } = store.state;
    const isBusy = () => showErrorMsg(getText('conference.busy', '正在参会中。'));
    if (conference.isStart) return isBusy();
    const mayAsk = handsFree();
    const { errCode, datas } = await store.action.conference.getRoomInfo({ roomId });
    if (!byAppStart && !mayAsk()) return;
    if (errCode !== '0' || !datas) {
      return showErrorMsg(getText('conference.over', '会议已结束。'));
    }
    const room = record(datas);
    const given = readParticipants(room.users);
    const creatorUid = text(room.creator) ?? '';
    const creator = given.find(({ uid }) => uid === creatorUid) ?? { uid: creatorUid };
    const known = given.find(({ uid }) => uid === getCurrUid());
    if (known && !['0', DEVICE].includes(known.dev_type ?? '0')) {
      return showErrorMsg(getText('conference.otherDevice', '您已经在其他端加入会议。'));
    }
    const own: Participant = known ?? { ...ownPerson(), inviter: creatorUid };
    const title = getText('conference.joinTitle', '加入会议');
    const content = question(byAppStart);
    if ((await showConfirm({ title, content, isUncalled: byAppStart })) !== 'enter') {
      // The others still wait for him.
      if (byAppStart) await sayGoodbye(USER_STATUS_OUT, roomId);
      return;
    }
    // Another meeting may have begun while the question stood there.
    if (conference.isStart) return isBusy();
    const groupId = text(room.group_id) ?? '0';
    void startConference({
      media: text(room.media) ?? '1',
      roomId,
      groupId,
      roomStatus: text(room.status) ?? '0',
      sessionId: conversationOf(own, groupId, given),
      creatorInfo: creator,
      startTime: Number(room.start_time) || 0,
      newUsers: known ? given : [...given, own],
    });
  },
);

const isCalled = (own: Participant | undefined): boolean =>
  own?.type === CONFERENCE_TYPE_PART && own.status === USER_STATUS_CONNECTION;

/** Rings for a call that came while the line was broken. */
export async function takeMissedCall(known?: CurrentMeeting): Promise<void> {
  const { room, own } = known ?? (await currentMeeting());
  if (isCalled(own)) await onConferenceInvited(room);
}

/**
 * After the start: rings if somebody is calling, or offers to return to the meeting in which this
 * client had stopped.
 */
export async function getOfflineConferenceList(): Promise<void> {
  const { room, own } = await currentMeeting();
  if (!own) return;
  if (isCalled(own)) return onConferenceInvited(room);
  const hasLeft = [USER_STATUS_REFUSE, USER_STATUS_OUT].includes(own.status ?? '');
  const wasHere = text(room.status) === CONFERENCE_STATUS_DEF && own.dev_type === DEVICE;
  if (hasLeft || !wasHere) return;
  const room_id = text(room.room_id) ?? '';
  if (!(await isInOtherTab(room_id))) await onJoinConferenve({ room_id, byAppStart: true });
}
