import { randomUUID } from 'node:crypto';
import { cp, mkdir, rename, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { dialog } from './dialog';
import { Emitter } from './emitter';
import { browser } from './engine/browser';
import type { Protocol } from './engine/connection';
import { redirects } from './engine/redirects';
import { inTurn } from './in-turn';
import type { Like } from './like';
import { session } from './session';
import { type WebContents, webContents } from './web-contents';

type State = ReturnType<Electron.DownloadItem['getState']>;
type Progress = Protocol.Browser.downloadProgressPayload;

const running = new Map<string, DownloadItem>();

/** A page may save several files at once: the user is asked for one place after the other. */
const askInTurn = inTurn();

/** A file on its way. The browser collects it in a folder of ours; its last place can be settled meanwhile. */
export class DownloadItem extends Emitter implements Like<DownloadItem, Electron.DownloadItem> {
  readonly #guid: string;
  readonly #chain: string[];
  readonly #name: string;
  #path = '';
  #options: Electron.SaveDialogOptions = {};
  #total = 0;
  #received = 0;
  #state: State = 'progressing';
  #isCancelled = false;
  /** Resolves with whether there is a place for the file, once the user has answered. */
  #placed: Promise<boolean> = Promise.resolve(true);

  constructor(event: Protocol.Browser.downloadWillBeginPayload) {
    super();
    this.#guid = event.guid;
    this.#chain = redirects.take(event);
    this.#name = event.suggestedFilename;
  }

  getURL = () => this.#chain.at(-1) ?? '';
  getURLChain = () => [...this.#chain];
  getFilename = () => this.#name;
  getTotalBytes = () => this.#total;
  getReceivedBytes = () => this.#received;
  getState = () => this.#state;
  getSavePath = () => this.#path;

  setSavePath(path: string): void {
    this.#path = path;
  }

  setSaveDialogOptions(options: Electron.SaveDialogOptions): void {
    this.#options = options;
  }

  cancel(): void {
    if (this.#state !== 'progressing') return;
    this.#isCancelled = true;
    this.#finish('cancelled');
    this.#stop();
  }

  /**
   * Asks the user for a place unless the host has named one. Only one question is open for each
   * `beginner`.
   */
  place(beginner: string): void {
    if (!this.#path) this.#placed = askInTurn(beginner, () => this.#askForPlace());
  }

  async follow({ state, receivedBytes, totalBytes }: Progress): Promise<void> {
    if (this.#state !== 'progressing') return;
    this.#received = receivedBytes;
    this.#total = totalBytes;
    if (state === 'inProgress') this.emit('updated', {}, 'progressing');
    if (state === 'canceled') this.#finish('interrupted');
    if (state === 'completed' && (await this.#placed)) await this.#keep();
  }

  async #askForPlace(): Promise<boolean> {
    if (this.#state !== 'progressing') return false;
    const options = { defaultPath: this.#name, ...this.#options };
    // If the page closes, its question closes unanswered, which counts as a cancel.
    const none = { canceled: true, filePath: '' };
    const { canceled, filePath } = await dialog.showSaveDialog(options).catch(() => none);
    if (canceled) this.cancel();
    else this.#path = filePath;
    return !canceled;
  }

  async #keep(): Promise<void> {
    if (this.#isCancelled) return;
    const collected = join(browser.downloadFolder, this.#guid);
    try {
      // The folder may not exist yet.
      await mkdir(dirname(this.#path), { recursive: true });
      await rename(collected, this.#path).catch(() => cp(collected, this.#path));
      this.#finish('completed');
    } catch (error) {
      console.warn(`Could not save ${basename(this.#path)}`, error);
      this.#finish('interrupted');
    }
    await rm(collected, { force: true });
  }

  async #stop(): Promise<void> {
    const browserSession = await browser.start();
    // Fails if the download is complete, which it may be while the user still chooses a place.
    await browserSession.send('Browser.cancelDownload', { guid: this.#guid }).catch(() => {});
    await rm(join(browser.downloadFolder, this.#guid), { force: true });
  }

  #finish(state: 'completed' | 'cancelled' | 'interrupted'): void {
    if (this.#state !== 'progressing') return;
    this.#state = state;
    running.delete(this.#guid);
    this.emit('done', {}, state);
  }
}

/** Reports a download whose address gave nothing, as one that broke off at once. */
export function lostDownload(url: string, page: WebContents): void {
  const suggestedFilename = basename(new URL(url).pathname) || 'download';
  const guid = randomUUID();
  const item = new DownloadItem({ guid, frameId: '', url, suggestedFilename });
  session.defaultSession.begin(item, page);
  item.follow({ guid, totalBytes: 0, receivedBytes: 0, state: 'canceled' });
}

browser.on('download', (event) => {
  const item = new DownloadItem(event);
  running.set(event.guid, item);
  const page = webContents.savingThrough(event.frameId);
  const isStopped = session.defaultSession.begin(item, page);
  if (isStopped) item.cancel();
  // All frames within pages share one queue of questions: some apps make a new frame for each file.
  else item.place(page ? event.frameId : '');
});

browser.on('download-progress', (event) => running.get(event.guid)?.follow(event));
