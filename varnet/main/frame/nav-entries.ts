import type { MainInfoState, NavItem } from '../store/main-info';

/** An item as the column draws it. */
export interface NavEntry {
  item: NavItem;
  active: boolean;
  mark: number;
  needsBadge: boolean;
  showsNumber: boolean;
  onDoubleClick?: () => void;
}

function mainEntry(item: NavItem, state: MainInfoState): NavEntry {
  const { key, opts } = state.currNav;
  return {
    item,
    active: key === item.key && !opts.tabappid,
    mark: item.mark,
    needsBadge: !item.isRedDot || state.vantryRedDot,
    showsNumber: !item.isRedDot,
    onDoubleClick: item.onDoubleClick,
  };
}

function isCloudActive(item: NavItem, { currNav }: MainInfoState): boolean {
  if (currNav.key === item.key) return true;
  if (currNav.opts.tabappid) return currNav.opts.tabappid === item.key;
  return Boolean(item.bindKey && currNav.key && item.bindKey === currNav.key);
}

function cloudEntry(item: NavItem, state: MainInfoState): NavEntry {
  const bound = item.bindKey ? state.mainNavs.find(({ key }) => key === item.bindKey) : undefined;
  return {
    item,
    active: isCloudActive(item, state),
    mark: item.bindKey ? (bound?.mark ?? 0) : item.mark,
    needsBadge: bound ? true : Boolean(item.showBadge),
    showsNumber: !(bound ?? item).isRedDot,
    onDoubleClick: item.onDoubleClick ?? bound?.onDoubleClick,
  };
}

export interface NavLayout {
  /** What stands on the column. */
  head: NavEntry[];
  /**
   * The "more" list: `resident` has no room on the column, `others` were taken off it by the user.
   */
  resident: NavEntry[];
  others: NavEntry[];
}

/** Shares the items between the column, which holds `room` of them, and the "more" list. */
export function layoutNavs(state: MainInfoState, room: number): NavLayout {
  const entries = new Map<string, NavEntry>();
  for (const item of state.centerNavs) entries.set(item.key, cloudEntry(item, state));
  for (const item of state.mainNavs) if (item.show) entries.set(item.key, mainEntry(item, state));
  const layout: NavLayout = { head: [], resident: [], others: [] };
  for (const key of state.navConfs.sortArr) {
    const entry = entries.get(key);
    if (!entry) continue;
    if (state.navConfs.hideConf[key]) layout.others.push(entry);
    else if (layout.head.length < room) layout.head.push(entry);
    else layout.resident.push(entry);
  }
  return layout;
}

/** One badge for all that is out of sight: a sum, or a dot where nothing counts. */
export function badgeOf(entries: NavEntry[]): { num: number; showNum: boolean } {
  const marked = entries.filter(({ mark, needsBadge }) => mark && needsBadge);
  if (marked.length === 0) return { num: 0, showNum: false };
  const counted = marked.filter(({ showsNumber }) => showsNumber);
  const sum = counted.reduce((total, { mark }) => total + (Number(mark) || 0), 0);
  return { num: sum || 1, showNum: counted.length > 0 };
}

/** How many items fit into the height; one less when the "more" item is needed. */
export function roomFor(sizes: { items: number; itemHeight: number; free: number }): number {
  const { items, itemHeight, free } = sizes;
  const fitting = Math.max(1, Math.floor(free / itemHeight));
  return items <= fitting ? items : fitting - 1;
}
