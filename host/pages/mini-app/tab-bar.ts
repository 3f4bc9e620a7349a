/*
 * Draws the app's tabs as buttons and marks the one whose page shows. `setTabs` has to come before
 * `mark` and `show`, which both work on the tabs that it keeps. A click only reports the path; the
 * mark moves when `mark` is called.
 */
import { element, find } from '../dom';
import type { App, Tab } from './app';

export class TabBar {
  readonly #bar = find('.tab-bar');
  readonly #open: (pagePath: string) => void;
  #tabs: Tab[] = [];

  constructor(open: (pagePath: string) => void) {
    this.#open = open;
  }

  setTabs({ tabs, url }: App): void {
    this.#tabs = tabs;
    this.#bar.replaceChildren(...tabs.map((tab) => this.#draw(tab)));
    // A start page without a tab marks the first tab.
    this.mark(tabs.some(({ pagePath }) => pagePath === url) ? url : (tabs[0]?.pagePath ?? ''));
  }

  /** Marks the tab of a page; none where it has no tab. */
  mark(pagePath: string): void {
    // -1 if no tab has the page; no index equals it, so every mark goes.
    const marked = this.#tabs.findIndex((tab) => tab.pagePath === pagePath);
    for (const [index, button] of [...this.#bar.children].entries()) {
      if (index === marked) button.ariaCurrent = 'page';
      else button.removeAttribute('aria-current');
    }
  }

  show(isShown: boolean): void {
    this.#bar.hidden = !isShown || !this.#tabs.length;
  }

  #draw({ text, pagePath, icon, selectedIcon }: Tab): HTMLElement {
    const button = element('button', 'tab');
    // An app may give only one icon, which then serves both states.
    button.append(
      ...picture('at-rest', icon ?? selectedIcon),
      ...picture('selected', selectedIcon ?? icon),
      element('span', 'one-line', text),
    );
    button.addEventListener('click', () => this.#open(pagePath));
    return button;
  }
}

function picture(className: string, src?: string): HTMLElement[] {
  if (!src) return [];
  const image = Object.assign(new Image(), { className, src, alt: '' });
  // The tab goes on with its text alone.
  image.addEventListener('error', () => image.remove());
  return [image];
}
