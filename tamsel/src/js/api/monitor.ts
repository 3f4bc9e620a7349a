import type { Description } from '../util/widget/description';

/** Hears what came of a request, and how it was sent. */
export type Callback = (result: unknown, description: Description) => unknown;

export interface Callbacks {
  success: Callback;
  fail: Callback;
  complete: Callback;
}

interface Registration extends Callbacks {
  name: string;
}

const ALL = 'GlobalMonitor';
const nothing = () => {};

/** Those who listen to the requests of one key, or of all under the name "GlobalMonitor". */
export class Monitor {
  /** In the order of registration. */
  list: Record<string, Registration> = {};
  #count = 0;

  on(
    name: string,
    success: Callback = nothing,
    fail: Callback = nothing,
    complete: Callback = nothing,
  ): string | false {
    if (!name) return false;
    this.#count += 1;
    const key = `key-${this.#count}-${Date.now()}`;
    this.list[key] = { name, success, fail, complete };
    return key;
  }

  off(key: string): boolean {
    return Object.hasOwn(this.list, key) && delete this.list[key];
  }

  offAll(): true {
    this.list = {};
    return true;
  }

  /** Hears the next result, whatever was asked. */
  once(listener: (result: unknown) => unknown): string | false {
    const key = this.on(ALL, (result) => {
      // Several requests may have got this listener before the first of them ended: only that one
      // calls it.
      if (this.off(String(key))) listener(result);
    });
    return key;
  }

  /** Who listens to a request now. */
  of(key: string): Callbacks[] {
    return Object.values(this.list).filter(({ name }) => name === key || name === ALL);
  }
}

export const monitor = new Monitor();
