import { throttle } from 'lodash-es';
import { computed, makeObservable, observable, observableRef, runInAction } from 'mobx';
import { isResSuccess } from '../../../shared/answers/answer';
import { choosePlace } from '../../../shared/answers/here';
import { CONSTANTS } from '../../../shared/app-config';
import { getZipFile } from '../../../shared/host/named-files';
import { companyConfig } from '../../../shared/page';
import { isImgFile } from '../../../shared/shared-utils';
import { type FileRequest, sendFileMessages, showNewest, sizeOf } from '../../send';
import { forgetFiles } from './host-paths';
import { type FolderItem, type IntakeItem, isEntry, isFile, isFolder } from './items';
import { isSizeErr } from './limits';
import { getImgDataList, insertPictures } from './pictures';
import { readItem } from './reading';
import { type ScratchFile, scratchFile } from './scratch-file';
import { packFolder } from './zip';

declare global {
  interface Window {
    /** Tells in the console how folders are packed. */
    _wvq_zip_log?: unknown;
  }
}

window._wvq_zip_log ??= false;

function log(...words: unknown[]): void {
  if (window._wvq_zip_log) console.log('zip:', ...words);
}

/** What the user waits for. */
type Work = 'reading' | 'packing' | 'checking';

const PERCENT_MS = 100;

/** Packed folders, with the place that each lies in until it was sent. */
const packed = new WeakMap<IntakeItem, ScratchFile>();
export const isPacked = (item: IntakeItem): boolean => packed.has(item);

/** Whether an item that was read can never be sent: the user can only remove it. */
const isHopeless = (item: IntakeItem): boolean => {
  if (isEntry(item) || isFile(item)) return !canBeSent(item);
  return (
    !item.size || Boolean(('sizeErr' in item && item.sizeErr) || ('zipErr' in item && item.zipErr))
  );
};

const canBeSent = (item: IntakeItem): item is File =>
  isFile(item) && item.size > 0 && !isSizeErr(item.size, false);

/**
 * Removes a packed folder's file only after it has arrived, since the message may have to be sent
 * again.
 */
async function sendOne(file: File, options: FileRequest): Promise<void> {
  const place = packed.get(file);
  packed.delete(file);
  const answer = await sendFileMessages(file, options);
  if (isResSuccess(answer)) await place?.remove();
}

/**
 * Files that wait for the user's word. Meanwhile each is made ready: what was dropped is read, and
 * folders are packed. All go to the conversation that they were offered in.
 */
export class FilesToSend {
  items: readonly IntakeItem[] = [];
  work?: Work;
  readonly #sessionId: string;
  readonly #read = new WeakSet<IntakeItem>();
  /** Pixels of the pictures. */
  readonly #sizes = new WeakMap<File, { width: number; height: number }>();
  #preparation?: Promise<boolean>;
  /** The items that were checked and can't go into the editor. */
  #checked?: readonly IntakeItem[];

  constructor(sessionId: string) {
    this.#sessionId = sessionId;
    makeObservable(this, {
      items: observableRef,
      work: observable,
      sendable: computed,
      isReady: computed,
    });
  }

  get sendable(): readonly File[] {
    return this.items.filter(canBeSent);
  }

  get isReady(): boolean {
    return !this.work && this.items.length > 0 && this.sendable.length === this.items.length;
  }

  put(items: readonly IntakeItem[]): void {
    this.#set(items);
    void this.prepare();
  }

  add(items: readonly IntakeItem[]): void {
    this.put([...this.items, ...items]);
  }

  remove(item: IntakeItem): void {
    this.put(this.items.filter((other) => other !== item));
  }

  /** Whatever is still being read or packed ends by itself, since nobody has its item any more. */
  close(): void {
    this.#set([]);
  }

  /** Whether everything can be sent. Whoever asks meanwhile waits for the same answer. */
  prepare(): Promise<boolean> {
    this.#preparation ??= this.#prepare();
    return this.#preparation;
  }

