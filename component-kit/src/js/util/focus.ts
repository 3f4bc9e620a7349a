import { type KeyboardEvent, type RefObject, useContext, useEffect, useState } from 'react';
import { LeavingContext } from './animate';
import { front } from './front';
import { keepFocus } from './kept-focus';
import { useStable } from './use-stable';

/** Any place behind the end of a text is its end. */
const MANY = 1e9;

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** Browsers begin before the text that a field opens with. */
function putCaretAtEnd(field: TextField): void {
  // Fields for numbers have no caret to be put anywhere.
  if (field.selectionStart !== null) field.setSelectionRange(MANY, MANY);
}

/** As the `ref` of a field that opens with a text: its user writes on behind that. */
export function focusAtEnd(field: TextField | null): void {
  field?.focus();
  if (field) putCaretAtEnd(field);
}

/** Selects in an overlay what gets the focus. */
type Choice = string | ((overlay: HTMLElement) => HTMLElement | null);

/**
 * Keeps the focus in an overlay while `active`, and the caret in its field, and gives it back afterwards. It goes to what
 * `first` selects, or else to the overlay itself, unless a field there has taken it already. An
 * overlay that opens by itself (`isUncalled`) doesn't take it.
 */
export function useFocusInside(
  overlay: RefObject<HTMLElement | null>,
  active: boolean,
  first?: Choice,
  isUncalled = false,
): void {
  const leaving = useContext(LeavingContext);
  const takes = active && !leaving;
  // The opener is read before the overlay is drawn: a field with `autoFocus` has the focus before
  // the effect runs.
  const [before, setBefore] = useState<{ takes: boolean; opener: HTMLElement | null }>();
  if (before?.takes !== takes) setBefore({ takes, opener: front.opener() });
  const opener = before?.opener ?? null;
  const choose = useStable((box: HTMLElement) =>
    typeof first === 'string' ? box.querySelector<HTMLElement>(first) : (first?.(box) ?? null),
  );

  // Not in a layout effect: after it has changed the page, React gives the focus back to the
  // element that had it before.
  useEffect(() => {
    const box = overlay.current;
    if (!takes || !box) return;
    const target = choose(box);
    const isField = target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement;
    if (isField && document.activeElement !== target) putCaretAtEnd(target);
    const close = front.open(box, { opener, first: target, isUncalled });
    const letGo = keepFocus(box);
    return () => {
      letGo?.();
      close();
    };
  }, [takes, overlay, opener, choose, isUncalled]);
}

export const STOPS = 'a[href], button, input, select, textarea, [tabindex], [contenteditable]';

function tabStops(box: HTMLElement): HTMLElement[] {
  return [...box.querySelectorAll<HTMLElement>(STOPS)].filter(
    (element) =>
      element.tabIndex >= 0 && !element.matches(':disabled') && element.getClientRects().length > 0,
  );
}

/** For a key handler: what Tab goes through in its box, if this key would leave that. */
export function leftByTab(event: KeyboardEvent<HTMLElement>): HTMLElement[] | undefined {
  const { key, shiftKey, target, currentTarget: box } = event;
  if (key !== 'Tab' || !(target instanceof Node) || !box.contains(target)) return undefined;
  const stops = tabStops(box);
  const leaves = shiftKey
    ? target === box || target === stops[0]
    : stops.length === 0 || target === stops.at(-1);
  return leaves ? stops : undefined;
}

/** For the key handler of a dialog: Tab goes round inside it, and through what lies above all dialogs. */
export function keepTabInside(event: KeyboardEvent<HTMLElement>): void {
  const stops = leftByTab(event);
  if (!stops) return;
  event.preventDefault();
  if (front.goBeside) front.goBeside(stops);
  else stops.at(event.shiftKey ? -1 : 0)?.focus();
}
