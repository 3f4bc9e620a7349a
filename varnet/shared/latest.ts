import { useEffect, useState } from 'react';

/** Lets only the newest of several answers count, and none once it was stopped. */
export class Latest {
  #current: unknown;

  async use<Value>(answer: Promise<Value>, take: (value: Value) => void): Promise<void> {
    this.#current = answer;
    const value = await answer;
    if (this.#current === answer) take(value);
  }

  stop(): void {
    this.#current = undefined;
  }
}

/** Answers that come when the component has gone are dropped too. */
export function useLatest(): Latest {
  const [latest] = useState(() => new Latest());
  useEffect(() => () => latest.stop(), [latest]);
  return latest;
}
