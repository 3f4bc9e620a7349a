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

  constructor(tab: Tab) {
    this.#tab = tab;
  }

  follow(place: Place): Promise<unknown> {
    this.#last = this.#last.then(() => this.#follow(place));
    return this.#last;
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
