import { choosePlace } from '../../shared/answers/here';
import { lastInputWasTab } from '../../shared/widgets/last-input';
import { store } from '../store';

const COMPOSER = '.im-footer';
const FIELDS = `${COMPOSER}, input, textarea, [contenteditable]`;
/** In the list of conversations, the Enter that ends a sentence opens another one. */
const TAKERS = `${FIELDS}, .im-session-list`;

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
 * Nobody types ahead to the one who was open before, nor into the search that has found the next one: the
 * keys go nowhere, also when what closes gives a field the focus back. Whoever goes to the composer himself,
 * or writes elsewhere, has chosen to be there.
 */
export class HeldKeys {
  readonly #listening = new AbortController();
  readonly #hadFocus: boolean;
  /** The user may have asked for another field since. Letters alone ask for none. */
  #hasActed = false;
  #hasTyped = false;

  constructor() {
    const { activeElement } = document;
    this.#hadFocus = isIn(COMPOSER, activeElement);
    if (isIn(TAKERS, activeElement)) activeElement.blur();
    const options = { capture: true, signal: this.#listening.signal };
    document.addEventListener('pointerdown', this.#press, options);
    document.addEventListener('keydown', this.#strike, options);
    document.addEventListener('focusin', this.#focus, options);
    document.addEventListener('beforeinput', this.#write, options);
  }

  release(): void {
    this.#listening.abort();
  }

  /**
   * Nothing has opened: what is typed goes where it went before. But whoever types already means somebody
   * else, and the rest of his sentence must not end up there.
   */
  giveBack(): void {
    this.release();
    const isFree = document.activeElement === document.body;
    if (this.#hadFocus && !this.#hasTyped && isFree) window._msgInputCom?.focus();
  }

  readonly #press = ({ target }: Event): void => {
    this.#hasActed = true;
    if (isIn(FIELDS, target)) choosePlace();
  };

  readonly #strike = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): void => {
    this.#hasTyped = true;
    this.#hasActed ||= key === 'Tab' || ctrlKey || metaKey || altKey;
  };

  readonly #focus = ({ target }: Event): void => {
    const isComposer = isIn(COMPOSER, target);
    if (isComposer && lastInputWasTab()) choosePlace();
    else if (isIn(TAKERS, target) && (isComposer || !this.#hasActed)) target.blur();
  };

  readonly #write = ({ data }: InputEvent): void => {
    if (data) choosePlace();
  };
}
