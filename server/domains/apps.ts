import { randomBytes } from 'node:crypto';
import { counts } from '../delivery';
import type { Call, Endpoints, OpenEndpoints } from '../handler';
import { pulledPage } from '../pull';
import { Refusal } from '../wire/answer';
import { type Fields, nested, text } from '../wire/fields';
import { type App, badgesOf } from '../world/apps';
import { withApp } from '../world/messages';
import { appPage } from '../world/sample/pages';

export const badgeOf = ({ world, me }: Call, id: string) => badgesOf(world, me.uid).get(id) ?? 0;

function find({ world }: Call, id: unknown): App {
  const app = world.apps.get(text(id));
  if (!app) throw new Refusal('10007001', '应用不存在');
  return app;
}

const appRecord = (app: App, { addresses }: Call): Fields => ({
  id: app.id,
  app_id: app.id,
  app_key: `key-${app.id}`,
  name: app.name,
  type: '2',
  logo_media_id: app.logo,
  logo_url: addresses.file(app.logo),
  home_url: `${addresses.http}/${app.page}`,
  create_at: '1700000000',
  channel_apps: '',
  channel_config: '',
  extend_type: '1',
  menu_config: '',
});

const all = (call: Call) => [...call.world.apps.values()].map((app) => appRecord(app, call));

export const endpoints: Endpoints = {
  'im/worktable/getAppInfo': (input, call) => ({
    datas: appRecord(find(call, input.app_id), call),
  }),

  /** Newest first, unlike the socket's pulls. */
  'im/worktable/getAppMsg': (input, call) => {
    const { world, me } = call;
    const app = find(call, input.app_id);
    const found = pulledPage(call, withApp(world, app.id, me.uid), input);
    const datas = found.toReversed().map((message) => ({
      srv_msg_id: message.id,
      msg_order: String(message.order),
      msg_type: message.type,
      msg_content: Buffer.from(message.body).toString('base64'),
      update_time: String(message.time),
      msg_total_user_num: counts(message).total,
      msg_read_user_num: counts(message).read,
    }));
    return { datas, timestamp: String(world.now()) };
  },

  'im/getAppsBadge': (input, call) => {
    const ids = text(input.app_id_list).split(',').filter(Boolean);
    return { datas: { apps: ids.map((id) => ({ id, badge: String(badgeOf(call, id)) })) } };
  },

  'im/worktable/appList': (_input, call) => ({ datas: { app_list: all(call) } }),

  'v2/im/worktable/applist': (_input, call) => {
    const apps = all(call);
    const ids = apps.map((app) => app.app_id);
    return { datas: { app_list: apps, item_sort: [{ name: '常用应用', apps: ids }] } };
  },

  /** Where to open an application, with what it needs to know its user. */
  'v1/sso/sign_in': (input, call) => {
    const app = find(call, input.appid);
    const signature = randomBytes(16).toString('hex');
    const query = new URLSearchParams({
      msgSignature: signature,
      timeStamp: String(call.world.now()),
      nonce: randomBytes(8).toString('hex'),
      encrypt: signature,
      secureDomain: new URL(call.addresses.http).host,
    });
    return { url: `${call.addresses.http}/${app.page}?${query}`, params: {} };
  },

  'v1/jsapi/auth_code': () => ({ code: randomBytes(16).toString('hex') }),
  'v1/jsapi/check_sign': () => ({}),

  'v1/message/action': (input, call) => {
    const { appid } = nested(input.message);
    const { name } = find(call, appid);
    return { datas: { result_msg: `${name}已收到你的操作`, result_type: 0 } };
  },
};

export const openEndpoints: OpenEndpoints = {
  'workbench/approval': () => appPage('approval'),
  'workbench/calendar': () => appPage('calendar'),
};
