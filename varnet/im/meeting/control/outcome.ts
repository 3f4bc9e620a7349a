import { cumulationTimer, sendLocalTips } from '../../send';
import { store } from '../../store';
import type { Participant } from '../../store/meetings';
import {
  CONFERENCE_STATUS_DEF,
  CONFERENCE_STATUS_END,
  CONFERENCE_STATUS_REFUSE,
  CONFERENCE_STATUS_TIMEOUT,
  isAbove,
  USER_STATUS_CALLING,
  USER_STATUS_OUT,
  USER_STATUS_REFUSE,
  USER_STATUS_TIMEOUT,
} from '../../store/meetings/constants';
import { getCurrUid } from '../../store/meetings/talk';
import { outcomeOfUnanswered } from '../../store/meetings/unanswered';
import { DEVICE } from './own-device';

const TIPS: Readonly<Record<string, string>> = {
  [CONFERENCE_STATUS_DEF]: 'conferenceCancel',
  [CONFERENCE_STATUS_END]: 'conferenceEnd',
  [CONFERENCE_STATUS_REFUSE]: 'conferenceReject',
  [CONFERENCE_STATUS_TIMEOUT]: 'conferenceTimeout',
};

/** The status that all others have, and the meeting's outcome then. */
const ALL_OTHERS = [
  [USER_STATUS_OUT, CONFERENCE_STATUS_END],
  [USER_STATUS_REFUSE, CONFERENCE_STATUS_REFUSE],
  [USER_STATUS_TIMEOUT, CONFERENCE_STATUS_TIMEOUT],
] as const;

/** The outcome of a meeting that the server has closed; undefined if the known one holds. */
export function outcomeOf(hasStartTime: boolean): string | undefined {
  const { conference } = store.state;
  const { users, isStart, creatorInfo, roomStatus } = conference;
  if (users.length === 0) return isStart ? CONFERENCE_STATUS_END : CONFERENCE_STATUS_DEF;
  const own = users.find(({ uid }) => uid === getCurrUid());
  if (!own || !hasStartTime || !creatorInfo) return CONFERENCE_STATUS_DEF;
  if (own.dev_type !== DEVICE) {
    return own.dev_type === '0' ? CONFERENCE_STATUS_DEF : USER_STATUS_CALLING;
  }
  if (own.status === USER_STATUS_REFUSE) return CONFERENCE_STATUS_REFUSE;
  const others: readonly Participant[] = users.filter(({ uid }) => uid !== creatorInfo.uid);
  // Without others, `every` below would hold for any status, and nobody was called anyway.
  if (others.length === 0 || !isAbove(roomStatus, CONFERENCE_STATUS_DEF)) return undefined;
  const common = ALL_OTHERS.find(([status]) => others.every((user) => user.status === status));
  return (
    common?.[1] ??
    outcomeOfUnanswered(
      conference,
      others.map(({ status }) => status),
    )
  );
}

/** The outcome where nobody has decided it: the user has hung up or refused. */
export function conferenceStatusToHangup(): void {
  const { conferenceStatus, isStart, startTime } = store.state.conference;
  if (!['0', CONFERENCE_STATUS_DEF].includes(conferenceStatus)) return;
  const held = startTime > 0 ? CONFERENCE_STATUS_END : CONFERENCE_STATUS_DEF;
  store.action.conference.updateState(
    'conferenceStatus',
    isStart ? held : CONFERENCE_STATUS_REFUSE,
  );
}

/** Records the outcome in the conversation, for this client alone. */
export function sendTips(): void {
  const { conferenceStatus, creatorInfo, sessionId, durationSeconds } = store.state.conference;
  const event = TIPS[conferenceStatus];
  if (!event || !creatorInfo || !sessionId) return;
  if (!store.state.session.sessionInfo.has(sessionId)) return;
  void sendLocalTips(sessionId, {
    event,
    sender: creatorInfo,
    uid: getCurrUid(),
    time: cumulationTimer(durationSeconds),
  });
}
