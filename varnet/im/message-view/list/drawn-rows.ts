import { debounce } from 'lodash-es';
import { action, computed, computedStruct, makeObservable, observable, observableRef } from 'mobx';
import { store } from '../../store';
import { hiddenRows, type Row, shownRows } from './rows';

/**
 * How many of the newest messages are drawn: more than a window usually keeps. With a thousand
 * unsent ones, drawing them all would slow down sending.
 */
const ROOM = 60;

const LOWEST_ROW_PX = 48;
/**
 * After a burst, the postponed messages are drawn once no message has come for this long, a few at
 * a time.
 */
const CALM_MS = 200;
const DRAWN_AT_ONCE = 10;

const NONE: ReadonlySet<string> = new Set();

/** Which messages of a conversation are drawn. */
export class DrawnRows {
  /** How many of the newest messages are drawn. */
  room = ROOM;
  /**
   * Keys of messages that came in a burst and lie above the view. They are drawn later, since newer
   * ones may push them out before anybody sees them.
   */
  waiting = NONE;
  /** Key of the message above which history begins. It stays there also when more becomes history. */
  firstNew?: string;

  constructor(private readonly conversation: string) {
    makeObservable(this, {
      room: observable,
      waiting: observableRef,
      firstNew: observable,
      rows: computedStruct,
      hasHidden: computed,
      widen: action,
      narrow: action,
      drawAll: action,
      drawInView: action,
      beginHistory: action,
    });
  }

  /** Compared by content, so that the list is drawn again only when messages come, go or move. */
  get rows(): Row[] {
    const { conversation, firstNew, room, waiting } = this;
    return shownRows(store.state, conversation, { firstNew, room, waiting });
  }

  /** Whether older messages are at hand that aren't drawn. */
  get hasHidden(): boolean {
    return hiddenRows(store.state, this.conversation, this.room) > 0;
  }

  widen(by = ROOM): void {
    this.room += by;
  }

  narrow(): void {
    this.room = ROOM;
  }

  drawAll(): void {
    this.waiting = NONE;
  }

  /**
   * Of the messages that have just come, draws only those in view. Messages drawn before stay, with
   * all that is typed in them.
   */
  drawInView(arrived: readonly string[], height = 0): void {
    const above = height > 0 ? arrived.slice(0, -Math.ceil(height / LOWEST_ROW_PX)) : [];
    if (above.length === 0) return;
    this.waiting = new Set([...this.#stillWaiting(), ...above]);
    this.#drawMore();
  }

  beginHistory(key: string | undefined): void {
    const isThere = this.rows.some((row) => row.key === this.firstNew);
    if (!isThere) this.firstNew = key;
  }

  stop(): void {
    this.#drawMore.cancel();
  }

  #stillWaiting(): string[] {
    return this.rows.filter(({ isWaiting }) => isWaiting).map(({ key }) => key);
  }

  readonly #drawMore = debounce(
    action(() => {
      this.waiting = new Set(this.#stillWaiting().slice(0, -DRAWN_AT_ONCE));
      if (this.waiting.size > 0) this.#drawMore();
    }),
    CALM_MS,
  );
}
