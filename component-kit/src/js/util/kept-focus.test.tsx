// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { draw } from '../../../test/draw';
import { keepFocus } from './kept-focus';

/**
 * Each case draws this form, focuses one field, plays a press on some element and compares the id
 * of what then has the focus with the expected holder. `press` fires the events by hand and does
 * the browser's default action itself, so `keepFocus`, which listens on the document, can prevent
 * that at mousedown or give the focus back at mouseup or click.
 */
const Form = () => (
  <>
    <div role="dialog" tabIndex={-1} ref={keepFocus}>
      <input id="search" />
      <input id="saved" data-saved-when-left />
      <input id="amount" type="number" />
      <button type="button" id="clear" />
      <p id="row">words</p>
      <label id="label" htmlFor="other">
        name
      </label>
      <textarea id="other" />
      <button type="button" id="menu" aria-haspopup="menu" />
    </div>
    <button type="button" id="beside" />
  </>
);
const find = (id: string) => document.getElementById(id) as HTMLElement;

/** As browsers do it: a press moves the focus unless that is prevented, and one on a scroll bar is no click. */
function press(id: string, isScrollBar = false, selects = false): void {
  const target = find(id);
  // `dispatchEvent` answers false once a listener has prevented the event, which works only on a
  // cancelable one; so the result tells whether the focus may move.
  const fire = (name: string) =>
    target.dispatchEvent(new MouseEvent(name, { bubbles: true, cancelable: true }));
  target.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  if (fire('mousedown')) {
    // The words in `row` take no focus themselves, so it goes to the dialog around them. That has
    // no id, hence the holder '' when words stay selected.
    const taker = target.closest<HTMLElement>('input, textarea, button, [tabindex]');
    taker?.focus();
    getSelection()?.selectAllChildren(target);
    // A selection that isn't collapsed keeps `giveBack` from returning the focus, so a plain press
    // must leave none.
    if (!selects) getSelection()?.collapseToStart();
  }
  fire('mouseup');
  if (isScrollBar) return;
  // A label gives the focus to its field before that is clicked, too.
  if (target instanceof HTMLLabelElement) target.onclick = () => target.control?.focus();
  fire('click');
}

test.each<[what: string, from: string, pressed: string, holder: string | null, ...boolean[]]>([
  ['a button', 'search', 'clear', 'search'],
  ['a row', 'search', 'row', 'search'],
  ['a scroll bar', 'search', 'row', 'search', true],
  ['words, to select them', 'search', 'row', '', false, true],
  ['another field', 'search', 'other', 'other'],
  ['the label of another field', 'search', 'label', 'other'],
  ['what opens a menu', 'search', 'menu', 'menu'],
  ['what lies elsewhere', 'search', 'beside', 'beside'],
  ['a button, from a number that the arrow keys change', 'amount', 'clear', 'clear'],
  ['a button, from a field that is saved when it is left', 'saved', 'clear', 'clear'],
])('after a press on %s', (_what, from, pressed, holder, ...how) => {
  draw(<Form />);
  find(from).focus();
  press(pressed, ...how);
  expect(document.activeElement?.id).toBe(holder);
});
