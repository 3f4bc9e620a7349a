// biome-ignore lint/suspicious/noExplicitAny: listeners of one emitter take whatever their event carries
export type Listener = ((...args: any[]) => void) & { _src_handle?: Listener };

/** Where a new listener stands: "unshift" puts it before all others. */
export type Position = 'push' | 'unshift';

/** Listeners by event name, called in the order of their list. */
export class HandleEmitter {
  handles: Record<string, Listener[]> = {};

  on(name: string, listener: Listener, position: Position = 'push'): void {
    if (typeof listener !== 'function') throw new Error('arguments two is not function');
    this.handles[name] ??= [];
    this.handles[name][position](listener);
  }

  once(name: string, listener: Listener, position: Position = 'push'): void {
    if (typeof listener !== 'function') throw new Error('arguments two is not function');
    const wrapper: Listener = (...args) => {
      this.off(name, wrapper);
      listener(...args);
    };
    wrapper._src_handle = listener;
    this.on(name, wrapper, position);
  }

  off(name: string, listener?: Listener): void {
    if (!listener) {
      delete this.handles[name];
      return;
    }
    const rest = this.handles[name]?.filter(
      (entry) => entry !== listener && entry._src_handle !== listener,
    );
    if (rest) this.handles[name] = rest;
  }

  emit(name: string, ...args: unknown[]): void {
    // A copy, since a listener may remove itself or others while it runs.
    for (const listener of [...(this.handles[name] ?? [])]) {
      if (typeof listener === 'function') listener(...args);
    }
  }

  /** Adds several listeners at once. Returns a function that removes them. */
  listen(listeners: Record<string, Listener>): () => void {
    const entries = Object.entries(listeners);
    for (const [name, listener] of entries) this.on(name, listener);
    return () => {
      for (const [name, listener] of entries) this.off(name, listener);
    };
  }

  removeEventListener(name: string): void {
    this.off(name);
  }

  get(name: string): Listener[] | undefined {
    return this.handles[name];
  }

  getList(): Record<string, Listener[]> {
    return this.handles;
  }
}
