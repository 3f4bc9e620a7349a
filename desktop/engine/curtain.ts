import { type NewWindow, openDisplay, type XDisplay } from './x-display';

/** A start that takes longer shows how far it has come. */
const PATIENCE_MS = 5000;

/**
 * The engine shows its first window before there is anything in it. Where windows belong to an X display,
 * this one is taken aside as soon as it is made, and comes back once its page is drawn.
 */
class Curtain {
  #display?: XDisplay;
  #hidden?: NewWindow;
  /** Pixels of the screen for one of ours. */
  #scale = 1;
  #place: () => Electron.Rectangle = () => ({ x: 0, y: 0, width: 0, height: 0 });
  #tellLifted = () => {};
  /** Resolves when the window may be seen, which it may at once where there is no curtain. */
  lifted: Promise<void> = Promise.resolve();

  get isDrawn(): boolean {
    return this.#hidden !== undefined;
  }

  /** Waits for the window that opens at that place; it may find another until it shows. */
  async draw(place: () => Electron.Rectangle): Promise<void> {
    this.#place = place;
    this.#display = await openDisplay((window) => this.#meet(window));
    setTimeout(() => this.lift(), PATIENCE_MS).unref();
  }

  lift(): void {
    const { x, y } = this.#place();
    if (this.#hidden) {
      this.#display?.show(
        this.#hidden.id,
        Math.round(x * this.#scale),
        Math.round(y * this.#scale),
      );
    }
    this.#hidden = undefined;
    this.#display?.close();
    this.#display = undefined;
    this.#tellLifted();
  }

  #meet(window: NewWindow): void {
    const place = this.#place();
    const scale = window.width / place.width;
    const isThere = (['x', 'y', 'height'] as const).every(
      (side) => Math.abs(window[side] - place[side] * scale) <= scale,
    );
    if (this.#hidden || !isThere) return;
    this.#scale = scale;
    this.#hidden = window;
    this.#display?.hide(window.id);
    this.lifted = new Promise((resolve) => {
      this.#tellLifted = resolve;
    });
  }
}

export const curtain = new Curtain();
