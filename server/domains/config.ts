/*
 * Answers clients' requests for their navigation column, the settings of their company, a word
 * list and a store of values by key. The column is put together on each request from the pinned
 * apps, less those in the user's own hidden set. Values by key live in the user's config; a write
 * is first checked against the digests sent, then stored, read back and announced.
 */
import type { Call, Endpoints, Visit } from '../handler';
import { notify } from '../notices';
import { Refusal } from '../wire/answer';
import { type Fields, records, text, texts } from '../wire/fields';
import type { App } from '../world/apps';
import { corpConfigOf } from '../world/corp-config';
import { perUser } from '../world/per-user';
import { configOf, stored } from '../world/user-config';
import { badgeOf } from './apps';

const CONFIG_CHANGED = '11002';

const hiddenAppsOf = perUser(() => new Set<string>(), 'hidden apps');

function entries({ world, me }: Call, keys: string[]): Fields[] {
  const config = configOf(world, me.uid);
  return keys.flatMap((key) => {
    // Unknown keys are left out, so the answer can be shorter than the list of keys.
    const found = config.get(key);
    return found ? [{ key, ...found }] : [];
  });
}

/** An application in the navigation column: a web page (`type` 2) inside the client's window (`open_type` 0). */
function navigationItem(app: App, { addresses }: Visit, badge: number): Fields {
  return {
    app_id: app.id,
    title: app.name,
    logo_url: addresses.file(app.logo),
    mark: badge,
    show_todo_num: 2,
    open_type: 0,
    token_expire_minutes: 60,
    info: {
      name: app.name,
      desc: app.description,
      type: 2,
      extend_type: 1,
      need_awake: 0,
      awake_mac: '',
      windows_awake: '',
      home_url: `${addresses.http}/${app.page}`,
    },
  };
}

const SENSITIVE_WORDS = ['内部底价', '未公开财报'];

export const endpoints: Endpoints = {
  'im/user/config': (_input, call) => {
    const hidden = hiddenAppsOf(call.world, call.me.uid);
    const apps = [...call.world.apps.values()].filter((app) => app.pinned && !hidden.has(app.id));
    const items = apps.map((app) => navigationItem(app, call, badgeOf(call, app.id)));
    return { app_conf: items, ...corpConfigOf(call.world, call.me.cid) };
  },

  'im/user/hideLeftApp': (input, { world, me }) => {
    const hidden = hiddenAppsOf(world, me.uid);
    // Only '0' brings an app back; a missing or different value hides it. As the ids form a set,
    // repeating a request changes nothing.
    if (text(input.hide) === '0') hidden.delete(text(input.app_id));
    else hidden.add(text(input.app_id));
  },

  'corpconfig/getcorpconfig': (_input, { world, me }) => ({
    datas: corpConfigOf(world, me.cid).corp_conf,
  }),

  'gointerface/tactics/get': () => ({ datas: { limit: '0' } }),

  'gointerface/sensitive/list': () => ({ datas: { words: SENSITIVE_WORDS } }),
  'gointerface/sensitive/report': () => ({}),

  'gointerface/getConfByKeys': (input, call) => ({
    datas: { conf_datas: entries(call, texts(input.keys)) },
  }),

  /** A writer who names the digest that he has read doesn't overwrite a newer value. */
  'gointerface/setConfByKeys': (input, call) => {
    const config = configOf(call.world, call.me.uid);
    const changes = records(input.conf_datas);
    // Digest 'a' held and 'b' sent is stale. Without a digest, or for a key not held yet, the
    // write goes ahead.
    const isStale = changes.some(({ key, md5 }) => {
      const known = config.get(text(key));
      return known && text(md5) && known.md5 !== text(md5);
    });
    // The whole batch is checked before the first `set`, so one stale key leaves the others
    // unwritten too.
    if (isStale) throw new Refusal('10002031', '配置已在其他设备上修改，请刷新后重试');
    for (const { key, value } of changes) config.set(text(key), stored(text(value)));
    // Read back after the writes, so the reply and the notice carry the digests that writers must
    // name next time.
    const written = entries(
      call,
      changes.map(({ key }) => text(key)),
    );
    notify(call, call.me.uid, CONFIG_CHANGED, { datas: written }, call.session);
    return { datas: { conf_datas: written } };
  },
};
