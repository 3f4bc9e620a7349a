import { focused, front, takesText } from 'component-kit/front';
import { isOpening } from '../../opener/waiting';

const MESSAGES = '.im-content-list';
/** All that lies above them stands beside it. */
const SCREENS = '#app-main';

/**
 * Nothing that takes keys has the focus. The messages have it after a click, and for whoever scrolls them
 * by Tab. What was clicked elsewhere on the screen has done its work, unless one fills it in.
 */
function isNowhere(): boolean {
  const element = focused();
  if (!element) return true;
  if (element.matches(MESSAGES)) return !front.isLedTo(element);
  const isClicked = front.lastKey === undefined && element.closest(SCREENS) !== null;
  return isClicked && !takesText(element) && !element.matches('input, select');
}

/** Who copies something that he has selected keeps it. */
function hasSelected(area: HTMLElement): boolean {
  const selection = getSelection();
  return selection?.isCollapsed === false && !area.contains(selection.anchorNode);
}

/**
 * Makes the area the place where one writes when nothing lies in front: it gets the keys that a click,
 * Esc or a menu has left nowhere, and takes none from what lies above it. Answers how to end that.
 */
export function followKeys(area: HTMLElement, focus: () => void): () => void {
  const stop = new AbortController();
  const isLeft = (): boolean => isNowhere() && area.checkVisibility() && !isOpening();
  const goHome = (): void => {
    if (isLeft() && !hasSelected(area)) focus();
  };
  /** Whoever has selected something elsewhere writes on all the same. */
  const takeLetter = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): void => {
    const isLetter = key === 'Process' || (key.length === 1 && key !== ' ');
    const isCaretGone = document.activeElement === area && hasSelected(area);
    if (isLetter && !(ctrlKey || metaKey || altKey) && (isCaretGone || isLeft())) focus();
  };
  /** What is inserted from a dialog needs the caret, but not for long. */
  const giveBack = ({ relatedTarget }: FocusEvent): void =>
    queueMicrotask(() => {
      const isTaken = document.activeElement === area && !front.isFree(area);
      if (isTaken && relatedTarget instanceof HTMLElement) relatedTarget.focus();
    });
  area.addEventListener('focus', giveBack, { signal: stop.signal });
  document.addEventListener('keydown', takeLetter, { capture: true, signal: stop.signal });
  front.home = goHome;
  return () => {
    stop.abort();
    if (front.home === goHome) front.home = undefined;
  };
}
