import { useState } from 'react';
import { isResSuccess } from '../../shared/answers/answer';
import { useLatest } from '../../shared/answers/latest';
import { overdue } from '../../shared/answers/overdue';
import { isBranch, type Opened, type TreeBranch, type TreeRow } from './rows';

type Places = ReadonlyMap<string, Opened>;

const without = (places: Places, place: string): Places =>
  new Map([...places].filter(([other]) => other !== place));

/** Which branches of a tree stand open. With `alone`, one of the first level closes the others. */
export function useOpened(alone = false) {
  const [opened, setOpened] = useState<Places>(new Map());
  const latest = useLatest();

  /** If something was loaded, it is on the screen, and the branch needs no note. */
  function load({ below, load }: TreeBranch, place: string): void {
    if (!load) return;
    const counts = latest.join();
    void overdue.ask(`contacts ${place}`, async () => {
      const answer = await load();
      const state = isResSuccess(answer) ? 'empty' : 'failed';
      if (counts() && below().length === 0)
        setOpened((old) => (old.has(place) ? new Map(old).set(place, state) : old));
      return answer;
    });
  }

  function open({ item, place, depth }: TreeRow): void {
    if (!isBranch(item)) return;
    const set = (state: Opened) => setOpened((old) => new Map(old).set(place, state));
    if (alone && depth === 1) {
      setOpened((old) => new Map([...old].filter(([other]) => other.lastIndexOf('/') > 0)));
    }
    set(item.load ? 'waits' : 'empty');
    load(item, place);
  }

  return {
    opened,
    open,
    /** Asks again for what stands open, and shows it until the answers come. */
    reload(rows: readonly TreeRow[]): void {
      for (const { item, place } of rows) {
        if (isBranch(item) && opened.has(place)) load(item, place);
      }
    },
    toggle(row: TreeRow): void {
      const { item, place } = row;
      if (!isBranch(item)) return;
      const isOpen = opened.has(place);
      if (isOpen) setOpened((old) => without(old, place));
      else open(row);
      item.onToggle?.(!isOpen);
    },
  };
}
