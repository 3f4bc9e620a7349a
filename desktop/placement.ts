import { unlessGone } from './engine/connection';
import { isHeadless } from './engine/flags';
import type { Tab } from './engine/tab';

/** Where a window is to be, as the host sees it. */
export interface Place {
  bounds: Electron.Rectangle;
  isAway: boolean;
  isMaximized: boolean;
  isFullScreen: boolean;
  isFocused: boolean;
}

export type Bounds = Electron.Rectangle & { state: State };

type State = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

/** In memory there is no screen to fill: the window gets the size that the host reckons with. */
function stateOf({ isAway, isMaximized, isFullScreen }: Place): State {
  if (isAway) return 'minimized';
  if (isHeadless) return 'normal';
  if (isFullScreen) return 'fullscreen';
  return isMaximized ? 'maximized' : 'normal';
}

/** Makes a browser window follow its window of the host, one change after the other. */
export class Placement {
  readonly #tab: Tab;
  #state: State = 'normal';
  #isFocused?: boolean;
  #bounds = '';
  #last: Promise<unknown> = Promise.resolve();
  #steps = 0;

  constructor(tab: Tab) {
    this.#tab = tab;
  }

  follow(place: Place): void {
    this.#steps += 1;
    // What the engine refuses once must not keep the window from following later.
    this.#last = this.#last.then(() => this.#follow(place)).catch(unlessGone);
  }

  /** Where the user has put the window; nothing while it still moves at the host's word. */
  async read(): Promise<Bounds | undefined> {
    const steps = this.#steps;
    await this.#last;
    const read = await this.#tab.readBounds();
    if (steps !== this.#steps) return undefined;
    const { left = 0, top = 0, width = 0, height = 0, windowState = 'normal' } = read;
    const bounds = { x: left, y: top, width, height };
    this.#state = windowState;
    if (windowState === 'normal') this.#bounds = JSON.stringify(bounds);
    return { ...bounds, state: windowState };
  }

  async #follow(place: Place): Promise<void> {
    const state = stateOf(place);
    if (state !== this.#state) {
      // The engine only changes to and from the normal state.
      if (state !== 'normal' && this.#state !== 'normal')
        await this.#set({ windowState: 'normal' });
      await this.#set({ windowState: state });
      this.#state = state;
    }
    const { x: left, y: top, width, height } = place.bounds;
    const bounds = JSON.stringify(place.bounds);
    if (state === 'normal' && bounds !== this.#bounds) {
      this.#bounds = bounds;
      await this.#set({ left, top, width, height });
    }
    if (place.isFocused === this.#isFocused) return;
    this.#isFocused = place.isFocused;
    if (isHeadless) await this.#tab.emulateFocus(place.isFocused);
    else if (place.isFocused) await this.#tab.session.send('Page.bringToFront');
  }

  #set(bounds: Parameters<Tab['setBounds']>[0]): Promise<void> {
    return this.#tab.setBounds(bounds);
  }
}
