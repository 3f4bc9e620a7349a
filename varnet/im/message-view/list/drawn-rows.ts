import { debounce } from 'lodash-es';
import { action, computed, computedStruct, makeObservable, observable } from 'mobx';
import { store } from '../../store';
import { hiddenRows, type Row, shownRows } from './rows';

/** More than a window keeps. It may hold a thousand on their way, and drawing them all would hold them up. */
const ROOM = 60;

const LOWEST_ROW_PX = 48;
const USUAL_ROW_PX = 74;
/** As soon as it is calm after a burst, those above follow, a few at a time. */
const CALM_MS = 200;
const DRAWN_AT_ONCE = 10;

/** Which messages of a conversation are drawn. */
export class DrawnRows {
  /** So many of the newest. */
  room = ROOM;
  /** And no more than these in a burst: what is above them would be gone before anybody has scrolled there. */
  inBurst = Number.POSITIVE_INFINITY;
  /** Key of the message above which history begins. It stays there also when more becomes history. */
  firstNew?: string;

  constructor(private readonly conversation: string) {
    makeObservable(this, {
      room: observable,
      inBurst: observable,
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

  /** Equal ones are the same: the list is drawn again only when messages come, go or change their place. */
  get rows(): Row[] {
    const { conversation, firstNew } = this;
    return shownRows(store.state, conversation, { firstNew, room: this.#count });
  }

  /** Whether older messages are at hand that aren't drawn. */
  get hasHidden(): boolean {
    return this.#hiddenBehind(this.#count) > 0;
  }

  /** So many pixels are kept for what a burst leaves undrawn, so that one can scroll there all the same. */
  get heightAbove(): number {
    return (this.#hiddenBehind(this.#count) - this.#hiddenBehind(this.room)) * USUAL_ROW_PX;
  }

  widen(by = ROOM): void {
    this.room += by;
  }

  narrow(): void {
    this.room = ROOM;
  }

  drawAll(): void {
    this.inBurst = Number.POSITIVE_INFINITY;
  }

  drawInView(height = 0): void {
    if (height === 0) return;
    this.inBurst = Math.ceil(height / LOWEST_ROW_PX);
    this.#drawMore();
  }

  beginHistory(key: string | undefined): void {
    const isThere = this.rows.some((row) => row.key === this.firstNew);
    if (!isThere) this.firstNew = key;
  }

  stop(): void {
    this.#drawMore.cancel();
  }

  get #count(): number {
    return Math.min(this.room, this.inBurst);
  }

  #hiddenBehind(room: number): number {
    return hiddenRows(store.state, this.conversation, room);
  }

  readonly #drawMore = debounce(
    action(() => {
      this.inBurst += DRAWN_AT_ONCE;
      if (this.inBurst < this.room) this.#drawMore();
      else this.drawAll();
    }),
    CALM_MS,
  );
}
