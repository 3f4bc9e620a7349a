import type { KeyboardEvent } from 'react';

/** What had the focus when an overlay took it. */
const openers = new WeakMap<Element, HTMLElement>();

function focused(): HTMLElement | null {
  const { activeElement } = document;
  return activeElement instanceof HTMLElement && activeElement !== document.body
    ? activeElement
    : null;
}

function openerAbove(element: HTMLElement): HTMLElement | undefined {
  for (let at: HTMLElement | null = element; at; at = at.parentElement) {
    const opener = openers.get(at);
    if (opener) return opener;
  }
}

/** An opener may be gone by now, like the entry of a menu: then it is the menu's own opener's turn. */
function focusOpener(overlay: HTMLElement): void {
  let opener = openers.get(overlay);
  while (opener) {
    opener.focus({ preventScroll: true });
    if (document.activeElement === opener) return;
    opener = openerAbove(opener);
  }
}

/** Moves the focus into an overlay; the answered function gives it back. */
export function takeFocus(overlay: HTMLElement, target: HTMLElement = overlay): () => void {
  const opener = focused();
  if (!opener || !overlay.contains(opener)) {
    if (opener) openers.set(overlay, opener);
    target.focus({ preventScroll: true });
  }
  return () => {
    const current = focused();
    if (!current || overlay.contains(current)) focusOpener(overlay);
  };
}

const STOPS = 'a[href], button, input, select, textarea, [tabindex], [contenteditable]';

function tabStops(box: HTMLElement): HTMLElement[] {
  return [...box.querySelectorAll<HTMLElement>(STOPS)].filter(
    (element) =>
      element.tabIndex >= 0 && !element.matches(':disabled') && element.getClientRects().length > 0,
  );
}

/** For the key handler of a dialog: Tab goes round inside it. */
export function keepTabInside(event: KeyboardEvent<HTMLElement>): void {
  const { key, shiftKey, target, currentTarget: box } = event;
  if (key !== 'Tab' || !(target instanceof Node) || !box.contains(target)) return;
  const stops = tabStops(box);
  const leaves = shiftKey
    ? target === box || target === stops[0]
    : stops.length === 0 || target === stops.at(-1);
  if (!leaves) return;
  event.preventDefault();
  stops.at(shiftKey ? -1 : 0)?.focus();
}
