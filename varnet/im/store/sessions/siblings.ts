import { debounce } from 'lodash-es';
import { choosePlace } from '../../../shared/answers/here';
import type { StillCounts } from '../../../shared/answers/latest';
import type { CurrentSession } from './current';
import type { ScrollToRow } from './scroll';

type Direction = 'prev' | 'next';

/** A held key only moves the highlight; the conversation opens where it rests. */
const REST = 150;
const ARROWS: { readonly [keyCode: number]: Direction } = { 38: 'prev', 40: 'next' };

const rows = (): HTMLElement[] => [
  ...document.querySelectorAll<HTMLElement>('.im-session-list [data-sid]'),
];

/**
 * The user has gone elsewhere before the keys came to rest, so the open conversation is highlighted
 * again.
 */
function takeBackHighlight(): void {
  for (const row of rows()) row.classList.toggle('active', row.ariaCurrent === 'true');
}

/** Goes from row to row, in whichever list is on the screen. */
export function siblingSwitch({ goTo }: Pick<CurrentSession, 'goTo'>, scrollToRow: ScrollToRow) {
  const goSoon = debounce((id: string, isWanted: StillCounts): void => {
    if (isWanted()) void goTo(id);
    else takeBackHighlight();
  }, REST);

  function getSiblingSid(direction: Direction = 'prev', move = false): string | null {
    const all = rows();
    const at = all.findIndex((row) => row.classList.contains('active'));
    const sibling = at < 0 ? undefined : all[direction === 'prev' ? at - 1 : at + 1];
    if (sibling && move) {
      all[at]?.classList.remove('active');
      sibling.classList.add('active');
    }
    return sibling?.dataset.sid ?? null;
  }

  function switchCurrent(direction: Direction = 'prev'): boolean {
    const id = getSiblingSid(direction, true);
    if (id === null) return false;
    // The choice counts from the key press, not from the moment when the conversation opens.
    const isWanted = choosePlace();
    scrollToRow(id, isWanted);
    goSoon(id, isWanted);
    return true;
  }

  return {
    setCurrentDebounce: (id: string): void => goSoon(id, choosePlace()),
    getSiblingSid,
    switchCurrent,
    /**
     * Any other key is meant for the conversation that the highlight has reached, which opens
     * first.
     */
    switchCurrentByKeyCode(keyCode: number): boolean {
      const direction = ARROWS[keyCode];
      if (direction) return switchCurrent(direction);
      goSoon.flush();
      return false;
    },
  };
}
