import settings from '../../../settings.json';

// Preferences of different pages lie in the same storage area, each under its page's path.
const pagePath = globalThis.location?.pathname ?? '';

/** What a value without a JSON form is stored as. */
const NOTHING = 'undefined';

/** The segments under which an application's files lie: unpacked, and in its archive. */
const UNPACKED = '/app/';
const PACKED = '/app.asar/';

const ownKey = (key: string, global: boolean): string => (global ? key : pagePath + key);

export class StorageWrapper {
  readonly #area: Storage;

  constructor(area: Storage) {
    this.#area = area;
  }

  /** The stored value, or null. A text that somebody else wrote and that is no JSON counts as none. */
  get<Value = unknown>(key: string, global = false): Value | null {
    const text = this.#area.getItem(ownKey(key, global));
    if (text === null || text === NOTHING) return null;
    try {
      return JSON.parse(text);
    } catch {
      return null;
    }
  }

  set(key: string, value: unknown, global = false): void {
    try {
      this.#area.setItem(ownKey(key, global), JSON.stringify(value) ?? NOTHING);
    } catch (error) {
      console.error(`Storing "${key}" failed`, error);
    }
  }

  remove(key: string, global = false): void {
    this.#area.removeItem(ownKey(key, global));
  }

  /** Removes this page's keys, or with `all` those of every page. */
  clear(all = false): void {
    if (all) this.#area.clear();
    else for (const key of this.#pageKeys()) this.#area.removeItem(key);
  }

  has(key: string, global = false): boolean {
    return this.#area.getItem(ownKey(key, global)) !== null;
  }

  get longth(): number {
    return this.#pageKeys().length;
  }

  #pageKeys(): string[] {
    return keysOf(this.#area).filter((key) => key.startsWith(pagePath));
  }
}

export class LocalStorageWrapper extends StorageWrapper {
  /** The server that the user chose, else the one that the page came from, else the deployment's. */
  getServerIp(): string {
    const chosen = this.get<string>('serverIp');
    if (chosen) return chosen;
    return location.host ? location.origin : settings.server;
  }
}

function keysOf(area: Storage): string[] {
  return Array.from({ length: area.length }, (_, index) => area.key(index) ?? '');
}

/** Only macOS opened the page from an unpacked folder in earlier versions. */
function mustMove(keys: string[]): boolean {
  const bridge = window.zxBridge;
  return (
    bridge !== undefined &&
    !bridge.isWindows &&
    pagePath.includes(PACKED) &&
    !keys.some((key) => key.includes(PACKED))
  );
}

/** Drops what no start may find, and carries an earlier version's keys over to this page's path. */
function tidy(area: Storage): void {
  const keys = keysOf(area);
  const move = mustMove(keys);
  for (const key of keys) {
    if (key.endsWith('downloadInfo') || key.endsWith('refreshLog')) {
      area.removeItem(key);
      continue;
    }
    const newKey = key.replace(UNPACKED, PACKED);
    if (!move || !newKey.startsWith(pagePath)) continue;
    const value = area.getItem(key) ?? NOTHING;
    area.removeItem(key);
    area.setItem(newKey, value);
  }
}

function createLocal(): LocalStorageWrapper {
  tidy(localStorage);
  return new LocalStorageWrapper(localStorage);
}

declare global {
  var _zxlocalStorage: LocalStorageWrapper | undefined;
  var _zxSessionStorage: StorageWrapper | undefined;
}

// One of each for the page, whichever module comes first.
globalThis._zxlocalStorage ??= createLocal();
globalThis._zxSessionStorage ??= new StorageWrapper(sessionStorage);

export const local: LocalStorageWrapper = globalThis._zxlocalStorage;
export const session: StorageWrapper = globalThis._zxSessionStorage;

export default { local, session };
