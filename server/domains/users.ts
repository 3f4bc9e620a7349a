/*
 * Answers socket commands that look up users: by uid, by account or phone, by their organisation,
 * and by the state of their devices. A user is first turned into a flat record, which `items` then
 * takes together with a table of bits and the mask the client sent. Users that aren't found are
 * left out of the answer instead of failing the command. The only state kept here is what each
 * user last said of his devices: '10035' writes it and '10032' reads it.
 */
import type { Commands } from '../handler';
import { Refusal } from '../wire/answer';
import { type Fields, isFields, records, text, texts } from '../wire/fields';
import { type Bits, bits, items } from '../wire/items';
import { perUser } from '../world/per-user';
import type { User } from '../world/world';

/**
 * The order of the names matters, as each list is numbered from its start. Seven names from 9
 * reach 15, so the next list begins at 16; its six reach 21, and the last begins at 23, leaving 22
 * free.
 */
export const USER: Bits = {
  ...bits(['uid', 'account', 'name', 'enname', 'gender', 'sign', 'email', 'avatar']),
  ...bits(['birth', 'tel', 'desp', 'mobile', 'create_time', 'update_time', 'status'], 9n),
  ...bits(['nation', 'province', 'city', 'county', 'address', 'init_flag'], 16n),
  ...bits(['field_show_control', 'label', 'canbe_chat'], 23n),
};

const USER_CORP = bits(['uid', 'cid', 'role_id', 'staff_id']);

const ACCOUNT = '97';
const MOBILE = '107';

/**
 * The keys have to be those named in `USER`. Flags and times are answered as strings, and what the
 * world doesn't hold, such as `birth` or `city`, as an empty one.
 */
export function userFields(user: User): Fields {
  return {
    uid: user.uid,
    account: user.account,
    name: user.name,
    enname: user.enName,
    gender: user.gender,
    sign: user.sign,
    email: user.email,
    avatar: user.avatar,
    birth: '',
    tel: user.tel,
    desp: user.introduction,
    mobile: user.phone,
    create_time: String(user.created),
    update_time: String(user.updated),
    status: user.disabled ? '0' : '1',
    nation: '',
    province: '',
    city: '',
    county: '',
    address: user.address,
    init_flag: user.choseOwnPassword ? '1' : '0',
    field_show_control: '{}',
    label: user.isBot ? '1' : '0',
    canbe_chat: '1',
  };
}

const corpFields = (user: User): Fields => ({
  uid: user.uid,
  cid: user.cid,
  role_id: '0',
  staff_id: user.staffId,
});

/** What a user last said of a device: "0" offline, "1" online, "2" away, "3" busy. */
const statesOf = perUser(() => new Map<string, string>());

export const commands: Commands = {
  '2008': (input, { world }) => {
    // `pids` is read only when `uids` is absent. An empty `uids` list is taken as it is.
    const uids = texts(input.uids ?? input.pids);
    const users = uids.flatMap((uid) => {
      const user = world.users.get(uid);
      return user ? [{ uid, datas: items(USER, text(input.mask), userFields(user)) }] : [];
    });
    return { users };
  },

  '2017': (input, { world }) => {
    const users = records(input.conds).flatMap(({ bind }) => {
      // A condition without a proper `bind` leaves both `key` and `type` undefined, and so matches
      // nobody.
      const { key, type } = isFields(bind) ? bind : {};
      return [...world.users.values()].filter(
        (user) =>
          (type === ACCOUNT && user.account === key) || (type === MOBILE && user.phone === key),
      );
    });
    // Somebody found by account in one condition and by phone in another is answered once: the
    // `Set` below compares the user objects, which are the same in both cases.
    const mask = text(input.user_mask);
    return {
      users: [...new Set(users)].map((user) => ({
        uid: user.uid,
        user_info: items(USER, mask, userFields(user)),
      })),
    };
  },

  /** Robots belong to no organisation, by which clients know them. */
  '2014': (input, { world }) => {
    const mask = text(input.mask);
    const userInfos = texts(input.uids).flatMap((uid) => {
      const user = world.users.get(uid);
      // An unknown uid gets no entry at all, whereas a robot gets one with empty `infos`.
      if (!user) return [];
      const infos = user.isBot ? [] : [{ datas: items(USER_CORP, mask, corpFields(user)) }];
      return [{ uid, infos }];
    });
    return { user_infos: userInfos };
  },

  '2012': (input, { world }) => {
    const asked = records(input.users);
    // Sent with the refusal as well as with the answer, so a client that asked for too many learns
    // how many it may ask for.
    const limit = { data_limit: String(world.membersAtOnce) };
    if (asked.length > world.membersAtOnce) throw new Refusal('10002020', '请求的用户过多', limit);
    const users = asked.flatMap(({ uid, cid }) => {
      const user = world.users.get(text(uid));
      // The uid alone isn't enough: somebody asked for under another organisation than his own is
      // left out.
      if (!user || user.cid !== text(cid)) return [];
      const entry = {
        uid: user.uid,
        cid: user.cid,
        corp_name: world.corps.get(user.cid)?.shortName ?? '',
        hide_flag: user.hidden ? '1' : '0',
        info_datas: { datas: items(USER, text(input.info_mask), userFields(user)) },
      };
      return [entry];
    });
    const { info_mask, user_corp_mask } = input;
    return { ...limit, info_mask, user_corp_mask, users };
  },

  '10032': (input, { world, hub }) => {
    const list = texts(input.uids).map((uid) => {
      // Only connected devices are listed. A state kept for a device that has gone doesn't show
      // until it connects again.
      const sessions = hub.of(uid).map((link) => link.session);
      const devices = sessions.map(({ device }) => ({
        dev: device.type,
        status: statesOf(world, uid).get(device.type) ?? '1',
      }));
      // The 0 is for users without sessions, for whom `Math.max` would otherwise give minus
      // infinity.
      const last = Math.max(0, ...world.sessions.of(uid).map((session) => session.opened));
      return { uid, dev_status_list: devices, usr_last_login_time: String(last) };
    });
    return { status_list: list };
  },

  '10035': (input, { world, hub, me, session }) => {
    const status = text(input.status) || '1';
    // Kept by type of device, so two sessions on devices of one type share a state. It is stored
    // before the push, and whoever asks '10032' on hearing of it gets the new one.
    statesOf(world, me.uid).set(session.device.type, status);
    hub.push(me.uid, '10030', { uid: me.uid, dev_type: session.device.type, status }, session);
  },
};
