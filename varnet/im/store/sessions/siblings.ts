import { debounce } from 'lodash-es';
import type { CurrentSession } from './current';
import type { ScrollToRow } from './scroll';

type Direction = 'prev' | 'next';

/** A held key only moves the highlight; the conversation opens where it rests. */
const REST = 150;
const ARROWS: { readonly [keyCode: number]: Direction } = { 38: 'prev', 40: 'next' };

const rows = (): HTMLElement[] => [
  ...document.querySelectorAll<HTMLElement>('.im-session-list [data-sid]'),
];

/** Goes from row to row, in whichever list is on the screen. */
export function siblingSwitch(
  { setCurrent }: Pick<CurrentSession, 'setCurrent'>,
  scrollToRow: ScrollToRow,
) {
  const setCurrentDebounce = debounce((id: string) => void setCurrent(id), REST);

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
    scrollToRow(id);
    setCurrentDebounce(id);
    return true;
  }

  return {
    setCurrentDebounce,
    getSiblingSid,
    switchCurrent,
    /** Any other key is meant for the conversation that the highlight has reached: it opens before. */
    switchCurrentByKeyCode(keyCode: number): boolean {
      const direction = ARROWS[keyCode];
      if (direction) return switchCurrent(direction);
      setCurrentDebounce.flush();
      return false;
    },
  };
}
