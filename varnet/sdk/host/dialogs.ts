import { wait } from '../../shared/answers/wait';
import { bus } from '../../shared/page';
import { main } from '../../shared/page/event-names';
import { Deferred } from '../../shared/values/address';

const MOST_WAITING = 20;
/** So many may follow one another at once, as the steps of a form do. */
const MOST_IN_A_ROW = 5;
/** The pause after them, in which the user can leave an app that never stops asking. */
const PAUSE_MS = 1000;

/** The dialogs of one app: the next comes when the last one has closed. */
class Dialogs {
  readonly #end = new Deferred();
  #last: Promise<unknown> = Promise.resolve();
  #waiting = 0;
  #inRow = 0;
  #closedAt = Number.NEGATIVE_INFINITY;

  async next(ask: () => unknown): Promise<unknown> {
    if (this.#waiting >= MOST_WAITING) return { _code: -1 };
    this.#waiting += 1;
    const answer = this.#last.then(() => this.#run(ask));
    this.#last = answer.catch(() => {});
    return answer.finally(() => {
      this.#waiting -= 1;
    });
  }

  /** The end of a login takes dialogs away without an answer. */
  end(): void {
    this.#end.resolve();
  }

  async #run(ask: () => unknown): Promise<unknown> {
    const isNext = performance.now() - this.#closedAt < PAUSE_MS;
    this.#inRow = isNext ? this.#inRow + 1 : 0;
    if (this.#inRow >= MOST_IN_A_ROW) await wait(PAUSE_MS);
    try {
      return await Promise.race([this.#end.promise, ask()]);
    } finally {
      this.#closedAt = performance.now();
    }
  }
}

/** By app, so that one that loads itself anew has to wait all the same. */
const all = new Map<string, Dialogs>();

export function dialogsOf(app: string): Dialogs {
  const known = all.get(app);
  if (known) return known;
  const dialogs = new Dialogs();
  const end = (): void => {
    bus()?.off(main.logout, end);
    all.delete(app);
    dialogs.end();
  };
  all.set(app, dialogs);
  bus()?.on(main.logout, end);
  return dialogs;
}
