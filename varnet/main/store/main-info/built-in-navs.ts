/*
 * Builds the navigation items that come with the client: chat, team space, contacts and workbench,
 * plus favorites as an item of its own. The items hold no logic for switching; their handlers call
 * the actions passed in, or emit an event on the bus. Flags in the page's address, read once on
 * loading, choose which server the team space comes from.
 */
import settings from '../../../../settings.json';
import {
  contactKey,
  messageKey,
  packConfig,
  vantryKey,
  workbenchKey,
} from '../../../shared/app-config';
import { im } from '../../../shared/page/event-names';
import { event } from '../../event/bus';
import type { NavItem } from './nav-item';
import type { NavOptions } from './state';

/**
 * Looks for the text anywhere in the address, the hash included. 'vantry=1' isn't contained in
 * 'vantry_test=1', so `teamSpace` has to ask for all three.
 */
const pageHas = (flag: string): boolean => location.href.includes(flag);

/** How the page was opened; read once. */
export const PAGE_FLAGS = {
  vantryTest: pageHas('vantry_test=1'),
  vantryDev: pageHas('vantry_dev=1'),
  teamSpace: pageHas('vantry=1') || pageHas('vantry_test=1') || pageHas('vantry_dev=1'),
  appsFirst: pageHas('apps=1'),
};

const VANTRY_TIMEOUT = 60_000;

/** Web apps live as long as the page. */
export const UNLIMITED = Number.POSITIVE_INFINITY;

/** The team space's page under an address; the time gets past cached copies. */
export const vantryPage = (base: string): string => `${base}/index.html?_t=${Date.now()}`;

/**
 * The test flag wins if both are there; without either, the regular server is used.
 */
function firstVantryPage(): string {
  if (PAGE_FLAGS.vantryTest) return vantryPage(`${settings.vantryTestServer}/fed/web-vantry`);
  if (PAGE_FLAGS.vantryDev) return vantryPage(`${settings.vantryDevServer}/web-vantry/dist`);
  return vantryPage(`${settings.vantryServer}/fed/web-vantry`);
}

/** What the items need of the actions that they start. */
interface NavActions {
  setCurrent(key: string, options?: NavOptions): void;
  closeTrainPanel(): void;
  getVantryNav(): NavItem | undefined;
  openVantryLatest(): void;
}

export const favoritesItem: NavItem = {
  key: 'favorite',
  title: '收藏',
  iconType: 'icon-fav',
  mark: 0,
  onClick: () => event.emit(im.mycollection),
};

/**
 * Items switched off in the configuration stay in the list with `show` false, so whoever draws it
 * has to look at that field.
 */
export function builtInNavs(actions: NavActions): NavItem[] {
  const { showMessage, showContact, showWorkbench } = packConfig.main;
  // Returns a handler; nothing is opened until the click.
  const open = (key: string) => () => actions.setCurrent(key);
  const vantry: NavItem = {
    key: vantryKey,
    title: '团队',
    iconType: 'iconteam',
    mark: 0,
    isRedDot: false,
    show: true,
    app_id: vantryKey,
    url: firstVantryPage(),
    // Looks the address up at each click, so a change to the item's `url` after it was built takes
    // effect. `firstVantryPage` only gives the starting value.
    onClick: () =>
      actions.setCurrent(vantryKey, {
        url: actions.getVantryNav()?.url,
        appid: vantryKey,
        token_expire_minutes: UNLIMITED,
        timeout: VANTRY_TIMEOUT,
        loading: true,
        isListed: true,
      }),
    onDoubleClick: () => actions.openVantryLatest(),
  };
  return [
    {
      key: messageKey,
      title: '聊天',
      iconType: 'iconxiaoxi',
      mark: 0,
      js: '_im',
      init: true,
      show: showMessage,
      onClick: open(messageKey),
      // A double click comes after clicks, so `onClick` has already switched to the chat when this
      // runs.
      onDoubleClick: () => {
        event.emit(im.goFristSeesion);
        actions.closeTrainPanel();
      },
    },
    vantry,
    {
      key: contactKey,
      title: '通讯录',
      iconType: 'icontongxunlu',
      mark: 0,
      js: '_contacts',
      init: false,
      show: showContact,
      onClick: open(contactKey),
    },
    {
      key: workbenchKey,
      title: '工作台',
      iconType: 'iconyingyong',
      mark: 0,
      js: '_workbench',
      init: false,
      show: showWorkbench,
      onClick: open(workbenchKey),
    },
  ];
}
