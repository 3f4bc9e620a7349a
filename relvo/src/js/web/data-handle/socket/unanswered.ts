/** Ends a request without an answer: "-5" when it took too long, "-6" when the link broke. */
type GiveUp = (code: '-5' | '-6') => void;

/**
 * Requests that a link has taken and not answered, all of the same patience. They share one timer:
 * the page's timers run in a worker, and two messages to it cost as much as the request.
 */
export class Unanswered {
  /** When each is due. A map keeps its order, so the first is due first. */
  readonly #due = new Map<GiveUp, number>();
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly patience: number) {}

  add(giveUp: GiveUp): void {
    this.#due.set(giveUp, performance.now() + this.patience);
    this.#timer ??= setTimeout(() => this.#look(), this.patience);
  }

  delete(giveUp: GiveUp): void {
    this.#due.delete(giveUp);
  }

  breakOff(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const left = [...this.#due.keys()];
    this.#due.clear();
    for (const giveUp of left) giveUp('-6');
  }

  #look(): void {
    this.#timer = undefined;
    for (const [giveUp, due] of this.#due) {
      const left = due - performance.now();
      if (left > 0) {
        this.#timer = setTimeout(() => this.#look(), left);
        return;
      }
      this.#due.delete(giveUp);
      giveUp('-5');
    }
  }
}
