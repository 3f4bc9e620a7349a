import { wait } from '../../shared/answers/wait';

/** How many calls of one app run at the same time, and how long each keeps its place. */
const PLACES = 20;
const SHORTEST_MS = 50;
/** Some wait for the user, and he may never answer. */
const LONGEST_MS = 5000;
const LONGEST_QUEUE = 1000;
/** How long an app that has called too much must be silent until it is served again. */
const CALM_MS = 1000;

interface Call {
  run(): Promise<void>;
  /** Called instead of `run`. */
  refuse(): void;
}

/**
 * Lets the calls of one app through, in order. An app that calls ten thousand times in a second isn't
 * served at all until it has calmed down: each of its calls could open a dialog, or a window.
 */
export class Turnstile {
  #taken = 0;
  #calmAt = 0;
  readonly #waiting: Call[] = [];

  enter(call: Call): void {
    const isCalm = performance.now() >= this.#calmAt;
    if (isCalm && this.#taken < PLACES) void this.#run(call);
    else if (isCalm && this.#waiting.length < LONGEST_QUEUE) this.#waiting.push(call);
    else {
      this.#calmAt = performance.now() + CALM_MS;
      for (const refused of [...this.#waiting.splice(0), call]) refused.refuse();
    }
  }

  close(): void {
    this.#waiting.length = 0;
  }

  async #run(call: Call): Promise<void> {
    this.#taken += 1;
    await Promise.race([Promise.all([call.run(), wait(SHORTEST_MS)]), wait(LONGEST_MS)]);
    this.#taken -= 1;
    const next = this.#waiting.shift();
    if (next) void this.#run(next);
  }
}
