import { action, reaction } from 'mobx';
import { Latest } from '../../../shared/answers/latest';
import { main } from '../../../shared/page/event-names';
import { text } from '../../../shared/values/read';
import { event } from '../../event/bus';
import type { StoreState } from '..';
import type { SearchEntry } from './entries';
import { searchUserByAccount } from './find-by-account';
import { keywordHistory, storedKeywords } from './history';
import { openEntry } from './open-session';
import { results } from './results';
import { running } from './running';
import { selection } from './selection';
import { BUCKETS, emptyBucket, type SearchState, TABS } from './state';

export type { SearchEntry } from './entries';
export { type BucketName, SearchState, TABS, type TabName } from './state';

/** The search closes when its result has had time to open. */
const CLOSE_DELAY_MS = 300;

/** All that changes `SearchState`. */
export function searchActions(states: Pick<StoreState, 'search' | 'loginInfo'>) {
  const state = states.search;
  const { loginInfo } = states.loginInfo;
  const searches = new Latest(() => state.keyword);
  const history = keywordHistory(state);
  const found = results(state, searches);
  const selecting = selection(state);

  const setStatus = action('setStatus', (fields: Partial<SearchState>): void => {
    Object.assign(state, fields);
  });

  const empty = (): void => {
    for (const name of BUCKETS) state[name] = emptyBucket;
  };

  const init = action('数据初始化', (): void => {
    Object.assign(state, { done: false, failed: false, loading: false, value: '', keyword: '' });
    Object.assign(state, { currentTabKey: TABS.all, currAppId: 0 });
    state.historyKeywords = storedKeywords(text(loginInfo.get('uid')) ?? '');
    empty();
  });
  // Another user finds neither the words nor the results of the last one.
  reaction(() => loginInfo.get('uid'), init, { fireImmediately: true });

  const clearSearchResult = action('清空所有搜索结果值', (): void => {
    state.loading = false;
    state.currAppId = 0;
    empty();
  });

  const openSession = action('打开会话或打开小程序', (entry?: SearchEntry): void => {
    if (!entry) return;
    state.hasOpened = true;
    setTimeout(
      action(() => {
        history.addHistoryKeyWord(state.keyword);
        setStatus({ value: '', keyword: '', hasOpened: false });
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
    ...running(state, searches, found, selecting),
    ...found,
    ...selecting,
    searchUserByAccount,
    setStatus,
    openSession,
    destroy: action('销毁', init),
  };
}

export type SearchAction = ReturnType<typeof searchActions>;
