import { uniqBy } from 'lodash-es';
import { action } from 'mobx';
import { isResSuccess } from '../../../shared/answers/answer';
import { list, number, type Rec, record, text } from '../../../shared/values/read';
import { inDesktop } from '../../desktop';
import { appOf, articlesOf, entryOf, hitsOf, type SearchEntry } from './entries';
import type { BucketName, SearchBucket, SearchState } from './state';

export const PAGE_SIZE = 20;
const ACCOUNT = 1;
const MINI_APP = 4;

type IdOf = (entry: SearchEntry) => string | undefined;
type Take = (answer: Rec) => void;

/** Puts what the server has found into the buckets, page by page. */
export function filing(state: SearchState) {
  const change = (name: BucketName, fields: Partial<SearchBucket>): void => {
    state[name] = { ...state[name], ...fields };
  };

  /** Puts a page behind those that are there. What comes twice stays where it was. */
  const file = (
    name: BucketName,
    page: number,
    hits: SearchEntry[],
    idOf: IdOf,
    fields: Partial<SearchBucket> = {},
  ): void => {
    const known = page > 0 ? state[name].list : [];
    const noMore = hits.length < PAGE_SIZE;
    change(name, { noMore, page, list: uniqBy([...known, ...hits], idOf), ...fields });
    state.done = true;
  };

  /**
   * Answers whether the search succeeded. If not, the screen must not say that nothing was found.
   */
  const hasFound = (answer: Rec): boolean => {
    if (!isResSuccess(answer)) state.failed = true;
    return isResSuccess(answer);
  };

  const msgDetailResult = action(
    '设置消息记录详情',
    (datas: unknown, page: number, data: SearchEntry): void => {
      const first = page === 0 && { total: number(record(datas).total), data };
      file('searchMsgDetail', page, hitsOf(datas), ({ svr_msg_id }) => svr_msg_id, { ...first });
    },
  );

  return {
    msgDetailResult,

    /** People and groups: the server says itself when a further page brings nothing new. */
    peers:
      (name: BucketName, page: number, idOf: IdOf): Take =>
      (answer) => {
        if (!hasFound(answer)) return;
        const { total, is_get_cloud } = record(answer.datas);
        const hits = hitsOf(answer.datas);
        const noMore = hits.length < PAGE_SIZE || (page > 0 && text(is_get_cloud) === '1');
        file(name, page, hits, idOf, { noMore, ...(page === 0 && { total: number(total) }) });
      },

    /** Messages. A refused search counts as one that found nothing. */
    messages:
      (name: BucketName, page: number, read: (hit: unknown) => SearchEntry, idOf: IdOf): Take =>
      (answer) => {
        const hits = list(record(answer.datas).hits).map(read);
        if (hits.length > 0) {
          file(name, page, hits, idOf, { total: hits.length });
          return;
        }
        change(name, { noMore: true });
        state.done = true;
      },

    detail:
      (page: number, data: SearchEntry): Take =>
      (answer) => {
        if (isResSuccess(answer)) msgDetailResult(answer.datas, page, data);
      },

    apps: (answer: Rec): void => {
      if (!hasFound(answer)) return;
      const apps = list(record(answer.datas).hits).map(appOf);
      const of = (kind: number) => apps.filter(({ extend_type }) => Number(extend_type) === kind);
      const accounts = uniqBy(of(ACCOUNT), 'app_id');
      const isAccount = (id?: string) => accounts.some(({ app_id }) => app_id === id);
      const minis = inDesktop(() => of(MINI_APP).filter(({ app_id }) => !isAccount(app_id))) ?? [];
      change('searchApp', { noMore: true, page: 0, total: accounts.length, list: accounts });
      change('searchMini', { noMore: true, page: 0, total: minis.length, list: minis });
      state.done = true;
    },

    /** Public accounts, each with the first of its articles that were found. */
    accounts:
      (page: number): Take =>
      (answer) => {
        state.done = true;
        const { list: known } = state.searchAppMsg;
        const found = list(answer.datas).map((hit): SearchEntry => {
          const articles = articlesOf(hit);
          const { content, msgbody, msgid } = articles[0] ?? entryOf({});
          const first = { ...appOf(hit), content, msgbody, msgid };
          return { ...first, list: articles, noMore: false, page, inSelectIndex: -1 };
        });
        const entries = uniqBy([...known, ...found], 'app_id');
        const noMore = entries.length < PAGE_SIZE || entries.length === known.length;
        change('searchAppMsg', { noMore, page, total: entries.length, list: entries });
      },

    /** More articles of one of them. */
    articles:
      (app_id: string, page: number): Take =>
      (answer) => {
        state.done = true;
        const [account] = list(answer.datas);
        const found = articlesOf(account);
        const noMore = found.length < PAGE_SIZE;
        const grown = (entry: SearchEntry): SearchEntry => {
          const articles = uniqBy([...(entry.list ?? []), ...found], 'msgid');
          return { ...entry, list: articles, page, noMore };
        };
        change('searchAppMsg', {
          list: state.searchAppMsg.list.map((entry) =>
            entry.app_id === app_id ? grown(entry) : entry,
          ),
        });
      },
  };
}
