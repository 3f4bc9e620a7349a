import { barePath } from '../../component/miniapps/page-paths';
import { type App, readApp } from './app';

/** The route of an address in the frame, with its query. */
export function pagePathOf(address: string): string {
  return address.split('#')[1] ?? '';
}

/** All pages of an app are in one file, which reads from its address which one to show. */
function frameAddress(app: App, pagePath: string, time: number): string {
  const path = barePath(pagePath) || app.home;
  const query = /\?([^#]+)/.exec(path)?.[1];
  return `${app.address}page.html?${query ? `${query}&` : ''}ts=${time}#/${path}`;
}

/** The page that the app is started with, or the home page if there is no such page (any more). */
function startPage({ url, pages, home }: App): string {
  const [route] = url.split(/[?#]/, 1);
  return pages.some((page) => page.route === route) ? url : home;
}

interface Surroundings {
  /** Brings an address into the frame. */
  show(address: string): void;
  /** Marks the tab of a page, or none. */
  markTab(pagePath: string): void;
  /** Hears of every change: the page now shown, and how many the user came through, itself included. */
  onChange(pagePath: string, depth: number): void;
}

/** The way that the user came; its last page shows. */
export class Routes {
  readonly #around: Surroundings;
  #app = readApp({});
  /** Frame addresses. */
  #history: string[] = [];
  #lastTime = 0;

  constructor(around: Surroundings) {
    this.#around = around;
  }

  start(app: App): void {
    this.#app = app;
    this.push(startPage(app));
  }

  push(pagePath: string, clears = false): void {
    // The time makes each address new. If only the part behind "#" changed, the frame wouldn't load
    // the page anew.
    this.#lastTime = Math.max(Date.now(), this.#lastTime + 1);
    const address = frameAddress(this.#app, pagePath, this.#lastTime);
    this.#change(clears ? [address] : [...this.#history, address]);
  }

  switchTab(pagePath: string): void {
    this.#around.markTab(pagePath);
    this.push(pagePath, true);
  }

  /** Going back further than the user came leads home. */
  back(count = 1): void {
    if (count < this.#history.length) this.#change(this.#history.slice(0, -count));
    else this.switchTab(this.#app.home);
  }

  #change(history: string[]): void {
    this.#history = history;
    const address = history.at(-1) ?? '';
    this.#around.onChange(pagePathOf(address), history.length);
    if (this.#app.address) this.#around.show(address);
  }
}
