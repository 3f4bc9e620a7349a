import { type DebouncedFunc, debounce } from 'lodash-es';
import { wait } from '../answers/wait';
import { loginText, mainState } from '../page';
import { freeze } from '../state/freeze';
import { pageDatabase } from '.';

declare global {
  interface Window {
    /** Shows on the console how long snapshots took. */
    _wvq_idx_db_ts_log?: unknown;
  }
}

/**
 * Keeps a store of the logged-in user in the page database: in pieces, of which those that changed
 * are written while the page is idle and nobody types. A store uses it so:
 *
 *     const snapshot = new Snapshot<Window>({
 *       prefix: 'message_data_', delay: pageDatabase().msgStoreSetDelay, ...
 *     });
 *     snapshot.restart();               // after the store was emptied, as in `init`
 *     await snapshot.ready();           // before anything that the stored data would change
 *     await snapshot.readyOf(name);     // the same for one piece, which waits for no other
 *     snapshot.changed(conversation);   // after each change: the name of the piece
 *     await snapshot.writeNow(name);    // for what must not be lost: true once it is on the disk
 *     await snapshot.remove();          // all pieces of this user; `delAnyStore` does it from outside
 *
 * A piece should hold at most some hundred records. `recordSnapshot` keeps a large map of small ones,
 * and sees by itself what changes in it.
 * What has to be kept although the user wants no offline data (a message that was just written)
 * needs a snapshot of its own, with `always`.
 */
export interface SnapshotParts<Piece> {
  /** Stands before the user's id in the keys. */
  prefix: string;
  /** Milliseconds from the last change to the write. */
  delay: number;
  /** Kept and read whatever the preference for offline data says. */
  always?: boolean;
  /** What the store holds under this name, as plain data. Without any, the piece is deleted. */
  pieceOf(name: string): Piece | undefined;
  /** Makes sure of what lay on the disk. What it doesn't answer, or throws on, is left out. */
  read(data: unknown, name: string): Piece | undefined;
  /** Puts what lay on the disk into the store: each piece once after each `restart`. */
  restore(pieces: Map<string, Piece>): void;
  /** The pieces of the one value that earlier versions kept for a user. */
  split?(former: unknown): Record<string, unknown>;
  /** What the console calls the durations of preparing and of the whole write. */
  labels?: [preparing: string, writing: string];
}

interface Reading {
  /** Whose data the store holds. */
  uid: string;
  done: Promise<void>;
  /** The one value that earlier versions kept, if there is one. */
  former: Promise<unknown>;
  /** Pieces that somebody wanted before all were read: the store has them, and may have changed them since. */
  first: Set<string>;
  isOver: boolean;
}

const SLICE_MS = 4;
/** A page that is never idle writes at least one piece this often. */
const LONGEST_WAIT_MS = 2000;
const TYPING_MS = 1000;
const LONGEST_DELAYS = 4;

/** Resolves with the milliseconds that may be used. */
async function idleMoment(): Promise<number> {
  if (!window.requestIdleCallback) {
    await wait();
    return SLICE_MS;
  }
  const idle = await new Promise<IdleDeadline>((resolve) => {
    window.requestIdleCallback(resolve, { timeout: LONGEST_WAIT_MS });
  });
  return Math.min(idle.timeRemaining(), SLICE_MS);
}

async function quietMoment(): Promise<number> {
  for (;;) {
    const time = await idleMoment();
    if (!window._msgInputCom?.inputting) return time;
    await wait(TYPING_MS);
  }
}

/** Catches a piece's failure, so that the other pieces still work. */
function attempt<Value>(run: () => Value): Value | undefined {
  try {
    return run();
  } catch (error) {
    console.error('A piece of the page database failed', error);
    return undefined;
  }
}

export class Snapshot<Piece> {
  readonly #parts: SnapshotParts<Piece>;
  readonly #writeLater: DebouncedFunc<() => void>;
  /** Names of pieces whose newest content isn't on the disk. */
  readonly #changed = new Set<string>();
  /** Names of pieces that are on the disk. */
  readonly #stored = new Set<string>();
  #reading: Reading | undefined;
  /** The write that runs. A newer one takes over what is left. */
  #writing: object | undefined;
  #hasFormerValue = false;
  #preparingMs = 0;

  constructor(parts: SnapshotParts<Piece>) {
    this.#parts = parts;
    // Even if something changes all the time, the pieces are written after `maxWait`.
    const maxWait = LONGEST_DELAYS * parts.delay;
    this.#writeLater = debounce(() => void this.#writeChanged(), parts.delay, { maxWait });
    pageDatabase().onDelete((key) => {
      if (this.#reading && key === this.#key(this.#reading)) this.#forgetStored();
    });
  }

  /** The store is empty, perhaps for another user: reads what the one of now has on the disk. */
  restart(): Promise<void> {
    this.#forgetStored();
    this.#changed.clear();
    this.#reading = undefined;
    return this.ready();
  }

  /** Settles when the stored data was read, also when there is none. */
  async ready(): Promise<void> {
    const reading = this.#begin();
    if (reading) await reading.done;
  }

  /** Settles when this piece was read: there may be thousands. */
  async readyOf(name: string): Promise<void> {
    const reading = this.#begin();
    if (reading && !reading.isOver) await this.#readFirst(reading, name);
  }

  changed(name: string): void {
    this.#changed.add(name);
    this.#writeLater();
  }

  async writeNow(name: string): Promise<boolean> {
    this.#changed.add(name);
    await this.ready();
    const owner = this.#owner();
    return owner !== undefined && this.#write(owner, [name], Number.POSITIVE_INFINITY, 'strict');
  }

  async remove(): Promise<void> {
    const uid = loginText('uid');
    if (uid) await pageDatabase().delAnyStore(this.#key({ uid }));
  }

  #begin(): Reading | undefined {
    if (!this.#isOn()) return undefined;
    const uid = loginText('uid');
    if (!this.#reading && uid) {
      const former = this.#readFormer(this.#key({ uid }));
      const reading = {
        uid,
        former,
        first: new Set<string>(),
        done: Promise.resolve(),
        isOver: false,
      };
      this.#reading = reading;
      reading.done = this.#read(reading);
    }
    return this.#reading;
  }

  #key({ uid }: { uid: string }): string {
    return `${this.#parts.prefix}${uid}`;
  }

  #isOn(): boolean {
    return this.#parts.always === true || mainState()?.mainInfo.locaIdxDb === true;
  }

