import { debounce, throttle } from 'lodash-es';
import { action, makeObservable, observable, reaction, runInAction } from 'mobx';
import { choosePlace } from '../../../shared/answers/here';
import { bus } from '../../../shared/page';
import type { SessionRecord } from '../../../shared/types';
import { RightMenus } from '../../../shared/widgets/right-menus';
import { store } from '../../store';
import { isLater } from '../../store/ids';
import type { MessageWindow } from '../../store/messages/state';
import type { MessageConversation, MessageItemHandle } from '../item';
import type { DrawnMessage } from './copying';
import { DrawnRows } from './drawn-rows';
import { HistoryLoad, type HistoryLoading } from './history-load';
import { messageJumps } from './jumps';
import { historyPages } from './paging';
import { ReadingPlace } from './place';
import { keyOf, type Row } from './rows';
import { itemsInView, reportSeen } from './seen';

/** So many are in sight at once: more are announced. */
const IN_SIGHT = 7;

const SCROLLED_MS = 200;
const SEEN_MS = 150;
const LOOK_MS = 50;

const AT_TOP_PX = 3;
const AT_END_PX = 20;
const NEAR_NEWEST_PX = 200;

const SCROLLING = new Set(['ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End', ' ']);

const { message: state } = store.state;

/** One user reading one conversation: what is in view, what lies beyond, and the ways there. */
export class Reading {
  readonly conversation: MessageConversation;
  readonly place = new ReadingPlace();
  readonly drawnRows: DrawnRows;
  /** Unread messages above, when the conversation was opened. */
  topUnread: number;
  /** Messages that came while the user was reading further up. */
  bottomUnread = 0;
  loading: HistoryLoading = null;

  /** The newest message when the conversation was opened: the unread ones end there. */
  readonly #newestAtOpening: string;
  readonly #items = new Map<string, MessageItemHandle>();
  readonly #load = new HistoryLoad(action((loading) => (this.loading = loading)));
  readonly #pages;
  readonly #jumps;
  /** The highest place since the user began to scroll. */
  #highest = Number.POSITIVE_INFINITY;
  /** The messages above and below which others were last asked for. */
  #askedAbove?: string;
  #askedBelow?: string;

  constructor(session: Pick<SessionRecord, 'id' | 'type' | 'mark' | 'maxServerId'>) {
    const { id, type, mark, maxServerId } = session;
    this.conversation = { id, type };
    this.drawnRows = new DrawnRows(id);
    this.topUnread = mark > IN_SIGHT ? mark : 0;
    this.#newestAtOpening = maxServerId;
    this.#pages = historyPages(this.conversation, this.#load);
    this.#jumps = messageJumps({ items: this.#items, place: this.place, pages: this.#pages });
    makeObservable(this, {
      topUnread: observable,
      bottomUnread: observable,
      loading: observable,
      closeTop: action,
      closeBottom: action,
      toFirstUnread: action,
      toArrived: action,
      toNewest: action,
    });
  }

  get rows(): Row[] {
    return this.drawnRows.rows;
  }

