import { sortBy, uniqBy } from 'lodash-es';
import type { MessageListEntry, MessageWindow } from './state';

/** An entry as it comes from outside: its numbers may be texts, or missing. */
export type GivenEntry = Omit<MessageListEntry, 'order' | 'time'> & {
  order?: number | string;
  time?: number | string;
};

/** The size of a page. Between the messages of one page none is missing. */
export const PAGE = 20;
export const OPEN_LIMIT = 40;
export const CLOSED_LIMIT = 20;

const numberOf = (value: unknown): number => Number(value) || 0;

/** By the server's order, then by time; of equal ids the first counts. */
export const inOrder = (entries: readonly GivenEntry[]): MessageListEntry[] =>
  sortBy(
    uniqBy(entries, 'id').map((entry) => ({
      ...entry,
      order: numberOf(entry.order),
      time: numberOf(entry.time),
    })),
    ['order', 'time'],
  );

export const idsOf = (entries: readonly { id: string }[] = []): Set<string> =>
  new Set(entries.map(({ id }) => id));

export interface MergeRules {
  limit: number;
  /** On its way, or could not be sent: it exists here only, and is never cut. */
  isOwn(entry: Pick<MessageListEntry, 'id'>): boolean;
  isLocalTip(entry: Pick<MessageListEntry, 'id'>): boolean;
  /** The server is to have it any moment, and puts it behind all others. */
  isLeaving?(entry: Pick<MessageListEntry, 'id'>): boolean;
  /**
   * Whether the given messages continue the window without a gap. Unless this says so, a page that
   * shares no message with the window lies beyond a gap.
   */
  follows?: boolean;
}

interface Merge {
  entries: MessageListEntry[];
  /** The oldest ones, for which the window has no room. */
  cut: MessageListEntry[];
  /** What lay before a gap: a window never shows one. */
  left: MessageListEntry[];
  /** Messages that had no order before, and have one now. */
  placed: MessageListEntry[];
}

/** The messages before the first gap. */
function whole(window: MessageWindow): MessageWindow {
  const gap = window.findIndex(({ isApart }) => isApart);
  return gap < 0 ? window : window.slice(0, gap);
}

/** Merges entries into a window. */
export function mergeWindow(
  window: MessageWindow,
  given: readonly GivenEntry[],
  { limit, isOwn, isLocalTip, isLeaving = () => false, follows }: MergeRules,
): Merge {
  const givenIds = idsOf(given);
  const isJoined =
    whole(window).some(({ id }) => givenIds.has(id)) || (follows ?? given.length < PAGE);
  const newestGiven = inOrder(given).at(-1)?.order ?? 0;
  const last = window.at(-1);
  const isOlder = follows === false && window.some((entry) => entry.order > newestGiven);
  // A window never shows a gap: what lies on its far side belongs to the history.
  if (!isJoined && isOlder) return { entries: [...window], cut: [], left: [], placed: [] };
  const stays = (entry: MessageListEntry): boolean =>
    isJoined || isOwn(entry) || entry.order > newestGiven || (entry === last && isLocalTip(entry));
  const kept = window.filter(stays);

  // A message written this moment goes behind all others, even those of the same second.
  const newest = kept.at(-1);
  const isWritten = (entry: GivenEntry): boolean =>
    !numberOf(entry.order) && (isOwn(entry) || isLocalTip(entry));
  const written = given.filter(isWritten).map((entry) => ({
    ...entry,
    order: newest?.order ?? 0,
    time: Math.max(numberOf(entry.time), newest?.time ?? 0),
  }));
  const received = given
    .filter((entry) => !isWritten(entry))
    .map((entry) => ({ ...entry, order: numberOf(entry.order) || (newest?.order ?? 0) }));

  const placed: MessageListEntry[] = [];
  const known = kept
    .filter(({ id }) => !givenIds.has(id))
    .map((entry) => {
      if (entry.order || received.length === 0) return entry;
      const next = received.find(({ time }) => numberOf(time) >= entry.time) ?? received.at(-1);
      const moved = { ...entry, order: next?.order ?? 0 };
      placed.push(moved);
      return moved;
    });

  const sorted = inOrder([...received, ...known, ...written]);
  const end = sorted.findLastIndex((entry) => !isOwn(entry));
  const isOvertaken = (entry: MessageListEntry, at: number) => at < end && isLeaving(entry);
  const overtaken = sorted.filter(isOvertaken).map((entry) => ({
    ...entry,
    order: sorted[end]?.order ?? entry.order,
    time: Math.max(entry.time, sorted[end]?.time ?? 0),
  }));
  const there = sorted.slice(0, end + 1).filter((entry, at) => !isOvertaken(entry, at));
  const all = [...there, ...overtaken, ...sorted.slice(end + 1)];
  const surplus = all.slice(0, Math.max(0, all.length - limit));
  return {
    entries: [...surplus.filter(isOwn), ...all.slice(surplus.length)],
    cut: surplus.filter((entry) => !isOwn(entry)),
    left: window.filter((entry) => !stays(entry) && !givenIds.has(entry.id)),
    placed,
  };
}
