import { find } from '../dom';
import { write } from '../speaker';
import { mark, type Word } from './speech';

/** One line over the whole page, for what it waits for and what went wrong. */
export class Status {
  readonly #layer = find('.status');
  readonly #text = find('.status > span');
  /** Names the line that is shown. */
  #line = 0;

  /** Shows a line and answers what hides it, unless another has taken its place. */
  show(word: Word, isError = false): () => void {
    mark(this.#text, 'text', word);
    const line = this.#reveal(isError);
    return () => {
      if (line === this.#line) this.hide();
    };
  }

  showProgress(percent: number): void {
    write(this.#text, `Loading (${percent}%) ...`);
    this.#reveal(false);
  }

  hide(): void {
    this.#layer.hidden = true;
  }

  #reveal(isError: boolean): number {
    this.#layer.classList.toggle('is-error', isError);
    this.#layer.hidden = false;
    this.#line += 1;
    return this.#line;
  }
}
