import type { KeyboardEvent } from 'react';
import { useState } from 'react';
import { isBranch, type TreeRow } from './rows';

const PAGE = 8;
const STEPS: Readonly<Record<string, number>> = {
  ArrowUp: -1,
  ArrowDown: 1,
  PageUp: -PAGE,
  PageDown: PAGE,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

interface Presses {
  /** Opens or closes a branch, chooses a leaf. */
  press(row: TreeRow): void;
  toggle(row: TreeRow): void;
}

/** Leads the keyboard through a tree. It stays with its row when others come in above. */
export function useTreeKeys(rows: readonly TreeRow[], { press, toggle }: Presses) {
  const [place, setPlace] = useState<string>();
  /** After a click the focus is inside, where the tree has no ring of its own. */
  const [isByKey, setByKey] = useState(false);
  const at = rows.findIndex((row) => row.place === place);
  const reached = Math.max(at, 0);
  const go = (to: number) => setPlace(rows[Math.max(0, Math.min(to, rows.length - 1))]?.place);

  /** Whether the key meant something here. */
  function run(key: string): boolean {
    const row = rows[reached];
    const step = STEPS[key];
    if (!row) return false;
    if (step) go(reached + step);
    else if (key === 'Enter' || key === ' ') press(row);
    else if (key === 'ArrowRight') {
      if (isBranch(row.item) && !row.opened && !row.note) toggle(row);
      else if (row.opened) go(reached + 1);
    } else if (key === 'ArrowLeft') {
      if (row.opened) toggle(row);
      else go(rows.findLastIndex(({ depth }, index) => index < reached && depth < row.depth));
    } else return false;
    return true;
  }

  return {
    reached,
    isByKey,
    reach(to: string): void {
      setPlace(to);
      setByKey(false);
    },
    onKeyDown(event: KeyboardEvent): void {
      if (!run(event.key)) return;
      event.preventDefault();
      setByKey(true);
    },
  };
}
