import { record, text } from '../../../shared/values/read';
import { store } from '../../store';
import { readParticipants, readPerson } from '../../store/meetings';
import {
  CONFERENCE_STATUS_DEF,
  USER_STATUS_CONNECTION,
  USER_STATUS_REFUSE,
} from '../../store/meetings/constants';
import { inviterModalCloseEvent } from '../../store/meetings/events';
import { getCurrUid } from '../../store/meetings/talk';
import { conferenceBase } from '../media/door';
import { sayGoodbye } from './farewell';
import { watchLine } from './line';
import { log } from './log';
import { startConference } from './meeting';
import { conferenceStatusToHangup, sendTips } from './outcome';
import { DEVICE } from './own-device';
import { announceCall } from './ring-notice';
import { running } from './running';
import { meetingScreens } from './screens';

function reasonsToIgnore(roomId: string | undefined, status: string | undefined): string[] {
  const { receive, roomId: current } = store.state.conference;
  const reasons: [boolean, string][] = [
    [running.isCreating, '会议正在创建或进行中'],
    [!roomId, '不存在房间信息'],
    [receive, '已经展示邀请框了'],
    [Boolean(current), '当前用户已经在会议中'],
    [status !== CONFERENCE_STATUS_DEF, '会议不是可以加入的进行中状态'],
  ];
  return reasons.flatMap(([holds, reason]) => (holds ? [reason] : []));
}

/** Rings until the user answers, another of his devices does, or the call ends. */
export async function onConferenceInvited(datas: unknown): Promise<void> {
  const room = record(datas);
  const roomId = text(room.room_id);
  const status = text(room.status);
  const reasons = reasonsToIgnore(roomId, status);
  if (reasons.length > 0) return log('[onConferenceInvited] 忽略会议邀请。', reasons);

  const users = readParticipants(room.users);
  const own = users.find(({ uid }) => uid === getCurrUid());
  const isOnOther = ![undefined, '', '0', DEVICE].includes(own?.dev_type);
  if (isOnOther && own?.status === USER_STATUS_CONNECTION) return;

  const groupId = text(room.group_id) ?? '0';
  const isKnownGroup = store.state.session.sessionInfo.has(groupId);
  const caller = text(room.inviter) || own?.inviter || text(room.creator);
  const { updateState, destroy } = store.action.conference;
  updateState({
    receive: true,
    roomId,
    groupId,
    roomStatus: status,
    sessionId: isKnownGroup ? groupId : caller,
    creatorInfo: readPerson(room.creator_info),
    startTime: Number(room.start_time) || 0,
    media: text(room.media) ?? '1',
    newUsers: users,
  });

  const media = conferenceBase();
  void media.playRing();
  const stopAnnouncing = announceCall();
  // The end of the call can't arrive over a broken line, and the ring would go on until it is mended.
  const stopWatching = watchLine(() => {
    updateState('conferenceStatus', CONFERENCE_STATUS_DEF);
    inviterModalCloseEvent.emit();
  });
  const answer = await meetingScreens().ConferenceReceive();
  stopWatching();
  stopAnnouncing();
  void media.pauseRing();
  if (answer === 'answer') void startConference();
  if (answer === 'refuse') {
    conferenceStatusToHangup();
    await sayGoodbye(USER_STATUS_REFUSE);
  }
  if (running.isWindowOpen) {
    // Another meeting took the place of this call, and the caller would go on waiting.
    const isOther = answer !== 'answer' && store.state.conference.roomId !== roomId;
    if (isOther) await sayGoodbye(USER_STATUS_REFUSE, roomId);
    return;
  }
  sendTips();
  destroy();
}
