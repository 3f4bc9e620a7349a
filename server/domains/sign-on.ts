import { randomBytes } from 'node:crypto';
import { findApp } from '../access';
import type { Endpoints, OpenEndpoints } from '../handler';
import { Refusal } from '../wire/answer';
import { text } from '../wire/fields';
import { pageAddress } from '../world/apps';
import { perWorld } from '../world/per-user';
import type { User } from '../world/world';

/** Who a signature stands for: pages and partners show it in place of a token. */
const signedOn = perWorld(() => new Map<string, User>());

const MEETING_CAPACITY = 300;

export const endpoints: Endpoints = {
  /** Where to open an application, with what it needs to know its user. */
  'v1/sso/sign_in': (input, call) => {
    const { world, me, addresses } = call;
    const page = pageAddress(findApp(call, input.appid), addresses.http);
    const msgSignature = randomBytes(16).toString('hex');
    signedOn(world).set(msgSignature, me);
    const params = {
      msgSignature,
      timeStamp: String(world.now()),
      nonce: randomBytes(8).toString('hex'),
      encrypt: msgSignature,
      secureDomain: new URL(page).host,
    };
    const url = `${page}?${new URLSearchParams(params)}`;
    return { url, params: { ...params, appid: text(input.appid) } };
  },

  'v1/jsapi/auth_code': () => ({ code: randomBytes(16).toString('hex') }),
  'v1/jsapi/check_sign': () => ({}),
};

export const openEndpoints: OpenEndpoints = {
  /** The user's account with the outside meeting client. */
  'rtc/conference/auth/zx_auth': (input, { world }) => {
    const user = signedOn(world).get(text(input.msgSignature));
    if (!user) throw new Refusal('10004320', '会议账号授权失败', { errmsg: '会议账号授权失败' });
    const token = `Meet-${user.staffId}`;
    const datas = { email: user.email, token, meeting_capacity: MEETING_CAPACITY };
    return { errmsg: '', datas };
  },
};
