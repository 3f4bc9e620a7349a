/*
 * Holds the operations on the navigation column: finding and changing items, opening one, and
 * counting badges. Items are never changed in place; a changed one takes the place of the old
 * record in its list, and the lists live in the shared state. Badge setters go through setNavByKey
 * and then bring the dock and tray up to date. Opening an item other than the messages also closes
 * what belongs to the chat.
 */
import { action } from 'mobx';
import settings from '../../../../settings.json';
import { contactKey, messageKey, vantryKey } from '../../../shared/app-config';
import { main } from '../../../shared/page/event-names';
import { inDesktop } from '../../desktop';
import { event } from '../../event/bus';
import { firstAddress } from '../login-info/addresses';
import type { MsgTrainAction } from '../msg-train';
import { PAGE_FLAGS, vantryPage } from './built-in-navs';
import type { NavItem } from './nav-item';
import type { MainInfoState, NavOptions } from './state';

/**
 * The highest total that is shown as a number: 99 stays 99, 100 becomes 99+.
 */
const MOST_SHOWN = 99;

/** The navigation column: its items, which one is open, and their badges. */
export function navigation(state: MainInfoState, train: Pick<MsgTrainAction, 'close'>) {
  // Built-in items are searched first, so one of them wins if an app has the same key.
  const getNavByKey = (key: string): NavItem | undefined =>
    state.mainNavs.find((item) => item.key === key) ??
    state.centerNavs.find((item) => item.key === key);

  /** Replaces the item by one with these fields. */
  function change(item: NavItem, fields: Partial<NavItem>): void {
    // The item is found by identity, so it must be the record that the state holds now. With an
    // outdated record nothing would change.
    const replaced = (items: readonly NavItem[]) =>
      items.map((one) => (one === item ? { ...item, ...fields } : one));
    if (state.mainNavs.includes(item)) state.mainNavs = replaced(state.mainNavs);
    else state.centerNavs = replaced(state.centerNavs);
  }

  const setNavByKey = action(
    '通过指定的导航项 key ，更新导航项对象',
    (key: string, props: Partial<NavItem>): boolean => {
      const item = getNavByKey(key);
      if (!item) return false;
      const isRedDot = Boolean(props.isRedDot ?? item.isRedDot);
      // A mark other than 0 switches the badge on and keeps the present kind, dot or number. The
      // given fields come last and win over both.
      change(item, { ...(props.mark && { showBadge: true, isRedDot }), ...props });
      return true;
    },
  );

  /** Dots count nothing, and an app that stands for a built-in item leaves the counting to it. */
  const getNavsTotalMarkNum = (asText = false): number | string => {
    const total = [...state.mainNavs, ...state.centerNavs]
      .filter((item) => !item.isRedDot && !item.bindKey)
      .reduce((sum, item) => sum + (Number(item.mark) || 0), 0);
    return asText && total > MOST_SHOWN ? `${MOST_SHOWN}+` : total;
  };

  /** Shows the total on the dock and the tray icon. */
  const updateTotalMark = (): void => {
    void inDesktop((host) => {
      const total = getNavsTotalMarkNum(true);
      void host.updateDock(total);
      void host.updateTray(total);
    });
  };

  const setNavMarkNum = action(
    '设置目标Nav的mark数',
    (mark: unknown = 0, key = '', isRedDot?: boolean) => {
      // The field is left out when no kind is given. Passing it as undefined would overwrite the
      // item's own value.
      const props = typeof isRedDot === 'boolean' ? { isRedDot } : {};
      // An unknown key changes nothing, so dock and tray are left alone too.
      if (setNavByKey(key, { mark: Number(mark) || 0, ...props })) updateTotalMark();
    },
  );

  const closeImModals = (): void => {
    train.close();
    event.emit(main.searchView, false);
    event.emit('hideRightMenus');
    event.emit('hideEmoBox');
  };

  const setCurrent = action('设置当前选中', (key: string, opts: NavOptions = {}) => {
    // Always a new record, so that opening the same item again is noticed.
    state.currNav = { key, opts: { ...opts } };
    const item = getNavByKey(key);
    // Only items with a module have init at all, and setting it to true asks for the module to
    // load. Opening the contacts also clears their mark.
    if (item?.init !== undefined)
      change(item, { init: true, ...(key === contactKey && { mark: 0 }) });
    if (key !== messageKey) closeImModals();
  });

  const getVantryNav = (): NavItem | undefined => getNavByKey(vantryKey);

  return {
    getNavByKey,
    setNavByKey,
    getVantryNav,

    setVantryNavUrl: action((loginInfo: ReadonlyMap<string, unknown>) => {
      // With either page flag the item keeps the address that it already has.
      if (PAGE_FLAGS.vantryTest || PAGE_FLAGS.vantryDev) return;
      const server = firstAddress(loginInfo.get('addrConf'), 'web_client');
      // A page loaded from a file has no host, so the server from the settings stands in. It is
      // used only if the login info names no web_client address.
      const ownOrigin = location.host ? location.origin : settings.vantryServer;
      setNavByKey(vantryKey, { url: vantryPage(`${server || ownOrigin}/fed/web-vantry`) });
    }),

    setCurrent,
    setCurrent2Msg: (opts?: NavOptions): void => setCurrent(messageKey, opts),
    setCurrent2Contact: (opts?: NavOptions): void => setCurrent(contactKey, opts),
    currNavIsMsg: (): boolean => state.currNav.key === messageKey,
    closeImModals,

    getNavsTotalMarkNum,
    updateTotalMark,
    setNavMarkNum,
    setMarkNumber: action('设置 message Tab 的mark数', (count: unknown = 0) =>
      setNavMarkNum(count, messageKey),
    ),
    setVantryMarkNumber: action(
      '设置 vantry Tab 的mark数',
      (count: unknown = 0, isRedDot = false) => setNavMarkNum(count, vantryKey, isRedDot),
    ),

    setIsInactive: action('设置当前IM是否处于非活跃状态', (value = false) => {
      state.isInactive = value;
    }),

    searchView: action('开启搜索', (value: boolean | string = false) => {
      state.searchView = value;
    }),
  };
}

export type Navigation = ReturnType<typeof navigation>;
