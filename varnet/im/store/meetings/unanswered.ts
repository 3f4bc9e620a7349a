import type { ConferenceState } from '.';
import {
  CONFERENCE_STATUS_REFUSE,
  CONFERENCE_STATUS_TIMEOUT,
  isAbove,
  USER_STATUS_REFUSE,
  USER_STATUS_UNDERWAY,
} from './constants';
import { getCurrUid } from './talk';

/**
 * How an own call ended that nobody took, by the last status of everybody called. Undefined while
 * one of them may still come, and for any other meeting.
 */
export function outcomeOfUnanswered(
  { isStart, startTime, creatorInfo }: ConferenceState,
  called: readonly (string | undefined)[],
): string | undefined {
  const isOwnCall = isStart && startTime === 0 && creatorInfo?.uid === getCurrUid();
  const isNobodyLeft = called.every((status) => isAbove(status, USER_STATUS_UNDERWAY));
  if (!isOwnCall || !isNobodyLeft || called.length === 0) return undefined;
  return called.every((status) => status === USER_STATUS_REFUSE)
    ? CONFERENCE_STATUS_REFUSE
    : CONFERENCE_STATUS_TIMEOUT;
}
