/*
 * Turns a password, a phone code, a one-time key or a refresh token into a session, and later ties
 * that session to a socket. In the two-step way, verifyAccounts lists the matching users with an
 * auth_key each, and getToken redeems the chosen key; v1/getToken does both at once. Codes, keys
 * and sessions are kept in the world, so the steps are linked only by what the client sends back.
 * socketLogin then looks up the session by its token and sets the device that it speaks for.
 */
import { createHash } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Commands, OpenEndpoints, Visit } from '../handler';
import { kick } from '../kicks';
import { Refusal } from '../wire/answer';
import { type Fields, nested, text } from '../wire/fields';
import { partnerClouds } from '../world/directory';
import { awaken } from '../world/on-demand';
import type { Device, Session } from '../world/sessions';
import type { User } from '../world/world';

/**
 * In seconds for newQrCode, but the client is told milliseconds: 180 becomes '180000'.
 */
const QR_SECONDS = 180;
const QR_POLL_MS = 10_000;
const NEW_DEVICE = '10000023';
const NOT_SCANNED = '10009603';

const wrongPassword = () => new Refusal('10002011', '账号或密码错误');
const unknownPhone = () => new Refusal('10002014', '该手机号未注册');
const wrongCode = () => new Refusal('10002013', '验证码错误或已过期');
const wrongRefreshToken = () => new Refusal('10000017', '您的登录已过期，请重新登录');

/**
 * Gives lower-case hex, which withPassword compares as text, so stored digests need the same form.
 */
export const digest = (password: string) => createHash('md5').update(password).digest('hex');

const deviceOf = (input: Fields): Device => ({
  type: text(input.dev_type),
  id: text(input.client_umid),
});

/**
 * The organisation is checked first, so a user disabled in a disabled one hears about the
 * organisation. A cid without a known organisation passes this check.
 */
function refuseDisabled(user: User, { world }: Visit): void {
  if (world.corps.get(user.cid)?.disabled) throw new Refusal('10000100', '企业已停用');
  if (user.disabled) throw new Refusal('10000021', '账号已停用');
}

/**
 * Returns all users whose account, email or phone matches together with the password, and never an
 * empty list. With encrypt_type '1' the digest is made here; otherwise the sent text is compared
 * as it stands. The account is trimmed and lower-cased, so " Ann " finds "ann".
 */
function withPassword(input: Fields, { world }: Visit): User[] {
  const account = text(input.account).trim().toLowerCase();
  const sent = text(input.encrypt_password);
  const wanted = text(input.encrypt_type) === '1' ? digest(sent) : sent;
  // Must run before the users are listed, as the search sees only those present in world.users at
  // that moment.
  awaken(world, account);
  const users = [...world.users.values()].filter(
    (user) =>
      [user.account, user.email, user.phone].includes(account) && user.passwordDigest === wanted,
  );
  // An empty account has to be refused by itself, because it would equal the email or phone of a
  // user whose field is empty.
  if (!account || users.length === 0) throw wrongPassword();
  return users;
}

function withPhone(input: Fields, { world }: Visit): User[] {
  const phone = text(input.phone);
  // The code is checked before the number is looked up, so a wrong code gives the same refusal
  // whether or not the phone is registered.
  if (!world.logins.checkCode(phone, text(input.sms_code))) throw wrongCode();
  // Users' area codes are compared without the plus sign: '+86' becomes '86'.
  const area = text(input.it_code).replace('+', '');
  const users = [...world.users.values()].filter(
    (user) => user.phone === phone && user.areaCode === area,
  );
  if (users.length === 0) throw unknownPhone();
  return users;
}

/** Sends a code to the phone of a user whose device is new, and takes the code that comes back. */
function checkDevice(users: User[], input: Fields, { world }: Visit): void {
  const device = text(input.client_umid);
  // If several users match, the first one who wants the check and doesn't know this device decides
  // for all; the code goes to his phone. Passing doesn't make the device known, which happens in
  // openSession.
  const careful = users.find((user) => user.checksNewDevices && !user.devices.has(device));
  if (!careful) return;
  const code = text(input.sms_code);
  if (!code) {
    world.logins.sendCode(careful.phone);
    throw new Refusal(NEW_DEVICE, '新设备登录，请输入验证码', { datas: { phone: careful.phone } });
  }
  if (!world.logins.checkCode(careful.phone, code)) throw wrongCode();
}

function tokenRecord(session: Session, user: User, { addresses }: Visit): Fields {
  const http = [{ address: addresses.http }];
  return {
    access_token: session.accessToken,
    refresh_token: session.refreshToken,
    expire_time: String(session.expires),
    uid: user.uid,
    cids: [user.cid],
    init_flag: user.choseOwnPassword ? '1' : '0',
    login_away_type: '1',
    addr_table: [
      {
        addr_conf: {
          srv_conn: addresses.sockets.map((address) => ({ address })),
          web_client: http,
          web_go: http,
          web_open: http,
          web_fed: http,
        },
      },
    ],
  };
}

