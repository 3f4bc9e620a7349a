import type { MouseEvent } from 'react';

/**
 * For the box around tools: who presses one with the mouse has the caret in his text again as soon as
 * what it opens has closed. What opens a menu takes the focus, for the keys that choose there.
 */
export function keepCaret(event: MouseEvent): void {
  const { target, currentTarget } = event;
  const isTool = target instanceof Element && currentTarget.contains(target);
  // Another field saves what was typed there when it is left.
  const isInField = document.activeElement?.matches('input, textarea');
  if (isTool && !isInField && !target.closest('[aria-haspopup]')) event.preventDefault();
}