  get #window(): MessageWindow {
    return state.messageList.get(this.conversation.id) ?? [];
  }

  start(): () => void {
    const goToEnd = () => {
      if (!this.#jumps.isPending()) this.toNewest();
    };
    const returned = (isInactive: boolean) => {
      if (!isInactive) this.look(true);
    };
    bus()?.on('msgListGoBottom', goToEnd);
    bus()?.on('inactiveChange', returned);
    const acts = new AbortController();
    for (const name of ['pointerdown', 'beforeinput']) {
      document.addEventListener(name, this.#jumps.leaveFound, {
        capture: true,
        signal: acts.signal,
      });
    }
    const stopCounting = reaction(
      () => this.#window,
      (now, before) => this.#count(now, before),
    );
    // A jump needs the postponed messages too.
    const stopLeading = reaction(
      () => state.searchId,
      () => this.drawnRows.drawAll(),
    );
    return () => {
      acts.abort();
      bus()?.off('msgListGoBottom', goToEnd);
      bus()?.off('inactiveChange', returned);
      stopCounting();
      stopLeading();
      this.drawnRows.stop();
      this.#tellStore(false);
      this.#load.stop();
      this.#jumps.stop();
      this.#settled.cancel();
      this.#report.cancel();
      this.#loadInView.cancel();
      RightMenus.hide();
    };
  }

  /** Called by each message that is drawn; answers how it leaves again. */
  attach(id: string, item: MessageItemHandle | null): () => void {
    if (item) this.#items.set(id, item);
    return () => {
      if (this.#items.get(id) === item) this.#items.delete(id);
    };
  }

  /** After a message was drawn: maybe it is in view. */
  look(isUnseen: boolean): void {
    this.#loadInView();
    if (isUnseen) this.#report();
  }

  /** Called after the list was drawn: jumps to the message that is searched for, if any. */
  drawn(): void {
    const { searchId } = state;
    if (searchId && this.#items.size > 0) void this.#jumps.jump(searchId);
    // At the very top nothing can be scrolled any more, and there may be older messages.
    if (!this.place.isFollowing) this.#settled();
  }

  readonly showFound = (): HTMLElement | undefined => this.#jumps.showFound();

  drawnMessages(): DrawnMessage[] {
    return this.rows.flatMap(({ id }) => {
      const message = state.messageInfo.get(id);
      const element = this.#items.get(id)?.$dom;
      return message && element ? [{ message, element }] : [];
    });
  }

  closeTop(): void {
    this.topUnread = 0;
  }

  closeBottom(): void {
    this.bottomUnread = 0;
  }

  toFirstUnread(): void {
    this.drawnRows.drawAll();
    const wasThere = ({ id }: Row): boolean => {
      const serverId = state.messageInfo.get(id)?.serverId;
      return serverId !== undefined && !isLater(serverId, this.#newestAtOpening);
    };
    const end = this.rows.findLastIndex(wasThere) + 1;
    this.#toLast(this.topUnread, this.rows.slice(0, end));
    this.closeTop();
  }

  toArrived(): void {
    this.drawnRows.drawAll();
    if (state.isHisListMod) store.action.message.clearHistoryMsgsList();
    this.#toLast(this.bottomUnread);
    this.closeBottom();
  }

  /** The user wants to see the newest message. */
  readonly goToNewest = (): void => {
    choosePlace();
    this.toNewest();
  };

  toNewest(): void {
    this.#load.cancel();
    if (state.isHisListMod) store.action.message.clearHistoryMsgsList();
    this.closeBottom();
    this.place.toEnd();
    this.#tellStore();
  }

  readonly scrolled = (): void => {
    this.#highest = Math.min(this.#highest, this.place.top);
    this.place.look(!state.isHisListMod);
    if (this.place.isFollowing) this.drawnRows.narrow();
    else this.drawnRows.drawAll();
    this.#tellStore();
    this.#loadInView();
    this.#settled();
    // At the edge, further scrolling loads the next page at once, unless the last request brought
    // none.
    const { top, isFollowing, distanceToEnd } = this.place;
    const wantsOlder = top < AT_TOP_PX && !isFollowing && this.rows[0]?.key !== this.#askedAbove;
    const wantsNewer =
      state.isHisListMod && distanceToEnd < AT_END_PX && this.rows.at(-1)?.key !== this.#askedBelow;
    if (wantsOlder || wantsNewer) this.#settled.flush();
  };

  /** The wheel also asks for more where nothing can be scrolled any further. */
  readonly turned = ({ deltaY }: Pick<WheelEvent, 'deltaY'>): void => {
    this.#jumps.giveUp();
    if (deltaY > 0) this.#highest = Number.NEGATIVE_INFINITY;
    this.scrolled();
  };

  readonly keyPressed = ({ key }: Pick<KeyboardEvent, 'key'>): void => {
    if (SCROLLING.has(key)) this.#jumps.giveUp();
    this.scrolled();
  };

  /** A press beside the messages is on the scroll bar: the user scrolls himself. */
  readonly pressed = ({ target, offsetX }: Pick<PointerEvent, 'target' | 'offsetX'>): void => {
    const { box } = this.place;
    if (box && target === box && offsetX >= box.clientWidth) this.#jumps.giveUp();
  };

  readonly clicked = ({ target }: Pick<MouseEvent, 'target'>): void => {
    if (!(target instanceof Element) || !target.closest('.msg-unfold')) return;
    // In the next frame the message has its full height, and the list hasn't followed the end yet.
    requestAnimationFrame(() => {
      this.place.stay();
      this.scrolled();
    });
  };

  /**
   * Tells the store whether the user has scrolled up, so that it keeps what he reads when new
   * messages come.
   */
  #tellStore(isReadingBack = !this.place.isFollowing): void {
    if (state.isReadingBack === isReadingBack) return;
    store.action.message.setValue({ key: 'isReadingBack', value: isReadingBack });
  }

  /** To the first of so many newest messages that are still there. */
  #toLast(count: number, rows: readonly Row[] = this.rows): void {
    const row = rows.at(-count) ?? rows[0];
    if (row) store.action.message.goToMessage(row.id);
  }

  #count(now: MessageWindow, before: MessageWindow): void {
    const [last, newest] = [before.at(-1), now.at(-1)];
    const known = last ? now.findIndex((entry) => keyOf(entry) === keyOf(last)) : -1;
    // A burst may push the last known message out of the window: then the messages' order tells how
    // many came.
    const arrived =
      known < 0 ? Number(newest?.order) - Number(last?.order) : now.length - 1 - known;
    if (this.place.follows()) {
      const keys = arrived > 0 ? now.slice(known + 1).map(keyOf) : [];
      this.drawnRows.drawInView(keys, this.place.box?.clientHeight);
      return;
    }
    this.drawnRows.drawAll();
    // More messages are drawn, so that what the user reads isn't pushed out.
    this.drawnRows.widen(Math.max(0, now.length - before.length));
    if (now.length > IN_SIGHT && arrived > 0) runInAction(() => (this.bottomUnread += arrived));
  }

  readonly #settled = debounce(() => {
    const { top, range, distanceToEnd } = this.place;
    if (top < AT_TOP_PX && this.drawnRows.hasHidden) this.drawnRows.widen();
    else if (top < AT_TOP_PX && range > AT_END_PX && !state.hisMsgsTopNoMore && !this.loading) {
      this.#askedAbove = this.rows[0]?.key;
      if (!state.isHisListMod) this.drawnRows.beginHistory(this.#askedAbove);
      this.#pages.older();
      runInAction(() => this.closeTop());
    } else if (this.#highest < top && distanceToEnd < NEAR_NEWEST_PX) {
      if (!state.isHisListMod) runInAction(() => this.closeBottom());
      else if (distanceToEnd < AT_END_PX) {
        const [first] = this.#window;
        this.#askedBelow = this.rows.at(-1)?.key;
        this.drawnRows.beginHistory(first?.clientId ?? first?.id);
        this.#pages.newer();
      }
    }
    this.#highest = Number.POSITIVE_INFINITY;
    this.#report();
  }, SCROLLED_MS);

  readonly #loadInView = throttle(
    () => {
      for (const [, item] of itemsInView(this.place.box, this.#items)) item.lazyLoad();
    },
    LOOK_MS,
    { leading: false },
  );

  readonly #report = debounce(() => {
    if (this.place.isHidden) return;
    const inView = itemsInView(this.place.box, this.#items);
    reportSeen(
      this.conversation,
      inView.map(([id]) => id),
    );
  }, SEEN_MS);
}
