import {
  accessSync,
  constants,
  existsSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';

/** The limit for one app and user: the user's messages need room on the disk, too. */
const MOST_BYTES = 100 * 1024 * 1024;
const MOST_KEYS = 10_000;

/** What a mini-app keeps between its runs: one file for each key, with the text as it is. */
export class Storage {
  readonly #folder: () => string;
  /** By file name, read when the app first stores something. */
  #sizes?: Map<string, number>;
  #used = 0;

  constructor(folder: () => string) {
    this.#folder = folder;
  }

  getStorageFilePath(key: string): string {
    return join(this.#folder(), nameOf(key));
  }

  get(key: string): string | undefined {
    const path = this.getStorageFilePath(key);
    return existsSync(path) ? readFileSync(path, 'utf8') : undefined;
  }

  set(key: string, text: string): true {
    const path = this.getStorageFilePath(key);
    const size = Buffer.byteLength(text);
    this.#sizes ??= this.#readSizes();
    const known = this.#sizes.get(nameOf(key));
    const growth = size - (known ?? 0);
    const isFull = growth > 0 && this.#used + growth > MOST_BYTES;
    if (isFull || (known === undefined && this.#sizes.size >= MOST_KEYS)) {
      throw new Error('storage full');
    }
    writeFileSync(path, text);
    this.#note(nameOf(key), size);
    return true;
  }

  remove(key: string): true {
    const path = this.getStorageFilePath(key);
    if (!existsSync(path)) return true;
    accessSync(path, constants.W_OK);
    rmSync(path);
    this.#note(nameOf(key));
    return true;
  }

  #note(name: string, size?: number): void {
    this.#used += (size ?? 0) - (this.#sizes?.get(name) ?? 0);
    if (size === undefined) this.#sizes?.delete(name);
    else this.#sizes?.set(name, size);
  }

  #readSizes(): Map<string, number> {
    const folder = this.#folder();
    const sizes = new Map(
      readdirSync(folder).map((name) => [name, statSync(join(folder, name)).size]),
    );
    this.#used = [...sizes.values()].reduce((sum, size) => sum + size, 0);
    return sizes;
  }
}

function nameOf(key: string): string {
  if (!key) throw new Error('bad params');
  return key.replace(/[\\/?*:<>"|]/g, '_');
}
