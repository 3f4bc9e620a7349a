/**
 * Collects the ids of many small calls and asks once for all of them, when no call has come for a
 * while. Every call of a batch gets the one answer.
 */
export class Batch<Answer> {
  readonly #delay: number;
  readonly #ask: (ids: string[]) => Promise<Answer>;
  #ids = new Set<string>();
  #pending: { promise: Promise<Answer>; resolve: (answer: Promise<Answer>) => void } | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(delay: number, ask: (ids: string[]) => Promise<Answer>) {
    this.#delay = delay;
    this.#ask = ask;
  }

  add(ids: string[]): Promise<Answer> {
    for (const id of ids) this.#ids.add(id);
    this.#pending ??= this.#open();
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#send(), this.#delay);
    return this.#pending.promise;
  }

  #open() {
    let resolve: (answer: Promise<Answer>) => void = () => {};
    const promise = new Promise<Answer>((done) => {
      resolve = done;
    });
    return { promise, resolve };
  }

  #send(): void {
    const ids = [...this.#ids];
    const pending = this.#pending;
    this.#ids = new Set();
    this.#pending = undefined;
    pending?.resolve(this.#ask(ids));
  }
}
