import { HandleEmitter, type Listener, type Position } from './handle-emitter';

const NAME = 'esc';

declare global {
  interface Window {
    __wvq_showEscEvtLog?: boolean;
  }
}

/** Decides what the Esc key closes: the newest of all that is open. */
export class EscapeStack {
  /** Nothing registers and the key does nothing, until the user's preference is known. */
  disable = true;
  readonly evt = new HandleEmitter();

  on = (close: Listener, position: Position = 'unshift'): void => {
    if (this.disable) return;
    this.evt.off(NAME, close);
    this.evt.on(NAME, close, position);
  };

  off = (close: Listener): void => this.evt.off(NAME, close);

  /** The function stays until its overlay closes and removes it. */
  emit = (...args: unknown[]): void => {
    if (this.disable) return;
    const newest = this.evt.get(NAME)?.[0];
    if (typeof newest === 'function') newest(...args);
  };

  clear = (): void => this.evt.removeEventListener(NAME);

  log = (name: string): void => {
    if (!window.__wvq_showEscEvtLog || this.disable) return;
    console.warn(`[${name}] escEvt List:`, this.evt.get(NAME));
  };
}

function create(): EscapeStack {
  window.__wvq_showEscEvtLog = false;
  const stack = new EscapeStack();
  window._zxEscEvent = stack;
  document.addEventListener('keydown', ({ keyCode, isComposing }) => {
    // An input method takes the key for itself.
    if (keyCode === 27 && !isComposing) stack.emit();
  });
  return stack;
}

export const escStack: EscapeStack = (window._zxEscEvent as EscapeStack | undefined) ?? create();
