import { focused, front, takesText } from 'component-kit/front';
import { isOpening } from '../../opener/waiting';

const MESSAGES = '.im-content-list';
/** The client's own screens. Dialogs and menus stand beside this element. */
const SCREENS = '#app-main';

/**
 * Whether the focus is on nothing that needs keys, so that the editor can take them. Messages keep
 * the focus only for a user who has come to them by Tab, and clicked elements elsewhere only if
 * they take text.
 */
function isNowhere(): boolean {
  const element = focused();
  if (!element) return true;
  if (element.matches(MESSAGES)) return !front.isLedTo(element);
  const isClicked = front.lastKey === undefined && element.closest(SCREENS) !== null;
  return isClicked && !takesText(element) && !element.matches('input, select');
}

/** Whether the user has selected something outside the editor, which he may want to copy. */
function hasSelected(area: HTMLElement): boolean {
  const selection = getSelection();
  return selection?.isCollapsed === false && !area.contains(selection.anchorNode);
}

/**
 * Gives the editor the keys whenever nothing else needs them: after a click, Esc or a menu that
 * leaves the focus nowhere. Takes none from dialogs above it. Answers how to stop.
 */
export function followKeys(area: HTMLElement, focus: () => void): () => void {
  const stop = new AbortController();
  const isLeft = (): boolean => isNowhere() && area.checkVisibility() && !isOpening();
  /** What is selected outside has been copied, and the user writes on. */
  let isCopied = false;
  const goHome = (): void => {
    if (isLeft() && (isCopied || !hasSelected(area))) focus();
    isCopied = false;
  };
  const onCopy = (): void => {
    isCopied = true;
    front.settleSoon();
  };
  /** Typing a letter focuses the editor, even while something elsewhere is selected. */
  const takeLetter = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): void => {
    const isLetter = key === 'Process' || (key.length === 1 && key !== ' ');
    const isCaretGone = document.activeElement === area && hasSelected(area);
    if (isLetter && !(ctrlKey || metaKey || altKey) && (isCaretGone || isLeft())) focus();
  };
  /**
   * Gives the focus back to a dialog that has inserted something: the editor only needs it for a
   * moment.
   */
  const giveBack = ({ relatedTarget }: FocusEvent): void =>
    queueMicrotask(() => {
      const isTaken = document.activeElement === area && !front.isFree(area);
      if (isTaken && relatedTarget instanceof HTMLElement) relatedTarget.focus();
    });
  area.addEventListener('focus', giveBack, { signal: stop.signal });
  document.addEventListener('keydown', takeLetter, { capture: true, signal: stop.signal });
  document.addEventListener('copy', onCopy, { signal: stop.signal });
  front.home = goHome;
  return () => {
    stop.abort();
    if (front.home === goHome) front.home = undefined;
  };
}
