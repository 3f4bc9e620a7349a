/*
 * Turns the organisation's app list into items of the navigation column, fits them into the user's
 * own order, keeps their badges current and opens the first tab after a login. Both ways in,
 * setCloudNavs and renewCloudNavs, end in putNavs, which writes centerNavs, mainNavs and navConfs
 * in one action and then has the badges asked for. Only setCloudNavs reads the stored order first
 * and opens a tab afterwards. Marks live on the items themselves, so each new list takes them over
 * from the centerNavs it replaces.
 */
import { without } from 'lodash-es';
import { action, runInAction } from 'mobx';
import ondrel from 'ondrel';
import { afterList } from '../../../shared/answers/after-list';
import { isLost } from '../../../shared/answers/answer';
import { idleHands } from '../../../shared/answers/free-hands';
import { freshAnswers } from '../../../shared/answers/fresh-answers';
import { renewal } from '../../../shared/answers/renewal';
import { wait } from '../../../shared/answers/wait';
import { tellAppHosts } from '../../../shared/apps/app-hosts';
import type { Rec } from '../../../shared/values/read';
import { requestTip } from '../../../shared/widgets/request-tip';
import { io } from '../../io';
import { favoritesItem, PAGE_FLAGS } from './built-in-navs';
import { type CloudApp, cloudItem } from './cloud-item';
import type { LoginPromise } from './login-promise';
import type { NavConfActions } from './nav-confs';
import type { NavItem } from './nav-item';
import { mergeOrder } from './nav-order';
import type { Navigation } from './navigation';
import type { MainInfoState, NavConfs } from './state';
import type { WebApps } from './web-apps';

const FIRST_TAB_DELAY = 1000;

interface Neighbours {
  navs: Navigation;
  confs: NavConfActions;
  webApps: WebApps;
  login: LoginPromise;
}