  /** Only the data of the user who is still logged in may be written. */
  #owner(): Reading | undefined {
    return this.#isOn() && this.#reading?.uid === loginText('uid') ? this.#reading : undefined;
  }

  /** Nothing is on the disk any more: the next change writes again everything that the store has. */
  #forgetStored(): void {
    this.#writeLater.cancel();
    this.#writing = undefined;
    this.#hasFormerValue = false;
    for (const name of this.#stored) this.#changed.add(name);
    this.#stored.clear();
  }

  async #readFormer(key: string): Promise<unknown> {
    const answer = await pageDatabase().getAnyStore(key);
    return 'result' in answer ? answer.result?.data : undefined;
  }

  async #readFirst(reading: Reading, name: string): Promise<void> {
    // The piece is part of the single former value, which has to be read whole.
    if (await reading.former) return reading.done;
    const answer = await pageDatabase().getAnyStore(`${this.#key(reading)}/${name}`);
    if (this.#reading !== reading || reading.isOver || reading.first.has(name)) return;
    reading.first.add(name);
    const data = 'result' in answer ? answer.result?.data : undefined;
    const piece = data === undefined ? data : attempt(() => this.#parts.read(data, name));
    if (piece) attempt(() => this.#parts.restore(new Map([[name, piece]])));
  }

  async #read(reading: Reading): Promise<void> {
    const key = this.#key(reading);
    const pieces = new Map<string, Piece>();
    const outdated = new Set<string>();
    const take = (name: string, data: unknown) => {
      const piece = attempt(() => this.#parts.read(data, name));
      // Frozen piece by piece, since the store would otherwise freeze all at once.
      freeze(piece);
      if (piece === undefined) outdated.add(name);
      else pieces.set(name, piece);
    };

    const stored = pageDatabase().getPieces(key);
    const former = await reading.former;
    const split = (former && attempt(() => this.#parts.split?.(former))) || {};
    for (const [name, data] of Object.entries(split)) {
      outdated.add(name);
      take(name, data);
    }
    for await (const [name, data] of stored) take(name, data);

    if (this.#reading !== reading) return;
    this.#hasFormerValue = former !== undefined;
    for (const name of pieces.keys()) this.#stored.add(name);
    for (const name of reading.first) pieces.delete(name);
    reading.isOver = true;
    attempt(() => this.#parts.restore(pieces));
    for (const name of outdated) this.changed(name);
  }

  async #writeChanged(): Promise<void> {
    const writing = {};
    this.#writing = writing;
    await this.ready();
    this.#preparingMs = 0;
    const start = performance.now();
    const names = [...this.#changed];
    while (names.length > 0) {
      const time = await quietMoment();
      const owner = this.#owner();
      if (this.#writing !== writing || !owner) return;
      if (!(await this.#write(owner, names, performance.now() + time))) return;
    }
    const owner = this.#owner();
    if (this.#writing !== writing || !owner) return;
    if (this.#hasFormerValue && this.#changed.size === 0) {
      this.#hasFormerValue = false;
      await pageDatabase().replaceByPieces(this.#key(owner));
    }
    this.#log(performance.now() - start);
  }

  /** Takes names off the list and writes their pieces until the time is over, one at least. */
  async #write(
    owner: Reading,
    names: string[],
    end: number,
    durability?: IDBTransactionDurability,
  ): Promise<boolean> {
    const taken: string[] = [];
    const next = (): [string, Piece | undefined] | undefined => {
      const isLate = taken.length > 0 && performance.now() >= end;
      const name = isLate ? undefined : names.shift();
      if (name === undefined) return undefined;
      const start = performance.now();
      const piece = attempt(() => this.#parts.pieceOf(name));
      this.#preparingMs += performance.now() - start;
      this.#changed.delete(name);
      if (piece === undefined) this.#stored.delete(name);
      else this.#stored.add(name);
      taken.push(name);
      return [name, piece];
    };
    const answer = await pageDatabase().setPieces(this.#key(owner), next, durability);
    if ('result' in answer) return true;
    // The disk may be full. The next change tries again.
    for (const name of taken) this.#changed.add(name);
    return false;
  }

  #log(writingMs: number): void {
    if (!window._wvq_idx_db_ts_log || !this.#parts.labels) return;
    const [preparing, writing] = this.#parts.labels;
    console.log(`[耗时统计] ${preparing}: ${this.#preparingMs.toFixed(1)} ms`);
    console.log(`[耗时统计] ${writing}: ${writingMs.toFixed(1)} ms`);
  }
}
