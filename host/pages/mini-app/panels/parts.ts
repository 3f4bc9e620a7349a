/*
 * Makes the heading and text lines of the panels; a line whose wording comes out empty is still
 * made, but hidden, so callers needn't test for it.
 */
import { element } from '../../dom';
import { words } from '../words';

export function titleOf(title: unknown): HTMLElement {
  return line('h2', title);
}

export function textOf(text: unknown): HTMLElement {
  return line('p', text);
}

/** An empty line takes no room. */
function line(tag: string, text: unknown): HTMLElement {
  const made = element(tag, '', words(text));
  made.hidden = !made.textContent;
  return made;
}
