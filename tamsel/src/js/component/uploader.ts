import { isRecord } from 'relvo/is-record';
import { type Deferred, promiseClass } from 'relvo/promise-class';
import type { Fields } from '../api/endpoints';
import { call } from '../util/call';
import { err } from '../util/fetch/errors';
import { page } from '../util/page';
import { type Description, describe, type Part, partOf } from './parts';

const PART_SIZE = 1_000_000;

interface Task {
  file: File;
  /** Hears the share that is sent, from 0 to 1. */
  onProgress: (share: number) => void;
  onResult: (answer: Fields) => void;
  partSize: number;
  /** Has the server drop the parts that it holds of the file. */
  isReset: boolean;
  extra: Fields;
}

const isDone = ({ err_code }: Fields): boolean => err_code === '0';
const isWhole = (answer: Fields): boolean => isDone(answer) && answer.status === '1';

/** One try to send a file. */
class Run {
  readonly #task: Task;
  /** Shared by all tries to send the file: only the latest one reports. */
  readonly #upload: { latest?: Run };
  #gate: Deferred<void> | undefined;
  #isCancelled = false;
  #fid: unknown = '';
  /** How many bytes the server holds. */
  #held = 0;

  constructor(task: Task, upload: { latest?: Run } = {}) {
    this.#task = task;
    this.#upload = upload;
    upload.latest = this;
    void this.#run();
  }

  get #isReplaced(): boolean {
    return this.#upload.latest !== this;
  }

  stop(): void {
    this.#gate ??= promiseClass();
  }

  goOn(): void {
    this.#gate?.resolve();
    this.#gate = undefined;
  }

  reset(): void {
    this.#isCancelled = true;
    this.goOn();
  }

  reLoad(isReset = false): Run {
    this.goOn();
    return new Run({ ...this.#task, isReset }, this.#upload);
  }

  /** Ends with exactly one answer, unless the run was cancelled or replaced. */
  async #run(): Promise<void> {
    const { file, partSize, onProgress, onResult } = this.#task;
    let answer: Fields | undefined;
    try {
      answer = await this.#send(await describe(file, partSize));
    } catch (error) {
      console.error(error);
      answer = err(-1);
    }
    if (!answer || this.#isReplaced) return;
    if (isWhole(answer)) call(onProgress, 1);
    call(onResult, answer);
  }

  /** The answer that decided, or the last one; nothing when the run was cancelled. */
  async #send(file: Description): Promise<Fields | undefined> {
    const { onProgress, isReset } = this.#task;
    let answer: Fields = err(-1);
    for (const [index, part] of file.bytesList.entries()) {
      if (this.#isReplaced) return undefined;
      call(onProgress, index / file.bytesList.length);
      const held = isReset ? 0 : this.#held;
      if (held > part.pos) {
        if (held >= part.end) continue;
        answer = await this.#post(file, partOf(this.#task.file, held, part.end));
      } else {
        await this.#gate?.promise;
        if (this.#isReplaced) return undefined;
        if (this.#isCancelled) {
          this.#isCancelled = false;
          call(onProgress, 0);
          return undefined;
        }
        answer = await this.#sendNormal(file, part);
      }
      if (!isDone(answer) || isWhole(answer)) return answer;
    }
    return answer;
  }

  async #sendNormal(file: Description, part: Part): Promise<Fields> {
    const answer = await this.#post(file, part);
    this.#fid = answer.fid;
    this.#held = Number(answer.size) || 0;
    const { isReset, partSize } = this.#task;
    if (!isReset || part.pos > 0 || !isDone(answer) || this.#isReplaced) return answer;
    const again = await this.#post(file, { ...part, bytes: `bytes=0-${partSize}` }, { reset: '1' });
    this.#fid = again.fid;
    return again;
  }

  async #post(file: Description, { data, bytes }: Part, more?: Fields): Promise<Fields> {
    const { size, md5, ext, type } = file;
    const known = this.#fid ? { fid: this.#fid } : {};
    const fields = { file: data, size, md5, ext, type, partition: bytes };
    const sent = { ...fields, ...this.#task.extra, ...known, ...more };
    if (!page.Tamsel) throw new Error('The main bundle of the library has to be loaded first');
    const answer = await page.Tamsel.ajax('fileServer.file.upload', sent);
    return isRecord(answer) ? answer : err(-1);
  }
}

const nothing = () => {};

/** Sends a file in parts. What the server holds from an earlier try isn't sent again. */
export function uploader(
  file: File,
  onProgress: Task['onProgress'] = nothing,
  onResult: Task['onResult'] = nothing,
  partSize = PART_SIZE,
  isReset = false,
  extra: Fields = {},
): Run {
  return new Run({ file, onProgress, onResult, partSize: partSize || PART_SIZE, isReset, extra });
}
