import { choosePlace } from '../../shared/here';
import { lastInputWasTab } from '../../shared/last-input';
import { store } from '../store';

const COMPOSER = '.im-footer';
const FIELDS = `${COMPOSER}, input, textarea, [contenteditable]`;

const isIn = (place: string, target: EventTarget | null): target is HTMLElement =>
  target instanceof HTMLElement && target.closest(place) !== null;

/** Whether the user has begun a message, or has the caret in any other field, also one of a web app. */
export function isWriting(): boolean {
  const editor = window._msgInputCom;
  const hasBegun = editor?.state.draftReading
    ? store.state.session.drafts.has(editor.sessionId)
    : editor?.isEmpty() === false;
  const { activeElement } = document;
  return hasBegun || (isIn(`${FIELDS}, iframe`, activeElement) && !isIn(COMPOSER, activeElement));
}

/**
 * Nobody types ahead to the one who was open before: the composer loses the focus, also when a dialog that
 * closes gives it back. Whoever goes there himself, or writes elsewhere, has chosen to be there.
 */
export class HeldKeys {
  readonly #listening = new AbortController();
  readonly #hadFocus: boolean;

  constructor() {
    const { activeElement } = document;
    this.#hadFocus = isIn(COMPOSER, activeElement);
    if (isIn(COMPOSER, activeElement)) activeElement.blur();
    const options = { capture: true, signal: this.#listening.signal };
    document.addEventListener('pointerdown', this.#press, options);
    document.addEventListener('focusin', this.#focus, options);
    document.addEventListener('beforeinput', this.#write, options);
  }

  release(): void {
    this.#listening.abort();
  }

  /** Nothing has opened: what is typed goes where it went before. */
  giveBack(): void {
    this.release();
    if (this.#hadFocus && document.activeElement === document.body) window._msgInputCom?.focus();
  }

  readonly #press = ({ target }: Event): void => {
    if (isIn(FIELDS, target)) choosePlace();
  };

  readonly #focus = ({ target }: Event): void => {
    if (!isIn(COMPOSER, target)) return;
    if (lastInputWasTab()) choosePlace();
    else target.blur();
  };

  readonly #write = ({ data }: InputEvent): void => {
    if (data) choosePlace();
  };
}
