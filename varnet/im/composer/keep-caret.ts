import type { MouseEvent } from 'react';

/**
 * For a box around tools: keeps the caret in the text when a tool is pressed by mouse. Tools that
 * open a menu do take the focus, since the menu is used by keys.
 */
export function keepCaret(event: MouseEvent): void {
  const { target, currentTarget } = event;
  const isTool = target instanceof Element && currentTarget.contains(target);
  // Another field saves what was typed there when it is left.
  const isInField = document.activeElement?.matches('input, textarea');
  if (isTool && !isInField && !target.closest('[aria-haspopup]')) event.preventDefault();
}
