let buttons: HTMLElement | null = null;

/** As the `ref` of what answers a call. It stands at the end of the page, far from where one writes. */
export const keepCallButtons = (element: HTMLElement | null): void => {
  buttons = element;
};

/** Leads whoever has no mouse to the call that rings. No Enter answers it before he has chosen how. */
export function goToCall(): boolean {
  buttons?.focus();
  return buttons !== null;
}
