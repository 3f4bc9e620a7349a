/** If the server sends nothing for this long, the picture element loads the picture itself. */
const FIRST_SIGN_MS = 1000;

/**
 * Loads pictures to show their progress. The picture element then finds them in the cache. If
 * loading fails here, the element tries again, and reports the error.
 */
export class Loads {
  readonly #running = new Map<string, Promise<void>>();
  readonly #done = new Set<string>();
  readonly #report: (url: string, percent: number) => void;

  constructor(report: (url: string, percent: number) => void) {
    this.#report = report;
  }

  isRunning(url: string): boolean {
    return this.#running.has(url);
  }

  async load(url: string): Promise<void> {
    if (!url || this.#done.has(url)) return;
    const running = this.#running.get(url) ?? this.#read(url);
    this.#running.set(url, running);
    const isLoaded = await running.then(
      () => true,
      () => false,
    );
    if (isLoaded) this.#done.add(url);
    this.#running.delete(url);
  }

  async #read(url: string): Promise<void> {
    const aborter = new AbortController();
    const timer = setTimeout(() => aborter.abort(), FIRST_SIGN_MS);
    try {
      const { ok, headers, body } = await fetch(url, { signal: aborter.signal });
      if (!ok || !body) throw new Error('The server gives no picture');
      const total = Number(headers.get('content-length')) || 1;
      const reader = body.getReader();
      let received = 0;
      for (let part = await reader.read(); !part.done; part = await reader.read()) {
        clearTimeout(timer);
        received += part.value.length;
        this.#report(url, Math.min(99, Math.round((received / total) * 100)));
      }
    } finally {
      clearTimeout(timer);
    }
  }
}