/**
 * The refusal comes first, so that a disabled user gets neither a known device nor a session. Once
 * the id is in user.devices, checkDevice lets this device through without a code.
 */
function openSession(user: User, input: Fields, visit: Visit): Fields {
  refuseDisabled(user, visit);
  const device = deviceOf(input);
  user.devices.add(device.id);
  return tokenRecord(visit.world.sessions.open(user, device), user, visit);
}

export const openEndpoints: OpenEndpoints = {
  'v2/login/getWay': () => ({ next_step: 'verify_accounts' }),

  'v2/login/verifyAccounts': (input, visit) => {
    const byPhone = text(input.login_type) === '2';
    const users = byPhone ? withPhone(input, visit) : withPassword(input, visit);
    // Whoever came by phone has just given a code, so the device isn't checked again.
    if (!byPhone) checkDevice(users, input, visit);
    // A single disabled user is refused at once. Among several, the disabled ones are still
    // listed, and openSession refuses them when their key is redeemed.
    if (users.length === 1 && users[0]) refuseDisabled(users[0], visit);
    const datas = users.map((user) => ({
      name: user.name,
      avatar_url: visit.addresses.file(user.avatar),
      corp_name: visit.world.corps.get(user.cid)?.name ?? '',
      auth_key: visit.world.logins.keyFor(user),
      next_step: 'v2_get_token',
    }));
    return { datas };
  },

  'v2/login/getToken': (input, visit) => {
    const user = visit.world.logins.redeem(text(input.auth_key));
    if (!user) throw new Refusal('10000018', '登录凭证无效');
    return openSession(user, input, visit);
  },

  'v1/getToken': (input, visit) => {
    // Takes the first match if the account fits several users; this way has no step for choosing.
    const [user] = withPassword(input, visit);
    if (!user) throw wrongPassword();
    checkDevice([user], input, visit);
    return openSession(user, input, visit);
  },

  'v1/refreshToken': (input, visit) => {
    const session = visit.world.sessions.refresh(text(input.refresh_token), text(input.uid));
    const user = session && visit.world.users.get(session.uid);
    if (!session || !user) throw wrongRefreshToken();
    // Checked at each refresh too, so that a user disabled since his login gets no new token
    // record.
    refuseDisabled(user, visit);
    return tokenRecord(session, user, visit);
  },

  'im/get/captcha': (input, { world }) => {
    const phone = text(input.phone);
    awaken(world, phone);
    const known = [...world.users.values()].some((user) => user.phone === phone);
    if (!known) throw unknownPhone();
    world.logins.sendCode(phone);
  },

  'qrcode/getQrcode': (_input, { world, addresses }) => {
    const key = world.logins.newQrCode(QR_SECONDS);
    const datas = {
      qrcode: `${addresses.http}/qrcode/login?key=${key}`,
      qrcode_key: key,
      expire: String(QR_SECONDS * 1000),
      qrcode_port: new URL(addresses.http).port,
    };
    return { datas };
  },

  'qrcode/getAuthKey': async (input, { world }) => {
    const code = world.logins.qrCode(text(input.qrcode_key));
    if (!code) throw new Refusal('10009604', '二维码已失效');
    // The wait resolves to undefined after ten seconds, so an empty result of the race means that
    // nobody has confirmed yet, and the client may ask again. With ref: false the timer doesn't
    // keep the process alive.
    const patience = sleep(QR_POLL_MS, undefined, { ref: false });
    const auth_key = await Promise.race([code.confirmed, patience]);
    if (!auth_key) throw new Refusal(NOT_SCANNED, '等待扫码');
    return { datas: { auth_key } };
  },
};

/** A second device of the same kind takes the place of the first. */
function replaceOthers(session: Session, visit: Visit): void {
  // Links with the same device id stay, so a reconnecting client doesn't throw itself out, and so
  // do links of another type.
  for (const link of visit.hub.of(session.uid)) {
    const { device } = link.session;
    if (device.type !== session.device.type || device.id === session.device.id) continue;
    kick(visit, link, 'elsewhere', session.device);
  }
}

/** Command 1000: the token becomes a device on the line. */
export function socketLogin(input: Fields, visit: Visit): { session: Session; answer: Fields } {
  const { world } = visit;
  const session = world.sessions.find(text(input.token));
  if (!session || session.uid !== text(input.uid)) throw new Refusal('125', 'token无效');
  // Has to be set before replaceOthers, which compares the other links with session.device and
  // passes it on to kick.
  session.device = {
    type: text(input.dev_type),
    id: text(nested(input.dev_desc).deviceid),
  };
  replaceOthers(session, visit);
  const answer = {
    server_time: String(world.now()),
    corp_infos: { cid: session.cid, corp_uc: '1', role_id: '0' },
    conn_cloud_id_list: partnerClouds(world, session.cid),
  };
  return { session, answer };
}

export const commands: Commands = {
  '100': () => {},
  '1002': (_input, { world, session }) => {
    world.sessions.end(session);
  },
};
