import { existsSync, mkdirSync, realpathSync, renameSync, rmSync } from 'node:fs';
import { readdir, rm } from 'node:fs/promises';
import { join, resolve, sep } from 'node:path';
import { makePrivateFolder } from '../util/private-folder';
import type { MiniAppStartParams } from './running';
import { makeTxid } from './txid';

/** A folder gets this prefix while its files are being deleted. */
const OLD = 'old-';
/** Deletion waits this long: an app that is just starting needs the disk itself. */
const UNTIL_DELETED_MS = 5000;

/**
 * Whether a name from outside can name a folder or a file and nothing else. Some systems drop dots and
 * blanks at the end, and so may make ".." of it.
 */
export const isPlainName = (name: string): boolean => /^[^\\/:\0]*[^\\/:\0. ]$/.test(name);

/** Whether a path leads to something in the folder; the folder itself isn't. */
export const isInside = (folder: string, path: string): boolean =>
  resolve(path).startsWith(resolve(folder) + sep);

/** Deletes the folders with the prefix `OLD`, including those left by an earlier run. */
async function deleteOld(root: string): Promise<void> {
  const names = await readdir(root).catch(() => []);
  const old = names.filter((name) => name.startsWith(OLD));
  // Files that are still in use are deleted the next time.
  await Promise.allSettled(old.map((name) => rm(join(root, name), { recursive: true })));
}

/** Where a mini-app keeps what. Each folder is made when a path in it is asked for. */
export class Folders {
  /** What all mini-apps of this machine share. */
  readonly global_cache_dir: string;
  readonly #params: MiniAppStartParams;
  readonly #onFailure: () => void;

  /** `onFailure` is called if a folder can't be made. Whatever needs the folder then fails, too. */
  constructor(params: MiniAppStartParams, onFailure: () => void) {
    this.global_cache_dir = join(params.cachePath, 'miniapp');
    this.#params = params;
    this.#onFailure = onFailure;
  }

  /** The unpacked pages, for all users of the app; ends with a separator. */
  get html_dir(): string {
    const { app_id, version_type } = this.#params;
    return this.#folder('html', app_id, version_type, 'app') + sep;
  }

  /** The app's own folder of this user. */
  get app_cache_dir(): string {
    return this.#folder(...this.#ownNames);
  }

  getStorageDir(): string {
    return this.#folder(...this.#ownNames, 'storage');
  }

  getLogPath(): string {
    return join(this.#folder('log'), `${this.#params.app_id}.log`);
  }

  getZipPath(fid: string): string {
    return join(this.#folder('pkg'), `${fid}.zip`);
  }

  getTempFilePath(name: string): string {
    return join(this.#folder(...this.#ownNames, 'temp'), name);
  }

  /**
   * Deletes a folder of mini-apps with all it holds; false for anything else, wherever links lead. It is
   * gone at once; its files are deleted later, since they may take a while.
   */
  remove(path: string): boolean {
    if (!existsSync(path)) return true;
    const root = realpathSync(this.global_cache_dir);
    const real = realpathSync(path);
    if (!isInside(root, real)) return false;
    try {
      renameSync(real, join(root, OLD + makeTxid()));
    } catch {
      // Windows moves no folder while one of its files is open.
      rmSync(real, { recursive: true, force: true });
    }
    setTimeout(() => void deleteOld(root), UNTIL_DELETED_MS).unref();
    return true;
  }

  empty(path: string): void {
    if (!this.remove(path)) throw new Error(`This folder isn't ours: ${path}`);
    mkdirSync(path, { recursive: true });
  }

  get #ownNames(): [string, string, string] {
    return ['user', this.#params.uid, this.#params.app_id];
  }

  #folder(...names: string[]): string {
    const path = join(this.global_cache_dir, ...names);
    try {
      makePrivateFolder(path);
    } catch {
      this.#onFailure();
    }
    return path;
  }
}
