import { useEffect, useState } from 'react';

/** Whether somebody still waits for the answer. */
export type StillCounts = () => boolean;

/**
 * Drops the answers that come too late: when something newer was asked, when `stop` was called
 * because nobody is there any more, or when they belong to another owner than the one of now. A store
 * names its user as owner: `new Latest(() => loginText('uid'))`.
 */
export class Latest {
  #turn = 0;
  readonly #owner: () => unknown;

  constructor(owner: () => unknown = () => undefined) {
    this.#owner = owner;
  }

  /** Begins something new, so that whatever was asked before counts no longer. */
  start(): StillCounts {
    this.#turn += 1;
    return this.join();
  }

  /** Begins something beside what was asked before. */
  join(): StillCounts {
    const turn = this.#turn;
    const owner = this.#owner();
    return () => turn === this.#turn && owner === this.#owner();
  }

  /** The whole of it where one answer is taken: only the newest counts. */
  async use<Value>(answer: Promise<Value>, take: (value: Value) => void): Promise<void> {
    const counts = this.start();
    const value = await answer;
    if (counts()) take(value);
  }

  stop(): void {
    this.#turn += 1;
  }
}

/** Answers that come when the component has gone are dropped too. */
export function useLatest(): Latest {
  const [latest] = useState(() => new Latest());
  useEffect(() => () => latest.stop(), [latest]);
  return latest;
}
