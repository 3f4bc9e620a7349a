import { readFileSync, renameSync, rmSync, unlinkSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { app } from 'electron';
import type { DownloadRecord } from '../../channel';
import { makePrivateFolder } from '../util/private-folder';
import { fields, text } from '../util/read';

export type DownloadRecords = Record<string, DownloadRecord>;

/** Changes to the download records come in bursts; the disk sees one write per quiet spell. */
const QUIET_MS = 300;

/** The host's settings on disk: each key is a JSON file that holds one whole value. */
export class LocalSetting {
  /** Beside what the pages keep: a client that was given a folder of its own has its own settings, too. */
  readonly #folder = join(app.getPath('userData'), 'Local Setting');
  readonly #downloadPaths = new Map<string, string>();
  #snipHideWin?: boolean;
  #downInfos?: DownloadRecords;
  #downInfoTimerId?: NodeJS.Timeout;

  constructor() {
    this.mkdirSettingPath();
    app.on('quit', () => this.#flushDownloadInfos());
  }

  mkdirSettingPath(): void {
    try {
      makePrivateFolder(this.#folder);
    } catch {
      // Without the folder, all settings read as absent, and `set` answers false.
    }
  }

  /** Written beside and renamed, so that a crash leaves the old value or the new one. */
  set(key: string, data: unknown): boolean {
    const path = this.#path(key);
    const json = JSON.stringify(data, null, 2);
    if (!path || json === undefined) return false;
    this.mkdirSettingPath();
    const draft = `${path}.${process.pid}.tmp`;
    try {
      writeFileSync(draft, json, { mode: 0o600 });
      renameSync(draft, path);
      return true;
    } catch {
      rmSync(draft, { force: true });
      return false;
    }
  }

  get(key: string): unknown {
    const path = this.#path(key);
    if (!path) return undefined;
    try {
      return JSON.parse(readFileSync(path, 'utf8'));
    } catch {
      return undefined;
    }
  }

  del(key: string): boolean {
    const path = this.#path(key);
    if (!path) return false;
    try {
      unlinkSync(path);
      return true;
    } catch {
      return false;
    }
  }

  setSnipHideWin(val: boolean): boolean {
    const stored = this.set('snipHideWin', val);
    if (stored) this.#snipHideWin = val;
    return stored;
  }

  getSnipHideWin(): boolean {
    this.#snipHideWin ??= this.get('snipHideWin') === true;
    return this.#snipHideWin;
  }

  getDownloadPath(uid = ''): string {
    const key = downloadPathKey(uid);
    const known = this.#downloadPaths.get(key);
    if (known) return known;
    const path = text(this.get(key)) || app.getPath('downloads');
    this.#downloadPaths.set(key, path);
    return path;
  }

  setDownloadPath(path: string, uid = ''): boolean {
    const key = downloadPathKey(uid);
    const stored = this.set(key, path);
    if (stored) this.#downloadPaths.set(key, path);
    return stored;
  }

  getDownloadInfos(): DownloadRecords {
    this.#downInfos ??= fields(this.get('DownloadInfos')) as DownloadRecords;
    return this.#downInfos;
  }

  setDownloadInfos(data: DownloadRecords): void {
    this.#downInfos = data;
    clearTimeout(this.#downInfoTimerId);
    this.#downInfoTimerId = setTimeout(() => this.#flushDownloadInfos(), QUIET_MS);
  }

  addDownloadInfo(fid: string, info: DownloadRecord): void {
    this.setDownloadInfos(Object.assign(this.getDownloadInfos(), { [fid]: info }));
  }

  deleteDownloadInfo(fids: string | string[]): void {
    const infos = this.getDownloadInfos();
    for (const fid of [fids].flat()) delete infos[fid];
    this.setDownloadInfos(infos);
  }

  #flushDownloadInfos(): void {
    if (!this.#downInfoTimerId) return;
    clearTimeout(this.#downInfoTimerId);
    this.#downInfoTimerId = undefined;
    this.set('DownloadInfos', this.#downInfos);
  }

  /** Some keys hold a user id that a page gave; none may lead out of the folder. */
  #path(key: string): string | undefined {
    const file = `${key}.json`;
    const isPlain = basename(file) === file && !/[\\/:\0]/.test(file);
    return isPlain ? join(this.#folder, file) : undefined;
  }
}

function downloadPathKey(uid: string): string {
  return uid ? `DownloadsPath_${uid}` : 'DownloadsPath';
}
