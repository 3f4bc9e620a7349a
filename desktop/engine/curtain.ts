import { type NewWindow, openDisplay, type XDisplay } from './x-display';

/** After this time, the window is shown even if its page isn't complete. */
const PATIENCE_MS = Number(process.env.PELLIN_CURTAIN_MS) || 3000;

/**
 * The engine shows a window before there is anything in it. Where windows belong to an X display, each is
 * taken aside as soon as it is made, and comes back once its page is drawn.
 */
export class Curtain {
  /** Where the engine opens windows, before they go to their own places. */
  static opening?: Electron.Rectangle;

  #display?: XDisplay;
  #hidden?: NewWindow;
  /** The window's id on the display. */
  #id?: number;
  #lastListing: Promise<void> = Promise.resolve();
  /** How many pixels of the screen make one of ours. */
  #scale = 1;
  readonly #place: () => Electron.Rectangle;
  readonly #onLifted: () => void;

  constructor(place: () => Electron.Rectangle, onLifted: () => void) {
    this.#place = place;
    this.#onLifted = onLifted;
  }

  get isDrawn(): boolean {
    return this.#hidden !== undefined;
  }

  /** Waits for the next window that opens. */
  async draw(): Promise<void> {
    this.#display = await openDisplay((window) => this.#meet(window));
  }

  lift(): void {
    const hidden = this.#hidden;
    const { x, y } = this.#place();
    const onScreen = (pixels: number): number => Math.round(pixels * this.#scale);
    if (hidden) this.#display?.show(hidden.id, onScreen(x), onScreen(y));
    this.#hidden = undefined;
    this.#display?.close();
    this.#display = undefined;
    if (hidden) this.#onLifted();
  }

  /** Says whether the window stands in the taskbar. */
  list(isListed: boolean): void {
    this.#lastListing = this.#lastListing.then(async () => {
      if (!this.#id) return;
      const display = await openDisplay(() => {});
      await display?.list(this.#id, isListed);
      display?.close();
    });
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
    this.#id = window.id;
    this.#display?.hide(window.id);
    setTimeout(() => this.lift(), PATIENCE_MS).unref();
  }
}
