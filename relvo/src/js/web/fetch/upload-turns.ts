import { promiseClass } from '../../util/promise-class';

export const onceChunkSize = 1_000_000;

/** A full part that takes less time shows that there is room for another one beside it. */
const QUICK_MS = 5000;

export interface Turn {
  /** Whether it has come; false when it was given up before. */
  come: Promise<boolean>;
  /** Lets the next one go, whether this one has come or not. */
  end(isStored?: boolean): void;
}

/**
 * The parts of all uploads go out in the order in which they ask, few bytes at a time: on a slow line each would take
 * so long beside the others that none of them arrived in time.
 */
class UploadTurns {
  readonly #waiting = new Set<{ size: number; go(): void }>();
  #bytesOut = 0;
  #isQuick = false;

  take(size: number): Turn {
    const { promise: come, resolve } = promiseClass<boolean>();
    let start: number | undefined;
    const entry = {
      size,
      go: () => {
        start = performance.now();
        this.#bytesOut += size;
        resolve(true);
      },
    };
    const end = (isStored = false) => {
      resolve(false);
      this.#waiting.delete(entry);
      if (start !== undefined) {
        this.#bytesOut -= size;
        const isLate = performance.now() - start > QUICK_MS;
        if (size === onceChunkSize && (isStored || isLate)) this.#isQuick = !isLate;
        start = undefined;
      }
      this.#next();
    };
    this.#waiting.add(entry);
    this.#next();
    return { come, end };
  }

  /** Lets the next parts go. A part that is larger than the limit for all goes alone. */
  #next(): void {
    const most = this.#isQuick ? 2 * onceChunkSize : onceChunkSize;
    for (const entry of this.#waiting) {
      if (this.#bytesOut > 0 && this.#bytesOut + entry.size > most) return;
      this.#waiting.delete(entry);
      entry.go();
    }
  }
}

export const uploadTurns = new UploadTurns();
