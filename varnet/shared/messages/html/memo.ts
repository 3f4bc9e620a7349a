/** Results by key. A result goes when nobody has read it for a while. */
export class Memo {
  readonly #keepMs: number;
  /** Least recently read first. */
  readonly #entries = new Map<string, { html: string; readAt: number }>();
  #sweeping = false;

  constructor(keepMs: number) {
    this.#keepMs = keepMs;
  }

  get(key: string): string | undefined {
    const entry = this.#entries.get(key);
    if (!entry || this.#isOld(entry)) return undefined;
    this.set(key, entry.html);
    return entry.html;
  }

  set(key: string, html: string): void {
    this.#entries.delete(key);
    this.#entries.set(key, { html, readAt: Date.now() });
    this.#sweepLater();
  }

  clear(): void {
    this.#entries.clear();
  }

  #isOld({ readAt }: { readAt: number }): boolean {
    return Date.now() - readAt >= this.#keepMs;
  }

  // One timer for all: a list converts hundreds of texts at once.
  #sweepLater(): void {
    if (this.#sweeping) return;
    this.#sweeping = true;
    setTimeout(() => {
      this.#sweeping = false;
      for (const [key, entry] of this.#entries) {
        if (!this.#isOld(entry)) return this.#sweepLater();
        this.#entries.delete(key);
      }
    }, this.#keepMs);
  }
}
