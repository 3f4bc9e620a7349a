import { action, runInAction } from 'mobx';
import type { Latest } from '../../../shared/answers/latest';
import type { Results } from './results';
import type { SearchSelection } from './selection';
import {
  BUCKETS,
  type BucketName,
  emptyBucket,
  type SearchState,
  TABS,
  type TabName,
} from './state';

/** How long the rows of the last search stand in for those to come: typing then brings no flicker. */
const STAND_IN_MS = 1000;

interface SearchWish {
  tabKey?: TabName;
  tabId?: string;
  /** Another page of the search that is there; without it a new one begins. */
  page?: number;
}

interface Step {
  get(page: { page: number }): Promise<unknown>;
  name: BucketName;
  /**
   * The first message within the conversation, for the tab that lists a conversation's messages as
   * rows.
   */
  sub?: number;
}

const tabOf = (key: string): TabName =>
  (Object.keys(TABS) as TabName[]).find((name) => TABS[name] === key) ?? 'all';

/** Which searches a tab needs, one after the other. */
function plansFor(found: Results): Record<TabName, Step[]> {
  const user = { get: found.getSearchUser, name: 'searchUser' } as const;
  const group = { get: found.getSearchGroup, name: 'searchGroup' } as const;
  const msg = { get: found.getSearchMsg, name: 'searchMsg' } as const;
  const app = { get: found.getSearchApp, name: 'searchApp' } as const;
  const appmsg = { get: found.getSearchAppMsg, name: 'searchAppMsg' } as const;
  return {
    all: [user, group, msg, app, appmsg],
    user: [user],
    group: [group],
    msg: [{ ...msg, sub: 0 }],
    v1msg: [{ get: found.getFileMsgs, name: 'v1FileMsgs' }],
    app: [app],
    appmsg: [{ ...appmsg, sub: 0 }],
  };
}

export function running(
  state: SearchState,
  searches: Latest,
  found: Results,
  { hoverSearchItem }: SearchSelection,
) {
  const plans = plansFor(found);

  const setCurrent = action('设置当前所在位置', (key: string): void => {
    state.currentTabKey = key;
  });

  const begin = action((steps: readonly Step[]): void => {
    const awaited = new Set<BucketName>(steps.map(({ name }) => name));
    if (awaited.has('searchApp')) awaited.add('searchMini');
    for (const name of BUCKETS) {
      state[name] = awaited.has(name) ? { ...state[name], isOld: true } : emptyBucket;
    }
    state.currAppId = 0;
  });

  const dropOld = action((): void => {
    for (const name of BUCKETS) if (state[name].isOld) state[name] = emptyBucket;
  });

  return {
    setCurrent,

    /** Searches for what the current tab shows, and selects the first hit of all. */
    triggerSearch: async ({ tabKey, tabId, page }: SearchWish = {}): Promise<void> => {
      const tab = tabId ?? (tabKey && TABS[tabKey]);
      if (tab) setCurrent(tab);
      if (!state.keyword) return;

      const steps = plans[tabOf(state.currentTabKey)];
      const isNew = page === undefined;
      const counts = isNew ? searches.start() : searches.join();
      runInAction(() => Object.assign(state, { done: false, failed: false }));
      if (isNew) {
        begin(steps);
        setTimeout(() => counts() && dropOld(), STAND_IN_MS);
      }
      let selects = !page;
      for (const { get, name, sub } of steps) {
        await get({ page: page ?? 0 });
        if (!counts()) return;
        if (selects && hoverSearchItem(name, 0, sub)) selects = false;
      }
    },
  };
}
