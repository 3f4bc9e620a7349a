import { setTimeout as wait } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { type Protocol, unlessGone } from './engine/connection';
import type { Curtain } from './engine/curtain';
import { isHeadless } from './engine/flags';
import type { Tab } from './engine/tab';

/** Where a window is to be, as the host sees it. */
interface Place {
  bounds: Electron.Rectangle;
  isAway: boolean;
  isMaximized: boolean;
  isFullScreen: boolean;
  isFocused: boolean;
}

type Bounds = Electron.Rectangle & { state: State };

type State = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

/**
 * How long to wait between two looks at a window. Systems animate its way to a new place, and
 * report each step.
 */
const STEP_MS = 100;
const MOST_TRIES = 5;

/**
 * Without a screen, a window is never maximised: it gets the size that the host expects of a
 * maximised one.
 */
function stateOf({ isAway, isMaximized, isFullScreen }: Place): State {
  if (isAway) return 'minimized';
  if (isHeadless) return 'normal';
  if (isFullScreen) return 'fullscreen';
  return isMaximized ? 'maximized' : 'normal';
}

const readingOf = (read: Protocol.Browser.Bounds): Bounds => {
  const { left: x = 0, top: y = 0, width = 0, height = 0, windowState: state = 'normal' } = read;
  return { x, y, width, height, state };
};

/** Makes a browser window follow its window of the host, one change after the other. */
export class Placement {
  readonly #tab: Tab;
  readonly #curtain: Curtain;
  #state: State = 'normal';
  /** Whether the window was minimised while maximised. The engine then restores it maximised. */
  wentMaximized = false;
  #isFocused?: boolean;
  #bounds = '';
  #last: Promise<void> = Promise.resolve();
  #steps = 0;

  constructor(tab: Tab, curtain: Curtain) {
    this.#tab = tab;
    this.#curtain = curtain;
  }

  /** Resolves when the browser window has followed. */
  follow(place: Place): Promise<void> {
    this.#steps += 1;
    // A failed step must not keep the window from following the next ones.
    this.#last = this.#last.then(() => this.#follow(place)).catch(unlessGone);
    return this.#last;
  }

  /** Resolves when the browser window has followed all that was asked so far. */
  get followed(): Promise<void> {
    return this.#last;
  }

  /** Where the user has put the window, once it stands still there. */
  async read(): Promise<Bounds> {
    for (let before: Bounds | undefined; ; ) {
      const steps = this.#steps;
      await this.#last;
      const seen = readingOf(await this.#tab.readBounds());
      const { state, ...bounds } = seen;
      const text = JSON.stringify(bounds);
      const isStill =
        state !== 'normal' || text === this.#bounds || isDeepStrictEqual(seen, before);
      if (isStill && steps === this.#steps) {
        // The user can send it away by its own button.
        if (state === 'minimized' && this.#state !== state)
          this.wentMaximized = this.#state === 'maximized';
        this.#state = state;
        if (state === 'normal') this.#bounds = text;
        return seen;
      }
      before = seen;
      await wait(STEP_MS);
    }
  }

  async #follow(place: Place): Promise<void> {
    // While the window is hidden, only its bounds are set.
    if (this.#curtain.isDrawn) return this.#move(place.bounds);
    const state = stateOf(place);
    if (state !== this.#state) {
      const goesMaximized = this.#state === 'maximized' && state === 'minimized';
      // The engine only changes between other states by way of "normal". It can minimise a
      // maximised window directly.
      if (state !== 'normal' && this.#state !== 'normal' && !goesMaximized)
        await this.#set({ windowState: 'normal' });
      await this.#become(state);
      this.wentMaximized = goesMaximized;
      this.#state = state;
    }
    if (state === 'normal') await this.#move(place.bounds);
    if (place.isFocused === this.#isFocused) return;
    this.#isFocused = place.isFocused;
    if (isHeadless) await this.#tab.emulateFocus(place.isFocused);
    else if (place.isFocused) await this.#tab.session.send('Page.bringToFront');
  }

  /**
   * Changes the state, and repeats that until it holds: the desktop ignores requests of a window
   * that has only just appeared.
   */
  async #become(state: State): Promise<void> {
    await this.#set({ windowState: state });
    if (isHeadless) return;
    if (state === 'minimized') return this.#untilAway();
    if (state === 'normal' && !this.wentMaximized) return;
    for (let tries = 0; tries < MOST_TRIES; tries += 1) {
      await wait(STEP_MS);
      if (readingOf(await this.#tab.readBounds()).state === state) return;
      await this.#set({ windowState: state });
    }
  }

  /**
   * Until the desktop has sent the window away, the engine says that it is still there, as if its user had brought it
   * back. He may do so, too.
   */
  async #untilAway(): Promise<void> {
    for (let tries = 0; tries < 2 * MOST_TRIES; tries += 1) {
      if (readingOf(await this.#tab.readBounds()).state === 'minimized') return;
      await wait(STEP_MS);
    }
  }

  async #move(place: Electron.Rectangle): Promise<void> {
    const bounds = JSON.stringify(place);
    if (bounds === this.#bounds) return;
    this.#bounds = bounds;
    const { x: left, y: top, width, height } = place;
    await this.#set({ left, top, width, height });
  }

  #set(bounds: Parameters<Tab['setBounds']>[0]): Promise<void> {
    return this.#tab.setBounds(bounds);
  }
}
