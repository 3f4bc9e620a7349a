/*
 * Describes the apps of the world to clients: one app in detail, the whole list, the list with its
 * categories, and the badges. `appRecord` is the common form of an app in these answers, and the
 * detailed one adds channel filters and packages to it.
 */
import { findApp } from '../access';
import type { Call, Endpoints } from '../handler';
import { type Fields, text } from '../wire/fields';
import { type App, type AppMenu, badgesOf, pageAddress } from '../world/apps';
import { packagesOf } from '../world/sample/mini-apps';
import { channelFields } from './channels';

/**
 * An app without an entry counts as 0, so unknown ids are answered too.
 */
export const badgeOf = ({ world, me }: Call, id: string) => badgesOf(world, me.uid).get(id) ?? 0;

/**
 * Calls itself for the entries below; a menu without `entries` ends the descent, and one without
 * `page` gets an empty action.
 */
const menuFields = ({ title, page, entries = [] }: AppMenu, host: string): Fields => ({
  title,
  action: page ? { url: `${host}/${page}` } : {},
  sub_menu: entries.map((entry) => menuFields(entry, host)),
});

const appRecord = (app: App, { addresses }: Call): Fields => ({
  id: app.id,
  app_id: app.id,
  app_key: `key-${app.id}`,
  name: app.name,
  type: app.extendType === '4' ? '3' : '2',
  logo_media_id: app.logo,
  logo_url: addresses.file(app.logo),
  home_url: app.page && pageAddress(app, addresses.http),
  create_at: '1700000000',
  extend_type: app.extendType,
  menu_config: app.menus?.map((menu) => menuFields(menu, addresses.http)) ?? '',
});

const all = (call: Call) => [...call.world.apps.values()].map((app) => appRecord(app, call));

export const endpoints: Endpoints = {
  'im/worktable/getAppInfo': async (input, call) => {
    const app = findApp(call, input.app_id);
    const packages = await packagesOf(app, call);
    // Later spreads win, so fields of the packages would replace equally named ones before them.
    return { datas: { ...appRecord(app, call), ...channelFields(call, app), ...packages } };
  },

  'im/getAppsBadge': (input, call) => {
    // Splitting an empty text gives one empty piece; the filter removes it, and `a,,b` gives two
    // ids.
    const ids = text(input.app_id_list).split(',').filter(Boolean);
    return { datas: { apps: ids.map((id) => ({ id, badge: String(badgeOf(call, id)) })) } };
  },

  'im/worktable/appList': (_input, call) => ({ datas: { app_list: all(call) } }),

  'v2/im/worktable/applist': (_input, call) => {
    const apps = all(call);
    const members = [...call.world.apps.values()];
    // A set keeps the order of insertion, so categories come in the order in which apps first name
    // them.
    const names = new Set(members.map(({ category }) => category));
    const item_sort = [...names].map((name) => ({
      name,
      apps: members.filter(({ category }) => category === name).map(({ id }) => id),
    }));
    return { datas: { app_list: apps, item_sort } };
  },
};
