let buttons: HTMLElement | null = null;

/**
 * The `ref` of the buttons that answer a call. They stand at the end of the page, far from the
 * editor.
 */
export const keepCallButtons = (element: HTMLElement | null): void => {
  buttons = element;
};

/**
 * Focuses the popup of an incoming call, for users without a mouse. No button is focused yet, so
 * that Enter doesn't answer it by accident.
 */
export function goToCall(): boolean {
  buttons?.focus();
  return buttons !== null;
}
