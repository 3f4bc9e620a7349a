import type { PicHost } from '../../pageinit/pic-preview';
import { find } from '../dom';

/** A line that slides in, with one thing to do. */
export class Toast {
  readonly #element: HTMLElement;
  #timer?: ReturnType<typeof setTimeout>;

  constructor(selector: string, act: () => void) {
    this.#element = find(selector);
    find(`${selector} button`).addEventListener('click', act);
  }

  show(duration?: number): void {
    clearTimeout(this.#timer);
    this.#element.inert = false;
    if (duration) this.#timer = setTimeout(() => this.hide(), duration);
  }

  /** The style sheet hides inert elements. */
  hide(): void {
    this.#element.inert = true;
  }
}

/** Warns while the page is zoomed: the tools then stand elsewhere than people expect. */
export function watchZoom(host: PicHost): void {
  const warning = new Toast('.zoomed', () => host.send('setPicZoomFactor', 1));
  const check = () => {
    const factor = host.getZoomFactor();
    document.body.style.setProperty('--zoom', `${factor}`);
    if (factor === 1) warning.hide();
    else warning.show();
  };
  window.addEventListener('resize', check);
  check();
}
