/*
 * Condenses the server's list of meetings into one room, the user's record in it and whether the
 * server could be heard at all.
 */
import { isLost, isResSuccess } from '../../../shared/answers/answer';
import { record } from '../../../shared/values/read';
import { store } from '../../store';
import { readParticipants } from '../../store/meetings';
import { getCurrUid } from '../../store/meetings/talk';

/** The meeting in which the server has this user, and his record there. */
export async function currentMeeting() {
  const answer = await store.action.conference.getMyConferenceList();
  const room = record(isResSuccess(answer) ? answer.datas : undefined);
  const own = readParticipants(room.users).find(({ uid }) => uid === getCurrUid());
  // An answer that failed without being lost counts as known, with no own record.
  return { isKnown: !isLost(answer), room, own };
}

export type CurrentMeeting = Awaited<ReturnType<typeof currentMeeting>>;
