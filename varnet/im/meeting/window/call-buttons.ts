import { leftByTab } from 'component-kit/focus';
import { front } from 'component-kit/front';
import type { KeyboardEvent } from 'react';

let buttons: HTMLElement | null = null;

/** What Tab goes through in the dialog from which the user has come, and where he was there. */
let dialog: readonly HTMLElement[] = [];
let before: Element | null = null;

/**
 * Focuses the popup of an incoming call, for users without a mouse. No button is focused yet, so
 * that Enter doesn't answer it by accident.
 */
export function goToCall(stops: readonly HTMLElement[] = []): boolean {
  dialog = stops;
  before = document.activeElement;
  buttons?.focus();
  return buttons !== null;
}

function goBack(): void {
  if (dialog.length > 0 && before instanceof HTMLElement && before.isConnected) before.focus();
  else window._msgInputCom?.focus();
}

/**
 * The `ref` of the buttons that answer a call. They stand at the end of the page, far from the
 * editor and from any dialog.
 */
export const keepCallButtons = (element: HTMLElement | null): void => {
  if (!element && buttons?.contains(document.activeElement) && dialog.length > 0) goBack();
  buttons = element;
  front.goBeside = element ? goToCall : undefined;
};

/** Esc leaves the call ringing, and goes back to where the user was. Tab goes on in his dialog. */
export function onCallKey(event: KeyboardEvent<HTMLElement>): void {
  if (event.key === 'Escape') {
    event.stopPropagation();
    goBack();
    return;
  }
  const next = leftByTab(event) && dialog.at(event.shiftKey ? -1 : 0);
  if (!next?.isConnected) return;
  event.preventDefault();
  next.focus();
}
