import type { MouseEvent as ReactMouseEvent } from 'react';
import { focused, front } from './front';

/**
 * Without those that are saved when their user leaves them, and without numbers and times: the arrow keys, meant for
 * what was pressed, would change them.
 */
const FIELD =
  ':is(input, textarea):not([readonly], [type=checkbox], [type=radio], [type=number], [type=range], [type^=date], [type=time], [type=month], [type=week], [data-saved-when-left])';
/** What is pressed to be written in, or to be used by keys. */
const TAKES_KEYS = 'input:not([type=checkbox], [type=radio]), textarea, select, [aria-haspopup]';
/** Whether a press is meant for something else that takes keys, or for its label. */
function takesKeys(pressed: Element, field: Element): boolean {
  const label = pressed.closest('label, button');
  const control = label instanceof HTMLLabelElement ? label.control : null;
  const other = pressed.closest(TAKES_KEYS) ?? control;
  return other !== field && other?.matches(TAKES_KEYS) === true;
}

/** A second click there chooses again, and selects no word; words are still selected by moving the mouse. */
const CHOICE = 'label, [role=option], [role=treeitem]';
const DRAGGABLE = '[draggable=true], :is(img, a[href]):not([draggable=false])';

const PAGES: Readonly<Record<string, number>> = { PageUp: -0.9, PageDown: 0.9 };

/** The nearest element around it that can be scrolled. */
function scrollerOf(element: Element | null): Element | null {
  if (!element) return null;
  const isHigher = element.scrollHeight > element.clientHeight;
  const scrolls = isHigher && /auto|scroll/.test(getComputedStyle(element).overflowY);
  return scrolls ? element : scrollerOf(element.parentElement);
}

/**
 * For a dialog, form or panel with text fields, also as its `ref`: a press of the mouse anywhere in it, on a ×, a
 * hit or a tab, leaves the caret in the field that is written in. Else the next letters would be lost, or an input
 * method would miss the first one. Text can still be selected there, and pages turned.
 */
export function keepFocus(box: HTMLElement | null): (() => void) | undefined {
  if (!box) return undefined;
  let field: HTMLElement | undefined;
  let pressed: Element | null = null;
  /** Where the last click would have left the caret, from which one with Shift selects. */
  let start: Range | undefined;

  const onPress = (event: MouseEvent): void => {
    const { target, button, shiftKey, detail } = event;
    const current = focused();
    const from = start;
    field = start = undefined;
    if (button !== 0 || !current?.matches(FIELD) || !box.contains(current)) return;
    if (!(target instanceof Element) || !box.contains(target) || takesKeys(target, current)) return;
    field = current;
    // In several lines, these keys move the caret.
    pressed = current.matches('textarea') ? null : target;
    if (target === current) return;
    if (shiftKey && from) getSelection()?.collapse(from.startContainer, from.startOffset);
    // The words on a button can't be selected.
    const isPressed = target.closest(detail > 1 ? `button, ${CHOICE}` : 'button');
    if (isPressed && !target.closest(DRAGGABLE)) event.preventDefault();
  };
  const giveBack = (): void => {
    const selection = getSelection();
    if (!field || front.lastKey !== undefined || selection?.isCollapsed === false) return;
    if (focused() !== field && selection?.rangeCount) start = selection.getRangeAt(0).cloneRange();
    field.focus({ preventScroll: true });
  };
  const turnPage = (event: KeyboardEvent): void => {
    const scroller = scrollerOf(pressed);
    const pages = PAGES[event.key];
    if (!pages || !scroller || event.defaultPrevented || focused() !== field) return;
    event.preventDefault();
    scroller.scrollBy({ top: pages * scroller.clientHeight });
  };
  const stop = new AbortController();
  const { signal } = stop;
  document.addEventListener('mousedown', onPress, { capture: true, signal });
  document.addEventListener('mouseup', giveBack, { capture: true, signal });
  // No click follows.
  document.addEventListener('dragend', giveBack, { capture: true, signal });
  // A check box takes the focus only now, if its label was pressed.
  document.addEventListener('click', giveBack, { capture: true, signal });
  document.addEventListener('keydown', turnPage, { signal });
  return () => stop.abort();
}

/** For the × in the label of a field: empties the field and puts the caret there. */
export function emptyField({ currentTarget }: ReactMouseEvent, empty: () => void): void {
  const field = currentTarget.closest('label')?.control;
  // An input method would write its unfinished word once more.
  field?.blur();
  empty();
  field?.focus();
}

/** After a choice: the next word replaces the one that has found it. */
export function selectWords(): void {
  const field = focused();
  if (field instanceof HTMLInputElement && field.matches(FIELD)) field.select();
}
