/** How many calls of one app run at the same time, and how long each keeps its place at least. */
const PLACES = 20;
const SHORTEST_MS = 50;
const LONGEST_QUEUE = 1000;

/**
 * Lets the calls of one app through, in order. An app that calls ten thousand times in a second waits
 * for itself; the page goes on.
 */
export class Turnstile {
  #taken = 0;
  readonly #waiting: (() => Promise<void>)[] = [];

  /** False when so many wait already that this one isn't taken. */
  enter(run: () => Promise<void>): boolean {
    if (this.#taken < PLACES) void this.#run(run);
    else if (this.#waiting.length < LONGEST_QUEUE) this.#waiting.push(run);
    else return false;
    return true;
  }

  close(): void {
    this.#waiting.length = 0;
  }

  async #run(run: () => Promise<void>): Promise<void> {
    this.#taken += 1;
    const shortest = new Promise((resolve) => setTimeout(resolve, SHORTEST_MS));
    await Promise.all([run(), shortest]);
    this.#taken -= 1;
    const next = this.#waiting.shift();
    if (next) void this.#run(next);
  }
}
