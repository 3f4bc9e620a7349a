import { isEnter } from 'component-kit/use-typed';
import type { KeyboardEvent } from 'react';

/** For a line of text in a dialog: Enter presses the button that takes what was written. */
export function saveByEnter(event: KeyboardEvent<HTMLInputElement>): void {
  if (!isEnter(event)) return;
  // Else it would also press the button that has the focus once the dialog has gone.
  event.preventDefault();
  const dialog = event.currentTarget.closest('[role=dialog]');
  dialog?.querySelector<HTMLElement>('.kv-modal--footer .kv-button--primary')?.click();
}
