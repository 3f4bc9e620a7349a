import { type NewWindow, openDisplay, type XDisplay } from './x-display';

/** A page that takes longer shows how far it has come. */
const PATIENCE_MS = Number(process.env.PELLIN_CURTAIN_MS) || 2000;

/**
 * The engine shows a window before there is anything in it. Where windows belong to an X display, each is
 * taken aside as soon as it is made, and comes back once its page is drawn.
 */
export class Curtain {
  /** Where the engine opens windows, before they go to their own places. */
  static opening?: Electron.Rectangle;

  #display?: XDisplay;
  #hidden?: NewWindow;
  /** Pixels of the screen for one of ours. */
  #scale = 1;
  readonly #place: () => Electron.Rectangle;
  #tellLifted = () => {};
  /** Resolves when the window may be seen, which it may at once where there is no curtain. */
  lifted: Promise<void> = Promise.resolve();

  constructor(place: () => Electron.Rectangle) {
    this.#place = place;
  }

  get isDrawn(): boolean {
    return this.#hidden !== undefined;
  }

  /** Waits for the next window that opens. */
  async draw(): Promise<void> {
    this.#display = await openDisplay((window) => this.#meet(window));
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
    const place = Curtain.opening;
    if (this.#hidden || !place) return;
    const scale = window.width / place.width;
    const isThere = (['x', 'y', 'height'] as const).every(
      (side) => Math.abs(window[side] - place[side] * scale) <= scale,
    );
    if (!isThere) return;
    this.#scale = scale;
    this.#hidden = window;
    this.#display?.hide(window.id);
    this.lifted = new Promise((resolve) => {
      this.#tellLifted = resolve;
    });
    setTimeout(() => this.lift(), PATIENCE_MS).unref();
  }
}
