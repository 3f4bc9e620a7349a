import { action, runInAction } from 'mobx';
import { main } from '../../../shared/event-names';
import { Latest } from '../../../shared/latest';
import { event } from '../../event/bus';
import type { StoreState } from '..';
import type { SearchEntry } from './entries';
import { searchUserByAccount } from './find-by-account';
import { keywordHistory, storedKeywords } from './history';
import { openEntry } from './open-session';
import { results } from './results';
import { selection } from './selection';
import {
  BUCKETS,
  type BucketName,
  emptyBucket,
  type SearchState,
  TABS,
  type TabName,
} from './state';

export type { SearchEntry } from './entries';
export { type BucketName, type SearchBucket, SearchState, TABS, type TabName } from './state';

/** The search closes when its result has had time to open. */
const CLOSE_DELAY_MS = 300;

export interface SearchWish {
  tabKey?: TabName;
  tabId?: string;
  /** Another page of the search that is there; without it a new one begins. */
  page?: number;
}

const tabOf = (key: string): TabName =>
  (Object.keys(TABS) as TabName[]).find((name) => TABS[name] === key) ?? 'all';

/** All that changes `SearchState`. */
export function searchActions(states: Pick<StoreState, 'search' | 'loginInfo'>) {
  const state = states.search;
  const { loginInfo } = states.loginInfo;
  const searches = new Latest(() => state.keyword);
  const history = keywordHistory(state);
  const found = results(state, searches);
  const { hoverSearchItem } = selection(state);

  const setStatus = action('setStatus', (fields: Partial<SearchState>): void => {
    Object.assign(state, fields);
  });

  const empty = (): void => {
    for (const name of BUCKETS) state[name] = emptyBucket;
  };

  const init = action('数据初始化', (): void => {
    Object.assign(state, { done: false, failed: false, loading: false, value: '', keyword: '' });
    state.currentTabKey = TABS.all;
    state.historyKeywords = storedKeywords();
    empty();
  });
  init();

  const clearSearchResult = action('清空所有搜索结果值', (): void => {
    state.loading = false;
    state.currAppId = 0;
    empty();
  });

  const setCurrent = action('设置当前所在位置', (key: string): void => {
    state.currentTabKey = key;
  });

  type Step = [get: (page: { page: number }) => Promise<unknown>, name: BucketName, sub?: number];
  const user: Step = [found.getSearchUser, 'searchUser'];
  const group: Step = [found.getSearchGroup, 'searchGroup'];
  const app: Step = [found.getSearchApp, 'searchApp'];
  /** In their own tabs the messages of a conversation are rows themselves. */
  const plans: Record<TabName, Step[]> = {
    all: [
      user,
      group,
      [found.getSearchMsg, 'searchMsg'],
      app,
      [found.getSearchAppMsg, 'searchAppMsg'],
    ],
    user: [user],
    group: [group],
    msg: [[found.getSearchMsg, 'searchMsg', 0]],
    v1msg: [[found.getFileMsgs, 'v1FileMsgs']],
    app: [app],
    appmsg: [[found.getSearchAppMsg, 'searchAppMsg', 0]],
  };

  /** Searches one kind after the other, and selects the first hit of all. */
  async function triggerSearch({ tabKey, tabId, page }: SearchWish = {}): Promise<void> {
    const tab = tabId ?? (tabKey && TABS[tabKey]);
    if (tab) setCurrent(tab);
    if (!state.keyword) return;

    const isNew = page === undefined;
    const counts = isNew ? searches.start() : searches.join();
    runInAction(() => Object.assign(state, { done: false, failed: false }));
    if (isNew) clearSearchResult();
    let selects = !page;
    for (const [get, name, sub] of plans[tabOf(state.currentTabKey)]) {
      await get({ page: page ?? 0 });
      if (!counts()) return;
      if (selects && hoverSearchItem(name, 0, sub)) selects = false;
    }
  }

  const openSession = action('打开会话或打开小程序', (entry?: SearchEntry): void => {
    if (!entry) return;
    setTimeout(
      action(() => {
        history.addHistoryKeyWord(state.keyword);
        setStatus({ value: '', keyword: '' });
        clearSearchResult();
        event.emit(main.searchView, false);
      }),
      CLOSE_DELAY_MS,
    );
    openEntry(entry, String(loginInfo.get('uid') ?? ''));
  });

  return {
    state,
    loginInfo,
    init,
    ...history,
    clearSearchResult,
    setCurrent,
    triggerSearch,
    ...found,
    searchUserByAccount,
    setStatus,
    hoverSearchItem,
    openSession,
    destroy: action('销毁', init),
  };
}

export type SearchAction = ReturnType<typeof searchActions>;
