/** Where the messages come in that are being loaded. */
export type HistoryLoading = 'top' | 'bottom' | null;

/** The server may never answer; then the user can ask again. */
const PATIENCE_MS = 60_000;

/** One load of older or newer messages at a time. */
export class HistoryLoad {
  readonly #show: (loading: HistoryLoading) => void;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isOver = false;

  constructor(show: (loading: HistoryLoading) => void) {
    this.#show = show;
  }

  /** Answers nothing while another load runs, and when nobody is there any more. */
  async run<Page>(where: 'top' | 'bottom', ask: () => Promise<Page>): Promise<Page | undefined> {
    if (this.#timer !== undefined || this.#isOver) return undefined;
    this.#show(where);
    const timer = setTimeout(() => this.#end(timer), PATIENCE_MS);
    this.#timer = timer;
    const page = await ask();
    this.#end(timer);
    return this.#isOver ? undefined : page;
  }

  stop(): void {
    this.#isOver = true;
    clearTimeout(this.#timer);
  }

  #end(timer: ReturnType<typeof setTimeout>): void {
    if (timer !== this.#timer || this.#isOver) return;
    clearTimeout(timer);
    this.#timer = undefined;
    this.#show(null);
  }
}
