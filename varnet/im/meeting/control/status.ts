import { type Rec, record, text } from '../../../shared/values/read';
import { store } from '../../store';
import { readParticipants, readPerson } from '../../store/meetings';
import {
  CONFERENCE_STATUS_DEF,
  CONFERENCE_STATUS_TIMEOUT,
  isAbove,
  USER_STATUS_CONNECTION,
  USER_STATUS_TIMEOUT,
} from '../../store/meetings/constants';
import { inviterModalCloseEvent, mainModalCloseEvent } from '../../store/meetings/events';
import { getCurrUid } from '../../store/meetings/talk';
import { conferenceBase } from '../media/door';
import { log } from './log';
import { outcomeOf } from './outcome';
import { DEVICE } from './own-device';

/** Brings the meeting to the state that the server tells, and ends it here when it is over. */
export function onConferenceStatusChange(push: unknown): void {
  const { datas } = record(record(record(push).notice).content);
  takeOver(record(datas));
}

/** Asks for the state of the meeting after a broken line, so that nobody rings or waits in vain. */
export async function catchUp(): Promise<void> {
  const { conference } = store.state;
  const { roomId } = conference;
  if (!roomId) return;
  const { updateState, getRoomInfo } = store.action.conference;
  const { errCode, datas } = await getRoomInfo({ roomId });
  if (conference.roomId !== roomId) return;
  if (errCode === '0') return takeOver(record(datas));
  // Below 0 the server wasn't reached: the next reconnection asks again.
  if (Number(errCode) < 0) return;
  if (!conference.isStart) updateState('conferenceStatus', CONFERENCE_STATUS_DEF);
  inviterModalCloseEvent.emit();
  mainModalCloseEvent.emit();
}

function takeOver(room: Rec): void {
  const { conference } = store.state;
  if (!conference.roomId || text(room.room_id) !== conference.roomId) return;

  const users = readParticipants(room.users);
  const own = users.find(({ uid }) => uid === getCurrUid());
  const roomStatus = text(room.status) ?? '0';
  const isOver = isAbove(roomStatus, CONFERENCE_STATUS_DEF);
  const media = conferenceBase();
  const { updateState, withoutGone } = store.action.conference;
  // Whether the user has answered on another device. Another tab of this browser is the same
  // device, but has its own meeting.
  const isElsewhere =
    (own?.dev_type !== DEVICE || !conference.isStart) &&
    isAbove(own?.status, USER_STATUS_CONNECTION);
  // If the meeting also runs here, its end must still be handled below.
  if (own && isElsewhere && !(conference.isStart && isOver)) {
    // The user has answered or refused there. If the call has timed out, the conversation gets a
    // line about the missed call.
    if (own.status === USER_STATUS_TIMEOUT && !conference.isStart) {
      updateState('conferenceStatus', CONFERENCE_STATUS_TIMEOUT);
    }
    inviterModalCloseEvent.emit();
    return;
  }
  if (own && users.length === 1) void media.pauseRing();

  const startTime = text(room.start_time);
  updateState({
    startTime: Number(startTime) || 0,
    roomStatus,
    creatorInfo: readPerson(room.creator_info),
    // The outcome depends on all who were called.
    users: isOver ? users : withoutGone(users),
  });

  if (conference.isStart && conference.startTime > 0) {
    void media.pauseRing();
    // Does nothing if the stream is published already. While joining, a failure is reported by the
    // join.
    media.startPushStream().catch((failure: unknown) => log('推流失败', failure));
  }
  if (!isOver && users.length > 1) return;

  // Popup and window resume after this function, and so read the outcome that it decides.
  inviterModalCloseEvent.emit();
  mainModalCloseEvent.emit();
  const outcome = outcomeOf(Boolean(startTime));
  if (outcome) updateState('conferenceStatus', outcome);
}
