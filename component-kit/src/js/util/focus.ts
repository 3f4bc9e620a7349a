import { type KeyboardEvent, type RefObject, useContext, useEffect, useState } from 'react';
import { LeavingContext } from './animate';

/** Any place behind the end of a text is its end. */
const MANY = 1e9;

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

/**
 * Keeps the focus in an overlay while `active`, on what `first` selects or else on the overlay itself,
 * and gives it back afterwards. A field that takes the focus by itself keeps it.
 */
export function useFocusInside(
  overlay: RefObject<HTMLElement | null>,
  active: boolean,
  first?: string,
): void {
  const leaving = useContext(LeavingContext);
  const takes = active && !leaving;
  // Read before the overlay is there: such a field has the focus by the time of the effect.
  const [before, setBefore] = useState<{ takes: boolean; opener: HTMLElement | null }>();
  if (before?.takes !== takes) setBefore({ takes, opener: focused() });
  const opener = before?.opener;

  // Not in a layout effect: React returns the focus to where it was once it has changed the page.
  useEffect(() => {
    const box = overlay.current;
    if (!takes || !box) return;
    if (opener && !box.contains(opener)) openers.set(box, opener);
    if (!box.contains(focused())) {
      const target = first && box.querySelector<HTMLElement>(first);
      (target || box).focus({ preventScroll: true });
      // Text that is there already is gone on with.
      if (target instanceof HTMLTextAreaElement) target.setSelectionRange(MANY, MANY);
    }
    return () => {
      const current = focused();
      if (!current || box.contains(current)) focusOpener(box);
    };
  }, [takes, overlay, first, opener]);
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
