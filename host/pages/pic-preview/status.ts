import { find } from '../dom';
import { say } from './words';

/** One line over the whole page, for what it waits for and what went wrong. */
export class Status {
  readonly #layer = find('.status');
  readonly #text = find('.status > span');
  /** Names the line that is shown. */
  #line = 0;

  /** Shows a line and answers what hides it, unless another has taken its place. */
  show(text: string, isError = false): () => void {
    this.#text.textContent = say(text);
    this.#layer.classList.toggle('is-error', isError);
    this.#layer.hidden = false;
    this.#line += 1;
    const line = this.#line;
    return () => {
      if (line === this.#line) this.hide();
    };
  }

  showProgress(percent: number): void {
    this.show(`Loading (${percent}%) ...`);
  }

  hide(): void {
    this.#layer.hidden = true;
  }
}
