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

/**
 * Whether keys of an earlier version must be moved: on macOS it opened the page from an unpacked
 * folder.
 */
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

/** The client's page within its folder, whose keys begin with the whole path. */
const CLIENT = /^.*\/dist\/index\.html/;
/** Names the path of the last start. */
const LAST_PATH = 'clientPath';
/** Names the server that the client there was built for. */
const LAST_SERVER = 'clientServer';

/** Where the client lay at its last start. Versions that didn't note it left only their keys. */
function lastPath(area: Storage): string | undefined {
  const noted = area.getItem(LAST_PATH);
  if (noted) return noted;
  const [path, ...others] = new Set(keysOf(area).flatMap((key) => CLIENT.exec(key) ?? []));
  return others.length === 0 ? path : undefined;
}

/** Versions that didn't note it left only the address in use. */
function lastServer(area: Storage, path?: string): string {
  const kept = new StorageWrapper(area);
  const noted = kept.get<string>(LAST_SERVER, true) ?? kept.get<string>(`${path}serverIp`, true);
  return noted ?? settings.server;
}

/** What apps keep for a user lies under names that begin with his id. */
const OF_APPS = /^\d+[-@]/;
/** The storage holds five million characters: the rest stays free for drafts and settings. */
const MOST_CHARACTERS = 4_000_000;

const lengthOf = (area: Storage, keys: string[]): number =>
  keys.reduce((sum, key) => sum + key.length + (area.getItem(key)?.length ?? 0), 0);

/**
 * A client that was put into another folder finds its user's login, settings and drafts there, unless it was built for
 * another server. They are copied, since the one in the old folder may still be in use. What apps have stored comes
 * along while there is room: each folder leaves a copy behind.
 */
function takeAlong(area: Storage): void {
  if (!window.zxBridge || !CLIENT.test(pagePath)) return;
  const last = lastPath(area);
  const isSameServer = lastServer(area, last) === settings.server;
  const keys = keysOf(area);
  try {
    if (last && isSameServer && !keys.some((key) => key.startsWith(pagePath))) {
      const found = keys.filter((key) => key.startsWith(last));
      const hasRoom = lengthOf(area, [...keys, ...found]) < MOST_CHARACTERS;
      for (const key of found) {
        const name = key.slice(last.length);
        if (hasRoom || !OF_APPS.test(name)) {
          area.setItem(pagePath + name, area.getItem(key) ?? NOTHING);
        }
      }
    }
    area.setItem(LAST_PATH, pagePath);
    area.setItem(LAST_SERVER, JSON.stringify(settings.server));
  } catch (error) {
    console.error('Taking the settings along from another folder failed', error);
    const half = keysOf(area).filter((key) => key.startsWith(pagePath) && !keys.includes(key));
    for (const key of half) area.removeItem(key);
  }
}

function createLocal(): LocalStorageWrapper {
  tidy(localStorage);
  takeAlong(localStorage);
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
