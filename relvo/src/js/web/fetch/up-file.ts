import { createMD5 } from 'hash-wasm';
import { isSuccess } from '../../helpers/is-success';
import type { CallHandle, Rec } from '../../types';
import { getErr } from '../../util/fetch';
import { getDate } from '../../util/get-date';
import { guid } from '../../util/guid';
import { type Deferred, promiseClass } from '../../util/promise-class';
import { changing } from './config';
import { onceChunkSize, type Turn, uploadTurns } from './upload-turns';

// A part that takes longer than this is not going to arrive, nor is an upload paused for good. The wait for
// other uploads doesn't count.
const STALL_MS = 30_000;

/** A file as the page has it, with what its owner noted on it. */
export interface UploadFile extends File {
  /** Sends the file in one piece. */
  slice_forbid?: boolean;
  /** It comes from the clipboard, where every screenshot has the same name. */
  _byClipItem?: boolean;
}

export type UploadData = { file: UploadFile; [field: string]: unknown };

/** Shares from 0 to 1 and, once a part is stored, the answer to it. */
export type Progress = Rec & { progress: number; readProgress: number };

type Upload = CallHandle & { stop(): void; start(): void };

interface Part {
  pos: number;
  /** Just past the last byte. */
  end: number;
  data: Blob;
}

function cut(file: UploadFile): Part[] {
  const { size } = file;
  if (file.slice_forbid) return [{ pos: 0, end: size, data: file }];
  return Array.from({ length: Math.ceil(size / onceChunkSize) || 1 }, (_, index) => {
    const pos = index * onceChunkSize;
    const end = Math.min(pos + onceChunkSize, size);
    return { pos, end, data: file.slice(pos, end, file.type) };
  });
}

const uploadType = (mime: string) => /^(image|audio)(?=\/|$)/.exec(mime)?.[0] ?? 'file';

const uploadName = ({ name, _byClipItem }: UploadFile) =>
  _byClipItem && name === 'image.png'
    ? `截图${getDate(new Date(), '_yyyyMMdd_hhmmss_SSS')?.fmt}.png`
    : name;

const sendPart = changing<string>({ path: 'file/upload' });

class Transfer {
  readonly #result = promiseClass<Rec>();
  readonly #data: UploadData;
  readonly #listener: (progress: Progress) => void;
  #isAborted = false;
  #pause: Deferred<void> | undefined;
  #sending: CallHandle | undefined;
  /** What it waits for. */
  #turn: Turn | undefined;
  #watchdog: ReturnType<typeof setTimeout> | undefined;

  constructor(data: UploadData, listener: (progress: Progress) => void) {
    this.#data = data;
    this.#listener = listener;
  }

  start(): Upload {
    this.#watch();
    this.#result.promise.then(() => clearTimeout(this.#watchdog));
    // After an error in `#run`, nothing is sent any more, and the watchdog ends the upload.
    this.#run().catch(console.error);
    return Object.assign(this.#result.promise, {
      stop: () => {
        this.#pause ??= promiseClass();
        this.#turn?.end();
      },
      start: () => this.#resume(),
      abort: () => this.#abort(),
    });
  }

  #watch(): void {
    clearTimeout(this.#watchdog);
    this.#watchdog = setTimeout(() => this.#abort(), STALL_MS);
  }

  #report(progress: Progress): void {
    this.#watch();
    this.#listener(progress);
  }

  #resume(): void {
    this.#pause?.resolve();
    this.#pause = undefined;
  }

  #abort(): void {
    this.#isAborted = true;
    this.#sending?.abort();
    this.#turn?.end();
    this.#result.resolve(getErr('-9'));
  }

  async #run(): Promise<void> {
    const parts = cut(this.#data.file);
    const md5 = await this.#digest(parts);
    if (md5 !== undefined) await this.#send(parts, md5);
  }

  /** Reads the whole file as a stream: piece by piece, it would take twice as long. */
  async #digest(parts: readonly Part[]): Promise<string | undefined> {
    const { file } = this.#data;
    const digest = await createMD5();
    const reader = file.stream().getReader();
    let read = 0;
    for (const { pos, end } of parts) {
      this.#report({ progress: 0, readProgress: file.size && pos / file.size });
      while (read < end) {
        const { value } = await reader.read();
        if (this.#isAborted || !value) return void reader.cancel();
        digest.update(value);
        read += value.length;
      }
    }
    return digest.digest();
  }

  /** Sends a part when it is its turn. Undefined if the upload is aborted before. */
  async #sendInTurn(part: { file: Blob }): Promise<Rec | undefined> {
    const turn = await this.#nextTurn(part.file.size);
    if (!turn) return undefined;
    let isStored = false;
    try {
      this.#sending = sendPart(part);
      const answer = await this.#sending;
      isStored = isSuccess(answer);
      return answer;
    } finally {
      turn.end(isStored);
    }
  }

  /**
   * Waits for the next turn. A paused upload gives up its turn, and waits for another one
   * afterwards.
   */
  async #nextTurn(size: number): Promise<Turn | undefined> {
    for (;;) {
      await this.#pause?.promise;
      if (this.#isAborted) return undefined;
      const turn = uploadTurns.take(size);
      this.#turn = turn;
      clearTimeout(this.#watchdog);
      const hasCome = await turn.come;
      this.#turn = undefined;
      if (this.#isAborted) turn.end();
      else this.#watch();
      if (hasCome && !this.#isAborted) return turn;
    }
  }

  async #send(parts: Part[], md5: string): Promise<void> {
    const { file, ...fields } = this.#data;
    const { name, size } = file;
    const type = uploadType(file.type);
    const ext = name.split('.').at(-1);
    const summary = { md5, size, filename: uploadName(file), ext, type };
    const trans_id = guid();
    let fid: unknown = '';
    let held = 0;

    for (const [index, { pos, end, data }] of parts.entries()) {
      // The server holds this part from an earlier try. If it holds only some of it, the whole part
      // is sent again.
      if (held > pos && held >= end) continue;

      const partition = `bytes=${pos}-${end}`;
      const part = { trans_id, ...fields, ...summary, partition, fid, file: data };
      const answer = await this.#sendInTurn(part);
      if (this.#isAborted || !answer) return;
      if (!isSuccess(answer)) return this.#result.resolve(answer);

      fid = answer.fid ?? '';
      const stored = { ...answer, md5, type };
      if (answer.status === '1') {
        this.#report({ progress: 1, readProgress: 1, ...stored });
        return this.#result.resolve(stored);
      }
      if (answer.status !== '2') continue;
      held = Number(answer.size);
      this.#report({ progress: (index + 1) / parts.length, readProgress: 1, ...stored });
    }
  }
}

/**
 * Sends a file in parts, after a first reading for its digest: the server knows the file by that and
 * keeps the parts, so that a second call sends only what is missing. Never rejects.
 */
export const upFile = (data: UploadData, processFn: (progress: Progress) => void = () => {}) =>
  new Transfer(data, processFn).start();
