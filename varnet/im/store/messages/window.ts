import { sortBy, uniqBy } from 'lodash-es';
import type { MessageListEntry, MessageWindow } from './state';

/** An entry as it comes from outside: its numbers may be texts, or missing. */
export type GivenEntry = Omit<MessageListEntry, 'order' | 'time'> & {
  order?: number | string;
  time?: number | string;
};

/** So many at once are the newest page: they replace what was there. */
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

export interface Merge {
  entries: MessageListEntry[];
  /** The oldest ones, for which the window has no room. */
  cut: MessageListEntry[];
}

/**
 * Merges entries into a window. `isOwn` tells those that exist here only, because they are on their way
 * or could not be sent: they are never cut.
 */
export function mergeWindow(
  window: MessageWindow,
  given: readonly GivenEntry[],
  limit: number,
  isOwn: (entry: MessageListEntry) => boolean,
  isLocalTip: (entry: MessageListEntry) => boolean,
): Merge {
  let kept = [...window];
  if (given.length >= PAGE) {
    const last = window.at(-1);
    kept = window.filter((entry) => isOwn(entry) || (entry === last && isLocalTip(entry)));
  }
  const lastOrder = kept.at(-1)?.order ?? 0;
  const incoming = given.map((entry) => ({ ...entry, order: numberOf(entry.order) || lastOrder }));
  const [first] = incoming;
  if (first) {
    kept = kept.map((entry) => {
      if (entry.order) return entry;
      const next = incoming.find(({ time }) => numberOf(time) >= entry.time) ?? incoming.at(-1);
      return { ...entry, order: next?.order ?? 0 };
    });
  }
  const all = inOrder([...incoming, ...kept]);
  const surplus = all.slice(0, Math.max(0, all.length - limit));
  const entries = [...surplus.filter(isOwn), ...all.slice(surplus.length)];
  return { entries, cut: surplus.filter((entry) => !isOwn(entry)) };
}