/** The organisation's apps in the navigation column. */
export function cloudNavs(state: MainInfoState, { navs, confs, webApps, login }: Neighbours) {
  // The first putNavs settles the promise, even if it has no list; later calls of the resolver do
  // nothing.
  let _navInitResolve = (): void => {};
  const _navInitPromise = new Promise<void>((resolve) => {
    _navInitResolve = resolve;
  });

  // Gives an array so that flatMap drops an app for which cloudItem builds nothing.
  function navOf(app: CloudApp, index: number): NavItem[] {
    const built = cloudItem(app, index, navs.getVantryNav()?.url);
    if (!built) return [];
    const { item, fault } = built;
    const onClick = (): void => {
      // An app with a fault keeps its place in the column; a click then shows the message instead
      // of opening it.
      if (fault) requestTip.show({ errMsg: fault, errStatus: 'error' });
      else void webApps.openH5AppWebView(item);
    };
    if (!item.isVantryNsApp) return [{ ...item, onClick }];
    const onDoubleClick = (): void => {
      // Read at the double click, not when the item is built, so a changed setting counts at once.
      const needOpen = state.dbclkMsgNavOpenSes;
      webApps.openH5AppById(item.key, { byImNavDoubleClick: true, needOpen });
    };
    return [{ ...item, onClick, onDoubleClick }];
  }

  /** An app that stands for a built-in item shows that item's badge. */
  function bound(item: NavItem): NavItem {
    const builtIn = item.bindKey && navs.getNavByKey(item.bindKey);
    if (!builtIn) return item;
    return { ...item, mark: builtIn.mark, isRedDot: builtIn.isRedDot, showBadge: true };
  }

  /** What an app has been told to count since counts on, as long as the organisation shows it the same way. */
  function counted(item: NavItem): NavItem {
    const before = state.centerNavs.find(({ key }) => key === item.key);
    // A mark of 0 isn't carried over. An old mark of 3 stays only if show_todo_num is the same in
    // both lists.
    if (!before?.mark || before.show_todo_num !== item.show_todo_num) return item;
    const { mark, isRedDot, showBadge } = before;
    return { ...item, mark, isRedDot, showBadge };
  }

  const badges = freshAnswers();

  /**
   * Callers have just heard that these badges may have changed, so answers to earlier requests are
   * out of date.
   */
  const askForBadges = async (ids: string[]): Promise<Rec> => {
    const app_id_list = ids.join(',');
    // Without ids no request goes out, and the renewal still gets an answer that counts as a
    // success.
    if (!app_id_list) return { err_code: ondrel.SUCCESS };
    badges.onNews(ids);
    const isOld = badges.since();
    const answer: Rec = await io.application.GoGetAppsBadge({ app_id_list });
    const { apps } = (answer.datas ?? {}) as { apps?: { id: string; badge: unknown }[] };
    for (const { id, badge } of apps ?? []) {
      // An app with news since this request is left to the later answer. A badge that isn't a
      // number counts as none: "5" gives 5, undefined gives 0.
      if (!isOld(id)) navs.setNavByKey(id, { mark: Number(badge) || 0 });
    }
    navs.updateTotalMark();
    return answer;
  };

  const badgeRenewal = renewal(
    'badges',
    () => askForBadges(state.centerNavs.flatMap((nav) => (nav.showBadge && nav.app_id) || [])),
    { isInView: true },
  );

  const getAppsBadge = async (ids: string[]): Promise<Rec> => {
    if (ids.length === 0) return {};
    const answer = await askForBadges(ids);
    if (isLost(answer)) badgeRenewal.soon();
    return answer;
  };

  /** Whoever is at work by then, or whose tab is to stay, isn't moved. Beside the team space there is nothing to do. */
  const openFirstNavTab = async (keepCurrent = false, isIdle = idleHands()): Promise<void> => {
    await login.promise;
    await wait(FIRST_TAB_DELAY);
    const current = navs.getNavByKey(state.currNav.key ?? '');
    // isIdle is made when the function is called but asked only here, so what the user does during
    // both waits counts.
    const isBusy = keepCurrent || !state.currNav.isFirst || !isIdle();
    if (current && isBusy && !PAGE_FLAGS.teamSpace) return;
    const { sortArr, hideConf } = state.navConfs;
    const items = sortArr
      .map((key) => navs.getNavByKey(key))
      .filter((item) => item !== undefined)
      .filter((item) => item.show !== false && item.onClick && !item.leadsOut);
    // Hidden items come first only if no other is left. With sortArr a, b, c and a hidden,
    // resident is b, c and others is a, so b is first and c may be opened beside it.
    const resident = items.filter(({ key }) => !hideConf[key]);
    const others = items.filter(({ key }) => hideConf[key]);
    const first = (PAGE_FLAGS.appsFirst && current) || resident[0] || others[0];
    for (const item of [...resident.slice(1), ...others.slice(1)]) {
      if (item.isVantryNsApp) item.onClick?.();
    }
    // Clicked after the items of the loop, so that none of them is opened on top of it.
    (PAGE_FLAGS.teamSpace ? navs.getVantryNav() : first)?.onClick?.();
  };

  /** Without a list, nobody knows which apps there are: what the user has made of their order stays. */
  const putNavs = (apps: unknown, stored: NavConfs): void => {
    // An empty array is a known list and empties the column; anything but an array means that the
    // list is unknown.
    const isKnown = Array.isArray(apps);
    const list: CloudApp[] = isKnown ? apps : [];
    tellAppHosts(list.map((app) => app?.info?.home_url));
    const items = list.flatMap((app, index) => (app ? navOf(app, index) : []));
    const order = mergeOrder(
      stored,
      state.mainNavs.map(({ key }) => key),
      isKnown ? items.map(({ key }) => key) : without(stored.sortArr, favoritesItem.key),
      items.find(({ bindKey }) => bindKey === 'contact')?.key,
    );
    // The new items are built while state.centerNavs still holds the old ones, which counted
    // needs. bound comes last, so a built-in item's badge wins over a carried one. The badge
    // renewal follows the assignment because it takes its ids from centerNavs.
    runInAction(() => {
      state.centerNavs = items.map(counted).map(bound);
      state.mainNavs = state.mainNavs.map((nav) => {
        // An item that an app has replaced still counts as offered. It has show false and
        // isReplaced true, so it comes back once no app binds its key.
        const isOffered = Boolean(nav.show || nav.isReplaced);
        const isReplaced = isOffered && items.some(({ bindKey }) => bindKey === nav.key);
        return { ...nav, show: isOffered && !isReplaced, isReplaced };
      });
      state.navConfs = order.confs;
      badgeRenewal.doubt();
      afterList(badgeRenewal.now);
      _navInitResolve();
      // An order made without a list is not stored.
      if (order.moved && isKnown) void confs.writeIdxDbNavConfs();
    });
  };

  return {
    _navInitPromise,
    _navInitResolve,
    badgeRenewal,
    getAppsBadge,
    openFirstNavTab,

    setCloudNavs: action(
      '缓存云控菜单项',
      async (apps: unknown, keepCurrent = false, isIdle = idleHands()) => {
        // The stored order has to be here before putNavs merges, or the merge would start from
        // what the state happens to hold.
        putNavs(apps, await confs.readIdxDbNavConfs());
        void openFirstNavTab(keepCurrent, isIdle);
      },
    ),

    /** Puts newer apps in the place of those that are here. The user stays where he is. */
    renewCloudNavs: (apps: unknown): void => putNavs(apps, state.navConfs),
  };
}

export type CloudNavs = ReturnType<typeof cloudNavs>;
