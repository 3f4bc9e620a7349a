import type { Dayjs } from 'dayjs';
import { debounce } from 'lodash-es';
import { runInAction } from 'mobx';
import { Latest } from '../../shared/answers/latest';
import { getText } from '../../shared/lang';
import { guardState } from '../../shared/state';
import { requestTip } from '../../shared/widgets/request-tip';
import type { MessageConversation } from '../message-view';
import { store } from '../store';

export interface Sender {
  uid: string;
  name: string;
}

const SEARCH_DELAY_MS = 500;
const MOST_SENDERS = 5;

function refuse(errMsg: string): false {
  requestTip.show({ errMsg });
  return false;
}

/** What the user looks for in a conversation. What is found lies in the store. */
export class RecordSearch {
  keyword = '';
  /** Type codes; null for all types. */
  msgType: string | null = null;
  fromUsers: readonly Sender[] = [];
  /** Seconds: the first of a day, and the last. */
  startTime: number | null = null;
  finishTime: number | null = null;
  /** The page that was last asked for. */
  pageNum = 0;
  loading = true;
  /** Whether the last request got no answer. */
  hasFailed = false;
  readonly #session: MessageConversation;
  /** Shows the results from their beginning. */
  readonly #toTop: () => void;
  readonly #searches = new Latest();
  readonly #run = debounce(() => void this.#query(), SEARCH_DELAY_MS);

  constructor({ id, type }: MessageConversation, toTop: () => void) {
    this.#session = { id, type };
    this.#toTop = toTop;
    guardState(this);
  }

  /** Begins anew, with other filters where they are given. */
  search(filters: Partial<RecordSearch> = {}): void {
    this.#ask({ ...filters, pageNum: 0 });
  }

  setKeyword(keyword: string): void {
    this.#clear();
    this.search({ keyword });
  }

  setMsgType(msgType: string | null): void {
    this.#clear();
    this.search({ msgType });
  }

  /** Adds a sender, or takes him out again. */
  toggleSender({ uid, name }: Sender): boolean {
    const others = this.fromUsers.filter((user) => user.uid !== uid);
    const isNew = others.length === this.fromUsers.length;
    const fromUsers = isNew ? [...others, { uid, name }] : others;
    if (fromUsers.length > MOST_SENDERS) {
      return refuse(getText('records.mostSenders', '超出5个限制'));
    }
    this.search({ fromUsers });
    return true;
  }

  /** Answers false if the day lies after the last one of the search. */
  setStartTime(day: Dayjs | null): boolean {
    const startTime = day?.startOf('day').unix() ?? null;
    if (startTime && this.finishTime && startTime > this.finishTime) {
      return refuse(getText('records.startTooLate', '开始时间不能晚于结束时间，请重新选择'));
    }
    this.search({ startTime });
    return true;
  }

  setFinishTime(day: Dayjs | null): boolean {
    const finishTime = day?.endOf('day').unix() ?? null;
    if (finishTime && this.startTime && finishTime < this.startTime) {
      return refuse(getText('records.finishTooEarly', '结束时间不能早于开始时间，请重新选择'));
    }
    this.search({ finishTime });
    return true;
  }

  loadMore(): void {
    if (!this.loading && !store.state.record.done) this.#ask({ pageNum: this.pageNum + 1 });
  }

  stop(): void {
    this.#run.cancel();
    this.#searches.stop();
    store.action.record.clear();
  }

  #clear(): void {
    this.#toTop();
    store.action.record.clear();
  }

  #ask(fields: Partial<RecordSearch>): void {
    // Drops the answer to the previous search.
    this.#searches.start();
    this.#set({ ...fields, loading: true, hasFailed: false });
    this.#run();
  }

  async #query(): Promise<void> {
    const counts = this.#searches.join();
    const { keyword, pageNum, msgType, fromUsers, startTime, finishTime } = this;
    const { id: sessionId, type: sessionType } = this.#session;
    const { query, searchAggsByDate } = store.action.record;
    // Asks only once, until another text or type has emptied the store.
    void searchAggsByDate({ keyword: '', object_type: sessionType, object_id: sessionId });
    const end = await query({
      sessionId,
      sessionType,
      keyword,
      pageNum,
      msgType,
      fromUid: fromUsers.map(({ uid }) => uid).join(),
      startTime,
      finishTime,
    });
    if (!counts()) return;
    const hasFailed = end === 'failed';
    // The page that didn't come is asked for again.
    this.#set({ loading: false, hasFailed, pageNum: Math.max(0, pageNum - Number(hasFailed)) });
    if (pageNum === 0 && end !== 'ignore') this.#toTop();
  }

  #set(fields: Partial<RecordSearch>): void {
    runInAction(() => Object.assign(this, fields));
  }
}
