import { pathToFileURL } from 'node:url';
import { Emitter } from './emitter';
import type { BrowserWindow } from './window';

const all = new Map<number, WebContents>();
let nextId = 1;

/** The page of a window. */
export class WebContents extends Emitter {
  readonly id = nextId++;
  readonly hostWebContents = null;
  readonly window: BrowserWindow;
  #zoom = 1;
  #url = '';
  #isDestroyed = false;

  static getAllWebContents(): WebContents[] {
    return [...all.values()];
  }

  constructor(window: BrowserWindow) {
    super();
    this.window = window;
    all.set(this.id, this);
  }

  async loadURL(url: string): Promise<void> {
    this.#url = url;
  }

  loadFile(path: string, { query, search, hash }: Electron.LoadFileOptions = {}): Promise<void> {
    const url = pathToFileURL(path);
    if (query) url.search = new URLSearchParams(query).toString();
    if (search) url.search = search;
    if (hash) url.hash = hash;
    return this.loadURL(url.href);
  }

  getURL(): string {
    return this.#url;
  }

  getType(): 'window' {
    return 'window';
  }

  getZoomFactor(): number {
    return this.#zoom;
  }

  setZoomFactor(factor: number): void {
    this.#zoom = factor;
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    all.delete(this.id);
    this.emit('destroyed');
  }

  send(_channel: string, ..._values: unknown[]): void {}
  reload(): void {}
  reloadIgnoringCache(): void {}
  toggleDevTools(): void {}
  undo(): void {}
  redo(): void {}
  cut(): void {}
  copy(): void {}
  paste(): void {}
  pasteAndMatchStyle(): void {}
  delete(): void {}
  selectAll(): void {}
}

export const webContents = {
  getAllWebContents: WebContents.getAllWebContents,
  fromId: (id: number): WebContents | undefined => all.get(id),
};
