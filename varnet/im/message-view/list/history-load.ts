import { when } from 'mobx';
import { fromHere } from '../../../shared/answers/here';
import type { StillCounts } from '../../../shared/answers/latest';

/** The end of the list at which messages are being loaded. */
export type HistoryLoading = 'top' | 'bottom' | null;

/** The server may never answer; then the user can ask again. */
const PATIENCE_MS = 60_000;

/**
 * Loads older or newer messages, one page at a time. A page is added even if the user opens
 * something else meanwhile. A jump to another place doesn't wait for a page, and ends as soon as
 * the user goes elsewhere.
 */
export class HistoryLoad {
  readonly #show: (loading: HistoryLoading) => void;
  #end: (() => void) | undefined;
  #isOver = false;
  /** Whether the running load is a jump, which leads the reader away from where he is. */
  isJump = false;

  constructor(show: (loading: HistoryLoading) => void) {
    this.#show = show;
  }

  /** Answers undefined while another load runs, or if this one isn't wanted any more. */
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
