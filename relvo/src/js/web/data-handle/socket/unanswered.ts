/** Ends a request without an answer: "-5" when it took too long, "-6" when the link broke. */
type GiveUp = (code: '-5' | '-6') => void;

interface Taken {
  due: number;
  giveUp: GiveUp;
}

/**
 * Requests that a link has taken and not answered, all of the same patience. They share one timer:
 * the page's timers run in a worker, and two messages to it cost as much as the request.
 */
export class Unanswered {
  /**
   * By their numbers, in whose order they are due. Not a map: each table that a busy one outgrows holds on
   * to the next, and with it to answered requests. Clearing those away took longer than the requests.
   */
  #taken: Record<number, Taken> = {};
  #last = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly patience: number) {}

  /** Answers the request's number. */
  add(giveUp: GiveUp): number {
    this.#last += 1;
    this.#taken[this.#last] = { due: performance.now() + this.patience, giveUp };
    this.#timer ??= setTimeout(() => this.#look(), this.patience);
    return this.#last;
  }

  delete(request: number): void {
    delete this.#taken[request];
  }

  breakOff(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const left = Object.values(this.#taken);
    this.#taken = {};
    for (const { giveUp } of left) giveUp('-6');
  }

  #look(): void {
    this.#timer = undefined;
    for (const [request, { due, giveUp }] of Object.entries(this.#taken)) {
      const left = due - performance.now();
      if (left > 0) {
        this.#timer = setTimeout(() => this.#look(), left);
        return;
      }
      this.delete(Number(request));
      giveUp('-5');
    }
  }
}
