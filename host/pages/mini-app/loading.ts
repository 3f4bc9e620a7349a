import { find } from '../dom';
import type { Lock } from './lock';
import { words } from './words';

/** Shows from the start, without a lock: there is nothing to use yet. */
export class Loading {
  readonly #panel = find('.loading');
  readonly #text = find('.loading > span');
  readonly #lock: Lock;

  constructor(lock: Lock) {
    this.#lock = lock;
  }

  show(title: unknown): void {
    this.#text.textContent = words(title) || 'Loading...';
    this.#panel.hidden = false;
    this.#lock.hold('loading');
  }

  hide(): void {
    this.#panel.hidden = true;
    this.#lock.release('loading');
  }
}
