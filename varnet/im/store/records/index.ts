/*
 * Searches old messages of a conversation page by page and counts them by day, with the results
 * going into the shared record state. A query runs through load, which asks the server, drops an
 * overtaken answer and hands a good one to take, where raw hits become list entries. Pages have to
 * be asked for in rising order from 0, because take appends whatever comes after the first. The
 * promise tells only how a load ended; the messages themselves are found in the state.
 */
import { action } from 'mobx';
import { isResSuccess, reasonOf } from '../../../shared/answers/answer';
import { Latest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { bodyOf, readBody } from '../../../shared/messages';
import { loginText } from '../../../shared/page';
import { getCurrTs } from '../../../shared/shared-utils';
import { list, number, type Rec, record, text } from '../../../shared/values/read';
import { requestTip } from '../../../shared/widgets/request-tip';
import { io } from '../io';
import { signed } from '../signed';
import { type RecordSearch, search } from './search';
import type { RecordHit, RecordState } from './state';

export type { RecordSearch } from './search';
export type { RecordHit } from './state';

const PAGE = 20;

interface RecordQuery
  extends Pick<RecordSearch, 'sessionId' | 'sessionType' | 'keyword' | 'msgType' | 'fromUid'> {
  /** From 0. */
  pageNum: number;
  /**
   * Null, 0 or absent puts no lower bound: search sends 0.
   */
  startTime?: number | null;
  /**
   * Null, 0 or absent means up to the moment of the request.
   */
  finishTime?: number | null;
}

/** "ignore" if the same was asked for before, or something newer since. */
type QueryEnd = 'ignore' | 'failed' | undefined;

/**
 * Gives an array so that flatMap can drop a hit without a body.
 */
function readHit(value: unknown): RecordHit[] {
  const { svr_msg_id, send_time, from_uid, to_uid, to_gid, msg_body, highlight } = record(value);
  if (!msg_body) return [];
  const fromId = text(from_uid) ?? '';
  // What nobody can read keeps its place, as a message of an unknown kind.
  const { msg } = signed({ fromId, msg: bodyOf(text(msg_body)) ?? readBody(msg_body) });
  return [
    {
      svr_msg_id: text(svr_msg_id) ?? '',
      send_time: text(send_time) ?? '',
      from_uid: fromId,
      to_uid: text(to_uid),
      to_gid: text(to_gid),
      msg_body: msg,
      highlight: record(highlight),
    },
  ];
}

/** Finds old messages of a conversation. */
export function recordActions({ record: state }: { record: RecordState }) {
  // Kept apart from the counts, so that loading a page doesn't overtake a count by day.
  const queries = new Latest(() => loginText('uid'));
  const counts = new Latest(() => loginText('uid'));
  // Stays after a success, so a page already loaded isn't asked for twice in a row.
  let last: { key: string; done: Promise<QueryEnd> } | undefined;
  let lastCount = '';

  // Page 0 replaces the list. With a total of 45, pages of 20, 20 and 5 end the search at the
  // third.
  const take = action((datas: Rec, pageNum: number): void => {
    const hits = list(datas.hits);
    state.list = [...(pageNum === 0 ? [] : state.list), ...hits.flatMap(readHit)];
    state.total = number(datas.total);
    // Messages that can't be read count on the server alone: an empty page is the end in any case.
    state.done = hits.length === 0 || state.list.length === state.total;
  });

  async function load({ pageNum, ...query }: RecordQuery): Promise<QueryEnd> {
    const isNewest = queries.start();
    const answer = await search({ ...query, offset: PAGE * pageNum, size: PAGE });
    // By now "last" belongs to the newer query, so it must stay untouched.
    if (!isNewest()) return 'ignore';
    if (isResSuccess(answer)) {
      if (answer.datas) take(record(answer.datas), pageNum);
      return undefined;
    }
    // After a failure, the same can be asked for again.
    last = undefined;
    const errMsg = reasonOf(answer) || getText('records.unknown', '未知异常');
    // An unreachable server ends here too, since search turns a rejection into an answer with an
    // error code.
    requestTip.show({ errCode: text(answer.err_code), errMsg });
    return 'failed';
  }

  const clear = action('重置数据', (): void => {
    last = undefined;
    lastCount = '';
    queries.stop();
    counts.stop();
    state.list = [];
    state.done = false;
    state.dateCount.clear();
  });

  return {
    init: clear,
    clear,
    search,

    /** Loads a page of what is searched for. */
    query: action((query: RecordQuery): Promise<QueryEnd> => {
      const key = JSON.stringify(query);
      // If the same page is being loaded, waits for it instead of asking again.
      if (last?.key === key) return last.done.then(() => 'ignore');
      if (query.pageNum === 0) {
        state.done = false;
        state.list = [];
      }
      // A failing load resets "last" only after its await, hence after this assignment.
      last = { key, done: load(query) };
      return last.done;
    }),

    searchAggsByDate: action(
      '按日期聚合每日消息记录数',
      async (
        query: { keyword?: string; object_type?: string; object_id?: string } = {},
      ): Promise<void> => {
        // The span stays out of the key: its end is the current time, which would make equal
        // queries differ.
        const key = JSON.stringify(query);
        if (key === lastCount) return;
        lastCount = key;
        const span = { start_time: 0, finish_time: getCurrTs() };
        const answer: Promise<Rec> = io().search.GoSearchAggsByDate({ ...query, ...span });
        await counts.use(
          answer.catch((): Rec => ({})),
          action(({ datas }) => {
            const days = list(record(datas).hits).map(record);
            state.dateCount.replace(
              days.map(({ date_time, count }) => [text(date_time) ?? '', number(count)]),
            );
          }),
        );
      },
    ),
  };
}

export type RecordActions = ReturnType<typeof recordActions>;
