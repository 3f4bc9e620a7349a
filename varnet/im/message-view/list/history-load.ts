import { when } from 'mobx';
import { fromHere } from '../../../shared/answers/here';
import type { StillCounts } from '../../../shared/answers/latest';

/** Where the messages come in that are being loaded. */
export type HistoryLoading = 'top' | 'bottom' | null;

/** The server may never answer; then the user can ask again. */
const PATIENCE_MS = 60_000;

/**
 * One load of older or newer messages at a time. It belongs to the list, and comes also to whoever opens something
 * else meanwhile. Only what leads him away ends with his next choice, and waits for no page.
 */
export class HistoryLoad {
  readonly #show: (loading: HistoryLoading) => void;
  #end: (() => void) | undefined;
  #isOver = false;
  /** What runs now leads the reader away from where he is. */
  isJump = false;

  constructor(show: (loading: HistoryLoading) => void) {
    this.#show = show;
  }

  /** Answers nothing while another load runs, and when nobody waits for this one any more. */
  async run<Page>(
    where: 'top' | 'bottom',
    ask: (isWanted: StillCounts) => Promise<Page>,
    isJump = false,
  ): Promise<Page | undefined> {
    if (isJump && !this.isJump) this.cancel();
    if (this.#end || this.#isOver) return undefined;
    const isStillHere = isJump ? fromHere() : () => true;
    const end = (): void => {
      if (this.#end !== end) return;
      this.#end = undefined;
      this.isJump = false;
      clearTimeout(timer);
      stopWatching();
      if (!this.#isOver) this.#show(null);
    };
    const timer = setTimeout(end, PATIENCE_MS);
    const stopWatching = when(() => !isStillHere(), end);
    this.#end = end;
    this.isJump = isJump;
    this.#show(where);
    const isWanted = (): boolean => this.#end === end && isStillHere();
    const page = await ask(isWanted);
    const answer = isWanted() ? page : undefined;
    end();
    return answer;
  }

  cancel(): void {
    this.#end?.();
  }

  stop(): void {
    this.#isOver = true;
    this.cancel();
  }
}
