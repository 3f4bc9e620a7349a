import type { ConferenceState, Participant } from '../../store/meetings';
import { isAbove, USER_STATUS_UNDERWAY } from '../../store/meetings/constants';
import { getCurrUid } from '../../store/meetings/talk';

declare global {
  /** Set to true, nobody fills the meeting's window, whoever speaks. */
  var _cfc_closeSpeakerMode: boolean;
}
globalThis._cfc_closeSpeakerMode = false;

/** Tiles of one page. */
const PAGE_SIZE = 9;

export interface ShownParticipant extends Participant {
  isCreator: boolean;
  isSelf: boolean;
  isSpeaker: boolean;
}

export type TileData = ShownParticipant | 'empty';

type Who = Pick<ConferenceState, 'creatorInfo' | 'speakerUid' | 'speakerUidLock'>;

/** Who is in the meeting comes first, then who is on the way, then who is gone. */
function weightOf(user: ShownParticipant, isLocked: boolean): number {
  const { status, isCreator, isSelf, isSpeaker } = user;
  const isOut = isAbove(status, USER_STATUS_UNDERWAY);
  const state = status === USER_STATUS_UNDERWAY ? 70 : isOut ? 50 : 60;
  return state + Number(isCreator) + 2 * Number(isSelf) + 4 * Number(isSpeaker && isLocked);
}

/** The participants in the order in which the window shows them. */
export function inOrder(
  users: readonly Participant[],
  { creatorInfo, speakerUid, speakerUidLock }: Who,
): ShownParticipant[] {
  const self = getCurrUid();
  const shown = users.map((user) => ({
    ...user,
    isCreator: user.uid === creatorInfo?.uid,
    isSelf: user.uid === self,
    isSpeaker: !globalThis._cfc_closeSpeakerMode && user.uid === speakerUid,
  }));
  return shown.sort((one, other) => {
    return weightOf(other, speakerUidLock) - weightOf(one, speakerUidLock);
  });
}

export interface TilePage {
  isSpeakerMode: boolean;
  list: TileData[];
  /** Counted from 1. */
  pn: number;
  maxPn: number;
}

/** What the main area shows: whoever speaks, or a page of everybody. */
export function pageOf(
  users: readonly ShownParticipant[],
  speakerUid: string | null,
  pageNumber: number,
): TilePage {
  const maxPn = Math.ceil(users.length / PAGE_SIZE);
  const page = Math.max(Math.min(pageNumber, maxPn - 1), 0);
  const isSpeakerMode = !globalThis._cfc_closeSpeakerMode && Boolean(speakerUid);
  if (isSpeakerMode) {
    const speaker = users.find(({ uid }) => uid === speakerUid) ?? users[0];
    // If the speaker isn't in the list, the first participant fills the window instead.
    const list = speaker ? [{ ...speaker, isSpeaker: true }] : [];
    return { isSpeakerMode, list, pn: page + 1, maxPn };
  }
  const shown = users.slice(page * PAGE_SIZE, (page + 1) * PAGE_SIZE);
  const rest = Array.from({ length: PAGE_SIZE - shown.length }, () => 'empty' as const);
  return { isSpeakerMode, list: [...shown, ...rest], pn: page + 1, maxPn };
}
