/*
 * Fills the mini-app's menu with its items and opens and closes it. Most items call the bridge
 * method of the same name, while sharing goes to the `Sharing` object, which is asked at each
 * opening whether it is possible now. Closing rests on events that reach the document: a click,
 * also one on an item, or the focus landing outside the menu.
 */
import type { MiniAppBridge } from '../../component/miniapps/channels';
import { element, find } from '../dom';
import type { App } from './app';
import { mark, writeName } from './speech';

interface Sharing {
  isPossible(): boolean;
  start(): void;
}

/**
 * Each name is also the bridge method that the item calls, so the two must stay the same.
 */
type Order = 'appMinimize' | 'getFeedbackAndShow' | 'appReload' | 'openDevTools' | 'openDevServer';

/** What can be done with any mini-app, and with Shift held what its developers need. */
export class Menu {
  readonly #menu = find('.app-menu');
  readonly #opener = find('.more');
  readonly #share = element('button', 'menu-item');
  readonly #developerPart = element('div', 'developer-items');
  readonly #sharing: Sharing;

  constructor(bridge: MiniAppBridge, sharing: Sharing) {
    this.#sharing = sharing;
    const item = (order: Order, label?: string) => {
      const button = element('button', 'menu-item', label);
      button.addEventListener('click', () => bridge[order]());
      return button;
    };
    this.#share.addEventListener('click', () => sharing.start());
    this.#developerPart.append(
      item('openDevTools', 'DevTools'),
      item('openDevServer', 'Dev server'),
    );
    this.#menu.append(
      this.#share,
      mark(item('appMinimize'), 'text', 'minimize'),
      mark(item('getFeedbackAndShow'), 'text', 'feedback'),
      mark(item('appReload'), 'text', 'restart'),
      this.#developerPart,
    );

    this.#opener.addEventListener('click', (event) => {
      // Otherwise this click would go on to the document, whose listener would close the menu at
      // once.
      event.stopPropagation();
      this.#developerPart.hidden = !event.shiftKey;
      this.updateSharing();
      this.#show(true);
      // Comes after showing, since a hidden element can't take the focus. With the focus inside,
      // the menu hears Escape.
      this.#menu.focus();
    });
    document.addEventListener('click', () => this.close());
    // The menu closes when the focus goes elsewhere, as to a question that opens.
    document.addEventListener('focusin', ({ target }) => {
      if (target instanceof Node && !this.#menu.contains(target)) this.close();
    });
    this.#menu.addEventListener('keydown', ({ key }) => {
      // Closes the menu indirectly: the opener lies outside it, so the `focusin` listener above
      // does the rest.
      if (key === 'Escape') this.#opener.focus();
    });
  }

  setApp({ name, logo }: App): void {
    writeName(find('.app-menu-head > span'), name);
    const image = find<HTMLImageElement>('.app-menu-head > img');
    image.addEventListener('load', () => {
      image.hidden = false;
    });
    // Without a logo no load starts, so the listener above doesn't reveal the image.
    if (logo) image.src = logo;
  }

  updateSharing(): void {
    const canShare = this.#sharing.isPossible();
    // Set as an attribute because `element` returns a plain `HTMLElement`, whose type has no
    // `disabled`.
    this.#share.toggleAttribute('disabled', !canShare);
    mark(this.#share, 'text', canShare ? 'share' : 'notShared');
  }

  close(): void {
    this.#show(false);
  }

  #show(isShown: boolean): void {
    this.#menu.hidden = !isShown;
    this.#opener.ariaExpanded = String(isShown);
  }
}
