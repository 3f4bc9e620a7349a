import type { MouseEvent as ReactMouseEvent } from 'react';
import { focused, front } from './front';

/** What belongs to a field: all of the search, dialog or form that it stands in. */
const AREA = 'search, [role=dialog], form';
/** What is pressed to be written in, or to be used by keys. */
const TAKES_KEYS = 'input:not([type=checkbox], [type=radio]), textarea, select, [aria-haspopup]';
/** Without those that are saved when their user leaves them. */
const FIELD =
  ':is(input, textarea):not([readonly], [type=checkbox], [type=radio], [data-saved-when-left])';

/**
 * As the `ref` of a box with text fields: a press of the mouse on what belongs to the field that is written in,
 * such as its ×, hits or tabs, leaves the caret there. Else the next letters would be lost, or an input method
 * would miss the first one. Text can still be selected and copied.
 */
export function keepFocus(box: HTMLElement | null): (() => void) | undefined {
  if (!box) return undefined;
  let field: HTMLElement | undefined;

  const onPress = (event: MouseEvent): void => {
    const { target, button } = event;
    const current = focused();
    field = undefined;
    if (button !== 0 || !current?.matches(FIELD) || !box.contains(current)) return;
    if (!(target instanceof Element) || target.closest(TAKES_KEYS)) return;
    if (!current.closest(AREA)?.contains(target)) return;
    field = current;
    // The words on a button can't be selected.
    if (target.closest('button')) event.preventDefault();
  };
  /** A check box takes the focus only now, if its label was pressed. */
  const onClick = (): void => {
    const isSelecting = getSelection()?.isCollapsed === false;
    if (front.lastKey === undefined && !isSelecting) field?.focus({ preventScroll: true });
  };
  const stop = new AbortController();
  const options = { capture: true, signal: stop.signal };
  document.addEventListener('mousedown', onPress, options);
  document.addEventListener('click', onClick, options);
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
