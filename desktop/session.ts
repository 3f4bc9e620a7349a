import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { DownloadItem } from './download';
import { Emitter } from './emitter';
import { browser } from './engine/browser';
import { unlessGone } from './engine/connection';
import { profileFolder } from './engine/profile';
import type { WebContents } from './web-contents';
import { WebRequest } from './web-request';

const CACHE_FOLDERS = ['Default/Cache', 'Default/Code Cache'];

async function sizeOf(folder: string): Promise<number> {
  const entries = await readdir(folder, { withFileTypes: true, recursive: true }).catch(() => []);
  const sizes = entries
    .filter((entry) => entry.isFile())
    .map((entry) =>
      stat(join(entry.parentPath, entry.name)).then(
        ({ size }) => size,
        () => 0,
      ),
    );
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
}

type PermissionCheck = Parameters<Electron.Session['setPermissionCheckHandler']>[0];

/** The web profile that all windows share. */
class Session extends Emitter {
  #mayUse: PermissionCheck = null;
  readonly webRequest = new WebRequest(
    () => this.emit('hooks-changed'),
    (url) => this.#trusts(url),
  );

  constructor() {
    super();
    browser.on('worker', (worker, url) => this.webRequest.serve(worker, url));
  }

  /** Tells the listeners of a download before anything is written; true when they call it off. */
  begin(item: DownloadItem, page: WebContents | undefined): boolean {
    return this.ask('will-download', item, page);
  }

  setPermissionCheckHandler(handler: PermissionCheck): void {
    this.#mayUse = handler;
  }

  /**
   * The handler is never called: if a permission isn't granted beforehand, the engine asks the user
   * itself.
   */
  setPermissionRequestHandler(
    _handler: Parameters<Electron.Session['setPermissionRequestHandler']>[0],
  ): void {}

  /**
   * Sets what an origin may use before a window loads it: what the handler allows, or everything if
   * there is none.
   */
  async admit(url: string): Promise<void> {
    const { protocol, origin } = new URL(url);
    if (/^https?:$/.test(protocol)) await browser.grant(origin, this.#trusts(url));
  }

  #trusts(url: string): boolean {
    const details = { isMainFrame: true, requestingUrl: url };
    return this.#mayUse?.(null, 'media', new URL(url).origin, details) ?? true;
  }

  async getCacheSize(): Promise<number> {
    const sizes = CACHE_FOLDERS.map((folder) => sizeOf(join(profileFolder(), folder)));
    return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
  }

  /** All that pages of an origin have stored, or their databases alone; or the cookies of all. */
  async clearStorageData(
    what: { origin: string; storages?: ['indexdb'] } | { storages: ['cookies'] },
  ): Promise<void> {
    const cleared =
      'origin' in what
        ? browser.clearOrigin(what.origin, what.storages ? 'indexeddb' : 'all')
        : browser.clearCookies();
    await cleared.catch(unlessGone);
  }

  async clearCache(): Promise<void> {
    await browser.clearCache();
  }
}

export const session = { defaultSession: new Session() };
