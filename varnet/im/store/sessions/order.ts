/*
 * Ranks conversation rows by one weight within a topped and an untopped block, for a full sort as
 * well as for a single insertion.
 */
import { sortBy } from 'lodash-es';
import { getCurrTs } from '../../../shared/shared-utils';
import type { SessionListEntry } from './state';

type Sorted = Pick<SessionListEntry, 'topTime' | 'updateTime' | 'sortWeight'>;

export const isTopped = ({ topTime }: Pick<SessionListEntry, 'topTime'>): boolean =>
  Number(topTime) > 0;

/**
 * A missing, zero or unreadable sortWeight gives way to updateTime, and that to 0.
 */
export const weightOf = ({ sortWeight, updateTime }: Partial<Sorted>): number =>
  Number(sortWeight) || Number(updateTime) || 0;

/** The topped ones first, then whatever was touched last. */
export function sorted<Entry extends Sorted>(list: readonly Entry[]): Entry[] {
  const now = getCurrTs();
  // With now at 1000, a topped row of weight 200 gets -1200 and precedes an untopped one of 900 at
  // -900.
  return sortBy(list, (entry) => -((isTopped(entry) ? now : 0) + weightOf(entry)));
}

/** Where a conversation belongs in a sorted list: ahead of those of equal weight. */
export function findPushPosIdx(
  list: readonly SessionListEntry[],
  weight: number,
  topTime: string,
): number {
  const toppedEnd = list.findIndex((entry) => !isTopped(entry));
  const topped = toppedEnd < 0 ? list.length : toppedEnd;
  const [start, end] = isTopped({ topTime }) ? [0, topped] : [topped, list.length];
  // The block must already descend: for weight 7 in 9, 7, 5 this stops at index 1.
  for (let at = start; at < end; at += 1) {
    const entry = list[at];
    if (entry && weightOf(entry) <= weight) return at;
  }
  return end;
}
