import { uniqBy } from 'lodash-es';
import { action, runInAction } from 'mobx';
import { isResSuccess } from '../../../shared/answer';
import type { Latest } from '../../../shared/latest';
import { list, number, type Rec, record, text } from '../../../shared/read';
import { inDesktop } from '../../desktop';
import { io } from '../../io';
import { isUnanswered } from '../../reason';
import {
  appOf,
  articlesOf,
  conversationOf,
  entryOf,
  fileOf,
  hitsOf,
  type SearchEntry,
} from './entries';
import { type BucketName, emptyBucket, type SearchBucket, type SearchState } from './state';

const PAGE_SIZE = 20;
const FILES = '13';
const ACCOUNT = 1;
const MINI_APP = 4;

interface Page {
  page?: number;
}

/** A conversation whose messages are wanted, all of them. */
interface Detail extends Page {
  id: string;
  data: SearchEntry;
}

type IdOf = (entry: SearchEntry) => string | undefined;
const conversationId: IdOf = ({ gid, uid }) => gid ?? uid;
const messageId: IdOf = ({ svr_msg_id }) => svr_msg_id;

/** What the server finds, filed by kind. Of `searches` only the newest gets anything filed. */
export function results(state: SearchState, searches: Latest) {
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

  async function ask(
    names: readonly BucketName[],
    request: Promise<Rec>,
    take: (answer: Rec) => void,
  ): Promise<Rec> {
    runInAction(() => Object.assign(state, { loading: true, done: false }));
    const counts = searches.join();
    const answer = await request;
    runInAction(() => {
      state.loading = false;
      if (!counts()) return;
      if (isUnanswered(answer)) state.failed = true;
      for (const name of names) if (state[name].isOld) state[name] = emptyBucket;
      take(answer);
    });
    return answer;
  }

  const range = (page: number) => ({
    keyword: state.keyword,
    from: page * PAGE_SIZE,
    size: PAGE_SIZE,
  });
  const plain = (page: number) => ({ ...range(page), dontReqAvatarUrl: true });

  /** People and groups: the server says itself when a further page brings nothing new. */
  const takePeers = (name: BucketName, page: number, idOf: IdOf) => (answer: Rec) => {
    if (!isResSuccess(answer)) return;
    const { total, is_get_cloud } = record(answer.datas);
    const hits = hitsOf(answer.datas);
    const noMore = hits.length < PAGE_SIZE || (page > 0 && text(is_get_cloud) === '1');
    file(name, page, hits, idOf, { noMore, ...(page === 0 && { total: number(total) }) });
  };

  /** Messages: here a search that fails ends the list. */
  const takeMessages =
    (name: BucketName, page: number, read: (hit: unknown) => SearchEntry, idOf: IdOf) =>
    (answer: Rec) => {
      const hits = list(record(answer.datas).hits).map(read);
      if (hits.length > 0) {
        file(name, page, hits, idOf, { total: hits.length });
        return;
      }
      change(name, { noMore: true });
      state.done = true;
    };

  const takeDetail =
    ({ page = 0, data }: Detail) =>
    (answer: Rec) => {
      if (isResSuccess(answer)) msgDetailResult(answer.datas, page, data);
    };

  const msgDetailResult = action(
    '设置消息记录详情',
    (datas: unknown, page: number, data: SearchEntry): void => {
      const first = page === 0 && { total: number(record(datas).total), data };
      file('searchMsgDetail', page, hitsOf(datas), messageId, { ...first });
    },
  );

  function takeApps(answer: Rec): void {
    if (!isResSuccess(answer)) return;
    const apps = list(record(answer.datas).hits).map(appOf);
    const of = (kind: number) => apps.filter(({ extend_type }) => Number(extend_type) === kind);
    const accounts = uniqBy(of(ACCOUNT), 'app_id');
    const isAccount = (id?: string) => accounts.some(({ app_id }) => app_id === id);
    const minis = inDesktop(() => of(MINI_APP).filter(({ app_id }) => !isAccount(app_id))) ?? [];
    change('searchApp', { noMore: true, page: 0, total: accounts.length, list: accounts });
    change('searchMini', { noMore: true, page: 0, total: minis.length, list: minis });
    state.done = true;
  }

  const setOpenAppId = action('设置要查看全部文章的公众号', (id: string | 0 = 0): void => {
    state.currAppId = id;
  });

  /** Public accounts, each with the first of its articles that were found. */
  const takeAccounts = (page: number) => (answer: Rec) => {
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
  };

  /** More articles of one of them. */
  const takeArticles = (app_id: string, page: number) => (answer: Rec) => {
    state.done = true;
    const [account] = list(answer.datas);
    const articles = articlesOf(account);
    const entries = state.searchAppMsg.list.map((entry) =>
      entry.app_id === app_id
        ? {
            ...entry,
            list: uniqBy([...(entry.list ?? []), ...articles], 'msgid'),
            page,
            noMore: articles.length < PAGE_SIZE,
          }
        : entry,
    );
    change('searchAppMsg', { list: entries });
  };

  return {
    getSearchUser: action('搜素联系人', ({ page = 0 }: Page = {}) =>
      ask(
        ['searchUser'],
        io.search.GoSearchContacts(plain(page)),
        takePeers('searchUser', page, ({ uid }) => uid),
      ),
    ),
    getSearchGroup: action('搜索群聊', ({ page = 0 }: Page = {}) =>
      ask(
        ['searchGroup'],
        io.search.GoSearchGroup({ ...plain(page), search_public: '1' }),
        takePeers('searchGroup', page, ({ gid }) => gid),
      ),
    ),
    getSearchMsg: action('搜索聊天记录', ({ page = 0 }: Page = {}) =>
      ask(
        ['searchMsg'],
        io.search.GoSearchMsgAggs({ ...plain(page), part_size: state.searchSize }),
        takeMessages('searchMsg', page, conversationOf, conversationId),
      ),
    ),
    getFileMsgs: action(
      '按消息类型搜索聊天记录',
      ({ page = 0, msg_type = FILES }: Page & { msg_type?: string } = {}) =>
        ask(
          ['v1FileMsgs'],
          io.search.GoV1SearchMsg({ ...range(page), msg_type }),
          takeMessages('v1FileMsgs', page, fileOf, messageId),
        ),
    ),
    getSearchApp: action('搜素公众号', () =>
      ask(['searchApp', 'searchMini'], io.search.GoSearchApp({ keyword: state.keyword }), takeApps),
    ),
    setOpenAppId,
    getSearchAppMsg: action(
      '搜素公众号文章',
      ({ page = 0, app_id }: Page & { app_id?: string } = {}) => {
        if (app_id) setOpenAppId(app_id);
        const part = app_id ? { app_id } : { part_size: state.searchSize };
        const request = io.search.GoSearchAppMsg({ ...range(page), ...part });
        return ask(
          ['searchAppMsg'],
          request,
          app_id ? takeArticles(app_id, page) : takeAccounts(page),
        );
      },
    ),
    getSearchMsgSingle: action('搜索单人消息记录', (detail: Detail) =>
      ask(
        ['searchMsgDetail'],
        io.search.GoSearchSingleMsg({ ...plain(detail.page ?? 0), to_uid: detail.id }),
        takeDetail(detail),
      ),
    ),
    getSearchMsgGroup: action('搜索群消息记录', (detail: Detail) =>
      ask(
        ['searchMsgDetail'],
        io.search.GoSearchGroupMsg({ ...plain(detail.page ?? 0), gid: detail.id }),
        takeDetail(detail),
      ),
    ),
    msgDetailResult,
    resetMsgDetail: action('重置消息记录详情', (): void => {
      state.searchMsgDetail = emptyBucket;
    }),
  };
}

export type Results = ReturnType<typeof results>;
