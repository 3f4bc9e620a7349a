import { useState } from 'react';
import { isResSuccess } from '../../shared/answers/answer';
import { useLatest } from '../../shared/answers/latest';
import { isBranch, type Opened, type TreeRow } from './rows';

type Places = ReadonlyMap<string, Opened>;

const without = (places: Places, place: string): Places =>
  new Map([...places].filter(([other]) => other !== place));

/** Which branches of a tree stand open. With `alone`, one of the first level closes the others. */
export function useOpened(alone = false) {
  const [opened, setOpened] = useState<Places>(new Map());
  const latest = useLatest();

  async function open({ item, place, depth }: TreeRow): Promise<void> {
    if (!isBranch(item)) return;
    const set = (state: Opened) => setOpened((old) => new Map(old).set(place, state));
    if (alone && depth === 1) {
      setOpened((old) => new Map([...old].filter(([other]) => other.lastIndexOf('/') > 0)));
    }
    if (!item.load) return set('empty');
    set('waits');
    const counts = latest.join();
    const isAnswered = isResSuccess(await item.load());
    // If something was loaded, it is on the screen, and the branch needs no note.
    if (!counts() || item.below().length > 0) return;
    const state = isAnswered ? 'empty' : 'failed';
    setOpened((old) => (old.has(place) ? new Map(old).set(place, state) : old));
  }

  return {
    opened,
    open,
    /** Asks again for what stands open, and shows it until the answers come. */
    reload(rows: readonly TreeRow[]): void {
      for (const { item, place } of rows) {
        if (isBranch(item) && opened.has(place)) void item.load?.();
      }
    },
    toggle(row: TreeRow): void {
      const { item, place } = row;
      if (!isBranch(item)) return;
      const isOpen = opened.has(place);
      if (isOpen) setOpened((old) => without(old, place));
      else void open(row);
      item.onToggle?.(!isOpen);
    },
  };
}
