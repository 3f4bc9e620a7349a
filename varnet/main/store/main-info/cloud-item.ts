/*
 * Turns an app from the organisation's configuration into a navigation item. `cloudItem` copies
 * the app's fields, derives key, badge and link data, and settles team space links at once. For
 * the others it asks `faultOf` whether the app can open here: a fault travels with the item as
 * text to show, while "hidden" means no item at all. On the way, a meeting link leaves its mark on
 * `window`.
 */
import { packConfig } from '../../../shared/app-config';
import {
  getBindNavKeyByAwakeUrl,
  isVantryNsUrl,
  isWebViewActUrl,
  zoomRE,
  zxUrlRE,
} from '../../../shared/apps/awake-links';
import { getText } from '../../../shared/lang';
import { getParam } from '../../../shared/values/address';
import type { AppInfo, NavItem } from './nav-item';

declare global {
  interface Window {
    /** Set once the organisation offers meetings of the outside meeting client. */
    __zxAwakeMacZoomPermission?: boolean;
    __zxZoomAppId?: string;
  }
}

/** One of the organisation's apps, as the user's configuration lists it. */
export interface CloudApp {
  app_id?: string;
  title?: string;
  logo_url?: string;
  mark?: unknown;
  show_todo_num?: unknown;
  open_type?: number;
  token_expire_minutes?: number;
  info?: AppInfo;
}

export const awakeUrlOf = (info: AppInfo = {}): string | undefined =>
  packConfig.isWindows ? info.windows_awake : info.awake_mac;

const onlyInClient = (): string => getText('webApps.onlyInClient', '请在Pellin客户端使用');

/**
 * `Number` lets "2" and 2 count alike. A missing field becomes NaN and matches nothing.
 */
export const isAwakeApp = ({ type, need_awake }: AppInfo = {}): boolean =>
  Number(type) === 2 && Number(need_awake) === 1;

export const isMiniApp = ({ type, extend_type }: AppInfo = {}): boolean =>
  Number(type) === 3 && Number(extend_type) === 4;

const isWebApp = ({ type, need_awake }: AppInfo = {}): boolean =>
  Number(type) === 2 && Number(need_awake) === 0;

/** What keeps the app from opening, for the user to read; "hidden" when it gets no item at all. */
function faultOf(app: CloudApp, key: string): string | 'hidden' | undefined {
  const misconfigured = (missing: string) =>
    getText('webApps.incomplete', '应用“$0”配置错误，缺少$1', [app.title, missing]);
  // The logo is checked first, so an app with several mistakes reports this one.
  if (!app.logo_url) return misconfigured('logo_url');
  if (isAwakeApp(app.info)) return awakeFault(awakeUrlOf(app.info), key);
  if (isMiniApp(app.info)) return packConfig.isDesktop ? undefined : onlyInClient();
  if (isWebApp(app.info)) return app.info?.home_url ? undefined : misconfigured('home_url');
  return getText('webApps.odd', '未知的异常应用配置，无法打开');
}

/**
 * In the browser only links that act on a web view pass; others get the hint to use the client.
 */
function awakeFault(link: string | undefined, key: string): string | 'hidden' | undefined {
  if (!link || !zxUrlRE.test(link)) return 'hidden';
  if (!packConfig.isDesktop) return isWebViewActUrl(link) ? undefined : onlyInClient();
  // Reached in the desktop client only, and it remembers the app's key for later use.
  if (zoomRE.test(link)) {
    window.__zxAwakeMacZoomPermission = true;
    window.__zxZoomAppId = key;
  }
  return undefined;
}

/** Programs, mini apps and browser tabs have windows of their own. */
function leadsOut({ info, open_type }: CloudApp): boolean {
  if (isAwakeApp(info)) return !isWebViewActUrl(awakeUrlOf(info) ?? '');
  return isMiniApp(info) || Number(open_type) === 1;
}

interface CloudItem {
  item: NavItem;
  fault?: string;
}

export function cloudItem(app: CloudApp, index: number, vantryUrl?: string): CloudItem | undefined {
  // The position stands in for a missing id: the first app gets "0".
  const key = app.app_id || String(index);
  const link = awakeUrlOf(app.info);
  // 1 gives a red dot and a badge, 2 a badge alone; other values, or none, give neither.
  const todo = Number(app.show_todo_num);
  const item: NavItem = {
    ...app,
    key,
    title: app.title ?? '',
    bindKey: getBindNavKeyByAwakeUrl(link),
    mark: Number(app.mark) || 0,
    isRedDot: todo === 1,
    showBadge: todo === 1 || todo === 2,
    isVantryNsApp: isVantryNsUrl(link),
  };
  // Returns before `faultOf`, so a missing logo is no obstacle here.
  if (item.isVantryNsApp) {
    // The link's own parameters come last and win over the defaults.
    item.transParams = { isVantryNsApp: 1, appId: key, tabappid: key, ...getParam(link) };
    item.url = vantryUrl;
    item.open_type = 0;
    // A new object, so the `info` of the configuration keeps its type.
    item.info = { ...app.info, type: 1 };
    return { item };
  }
  const fault = faultOf(app, key);
  if (fault === 'hidden') return undefined;
  // An app with a fault counts as leading out too, whatever its type.
  item.leadsOut = fault !== undefined || leadsOut(app);
  return { item, fault };
}