  async send(): Promise<void> {
    choosePlace();
    showNewest(this.#sessionId);
    if (!(await this.prepare())) return;
    const { data_no_landing } = companyConfig().corp_conf ?? {};
    const options = {
      sessionId: this.#sessionId,
      isLate: true,
      data_no_landing: String(data_no_landing) === CONSTANTS.DATA_NO_LANDING_TRUE,
    };
    for (const file of this.sendable) {
      void sendOne(file, { ...options, ...this.#sizes.get(file) });
    }
    this.close();
  }

  async #prepare(): Promise<boolean> {
    await Promise.resolve(); // `#preparation` must be set before this run can end
    try {
      // Others may have joined since the first were ready.
      while (await this.#makeFiles()) {
        if (this.items === this.#checked) return true;
        await this.#moveToEditor();
      }
      return false;
    } finally {
      this.#preparation = undefined;
      this.#work();
    }
  }

  async #makeFiles(): Promise<boolean> {
    // Others may join while the first are made ready.
    for (;;) {
      const unread = this.items.filter((item) => !this.#read.has(item));
      const folders = this.items.filter(isFolder);
      if (unread.length > 0) {
        this.#work('reading');
        await Promise.all(unread.map((item) => this.#readItem(item)));
      } else if (this.items.some(isHopeless)) return false;
      else if (folders.length === 0) return this.items.length > 0;
      else {
        this.#work('packing');
        await Promise.all(folders.map((folder) => this.#pack(folder)));
      }
    }
  }

  /** Pictures alone are part of a message, as far as it has room for them. */
  async #moveToEditor(): Promise<void> {
    this.#work('checking');
    const { items } = this;
    const pictures = await getImgDataList(items);
    if (items !== this.items) return;
    if (pictures && (await insertPictures(pictures, this.#sessionId))) {
      this.#set(this.items.filter((item) => !items.includes(item)));
    } else this.#checked = items;
  }

  #work(work?: Work): void {
    runInAction(() => (this.work = work));
  }

  async #readItem(item: IntakeItem): Promise<void> {
    const result = await readItem(item, () => !this.items.includes(item));
    // Measured now, so that sending needn't wait, and the messages appear in the order of their
    // files.
    if (isFile(result) && isImgFile(result.name)) this.#sizes.set(result, await sizeOf(result));
    this.#read.add(result);
    this.#replace(item, result);
  }

  async #pack(folder: FolderItem): Promise<void> {
    let shown = folder;
    const show = (change: Partial<FolderItem>) => {
      const next = { ...shown, ...change };
      this.#read.add(next);
      if (this.#replace(shown, next)) shown = next;
    };
    const onPercent = throttle((zipPercent: number) => show({ zipPercent }), PERCENT_MS);
    show({ zipIng: true, zipErr: null, zipPercent: 0 });
    const place = await scratchFile();
    const startedAt = performance.now();
    log(folder.name, 'holds', folder.files.length);
    try {
      const isCancelled = () => !this.items.includes(shown);
      const data = await packFolder(folder, place, { isCancelled, onPercent });
      onPercent.cancel();
      const file = data && getZipFile(data, folder.name);
      log(folder.name, 'ends with', file?.size, 'after', performance.now() - startedAt, 'ms');
      if (file) this.#read.add(file);
      if (file && this.#replace(shown, file)) packed.set(file, place);
      else await place.remove();
    } catch (error) {
      onPercent.cancel();
      log(folder.name, 'fails', error);
      await place.remove();
      show({ zipIng: false, zipErr: String(error) });
    }
    forgetFiles(folder);
  }

  #set(items: readonly IntakeItem[]): void {
    for (const item of this.items) {
      if (!items.includes(item)) void packed.get(item)?.remove();
    }
    runInAction(() => (this.items = items));
  }

  /** False when the old one was taken out meanwhile. */
  #replace(old: IntakeItem, item: IntakeItem): boolean {
    if (!this.items.includes(old)) return false;
    this.#set(this.items.map((other) => (other === old ? item : other)));
    return true;
  }
}
