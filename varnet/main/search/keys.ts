import { type RefObject, useEffect } from 'react';
import { store } from '../store';
import type { BucketName } from '../store/search';

/** A key that is held down moves no faster than the eye follows. */
const REPEAT_MS = 150;

const STEPS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };

/** The row as the store knows it. */
function placeOf({ dataset }: HTMLElement) {
  const { stateKey, stateIndex, subIndex } = dataset;
  return {
    name: stateKey as BucketName, // each row writes its own
    index: Number(stateIndex),
    sub: subIndex === undefined ? undefined : Number(subIndex),
  };
}

function open(row: HTMLElement): void {
  const { name, index, sub } = placeOf(row);
  const { list, isOld } = store.state.search[name];
  // These rows still belong to the last search, and Enter is meant for the current one.
  if (isOld) return;
  const entry = list[index];
  store.action.search.openSession(sub === undefined ? entry : entry?.list?.[sub]);
}

function select(row: HTMLElement): void {
  const { name, index, sub } = placeOf(row);
  store.action.search.hoverSearchItem(name, index, sub);
  row.scrollIntoView({ block: 'nearest' });
  // The focus stays in the search field: `aria-activedescendant` tells screen readers which row is
  // selected.
  const field = document.querySelector('.search-field :focus');
  field?.setAttribute('aria-activedescendant', row.id);
}

/** Up, Down and Enter walk through the rows of the shown tab, wherever the focus is. */
export function useRowKeys(panel: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    let lastRepeat = 0;
    const onKey = (event: KeyboardEvent) => {
      const step = STEPS[event.key];
      // What an input method takes isn't meant for the list.
      if ((!step && event.key !== 'Enter') || event.isComposing) return;
      const { target } = event;
      // A tab that has the focus is chosen already: Enter is meant for its rows.
      const isOnButton = target instanceof Element && target.closest('button:not([role=tab]), a');
      if (event.key === 'Enter' && isOnButton) return;
      const rows = [
        ...(panel.current?.querySelectorAll<HTMLElement>('.item-content.active .search-item') ??
          []),
      ];
      if (rows.length === 0) return;
      event.preventDefault();
      event.stopPropagation();
      if (event.repeat && event.timeStamp - lastRepeat < REPEAT_MS) return;
      lastRepeat = event.timeStamp;

      const at = rows.findIndex((row) => row.matches('.active'));
      const selected = rows[at];
      if (!step) {
        if (selected && !event.repeat) open(selected);
        return;
      }
      const next = at < 0 && step < 0 ? undefined : rows[at + step];
      if (next) select(next);
    };
    document.addEventListener('keydown', onKey);
    return () => document.removeEventListener('keydown', onKey);
  }, [panel]);
}
