type Listener<T> = (value: T) => unknown;

let count = 0;

const errorOf = (thrown: unknown): Error =>
  thrown instanceof Error ? thrown : new Error(String(thrown));

/** A tiny listener hub. */
export class Monitor<T = void> {
  /** The listeners by key, in the order of their registration. */
  list: Record<string, Listener<T>> = {};

  on(listener: Listener<T> = () => {}): string {
    count += 1;
    const key = `key-${count}-${Date.now()}`;
    this.list[key] = listener;
    return key;
  }

  once(listener: Listener<T>): string {
    const key = this.on((value) => {
      this.off(key);
      return listener(value);
    });
    return key;
  }

  off(key: string): true {
    delete this.list[key];
    return true;
  }

  offAll(): true {
    this.list = {};
    return true;
  }

  /** Calls every listener and answers their results; one that throws gives an error in its place. */
  go(value: T): unknown[] {
    const results: unknown[] = [];
    for (const key of Object.keys(this.list)) {
      const listener = this.list[key];
      if (!listener) continue;
      try {
        results.push(listener(value));
      } catch (thrown) {
        results.push(errorOf(thrown));
      }
    }
    return results;
  }
}
