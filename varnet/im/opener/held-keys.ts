import { choosePlace } from '../../shared/answers/here';
import { lastInputWasTab } from '../../shared/widgets/last-input';
import { store } from '../store';

const COMPOSER = '.im-footer';
const FIELDS = `${COMPOSER}, input, textarea, [contenteditable]`;
/**
 * These lose the focus while a conversation opens. In the list of conversations, an Enter that ends
 * a sentence would open another one.
 */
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
 * Holds back the keys while a conversation opens, so that words meant for it end up neither in the
 * previous one nor in the search field. They go nowhere, even when a closing dialog gives a field
 * the focus back. If the user himself goes to the composer or writes elsewhere, that is his choice,
 * and the conversation doesn't open.
 */
export class HeldKeys {
  readonly #listening = new AbortController();
  readonly #hadFocus: boolean;
  /**
   * Whether the user has clicked, or pressed Tab or a shortcut, and so may have chosen another
   * field himself.
   */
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
   * Gives the composer its focus back when nothing has opened. If the user is already typing, he
   * means somebody else, and the rest of his sentence must not end up there.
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
