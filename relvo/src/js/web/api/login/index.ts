import { castArray, omit, pick, toString as toText } from 'lodash-es';
import { decoratorTool } from '../../../helpers/decorator-tool';
import { getApi } from '../../../helpers/get-api';
import { isSuccess } from '../../../helpers/is-success';
import type { CallHandle, PushDescriptor, Rec } from '../../../types';
import { getErr } from '../../../util/fetch';
import { isRecord } from '../../../util/is-record';
import {
  emit,
  GeData,
  geData,
  SELF,
  Socket,
  type SocketProps,
  socketSymbol,
} from '../../data-handle/main';
import { Notice, type NoticeOn } from '../../data-handle/notice';
import {
  getCaptcha,
  getCheckLoginLimit,
  getQRcode,
  getTokenV2,
  getWayV2,
  refreshToken,
  verifyAccountsV2,
} from '../../fetch/login';
import { keepAlive, kicked, login, logout } from '../../protocol/login';
import { KeepAlive } from './keep-alive';
import { loginLog } from './log';
import { createQrcodeByStr, QrCodeWatch } from './qr-code';
import { fastestAddress } from './race';
import { canReuseToken, clearTokenExpTs, isTokenRunningOut, storeToken } from './token';

const go = decoratorTool('login');

// A refresh that fails must not run in circles with the next re-logon.
const REFRESH_PAUSE_S = 60;
// The link tells of its failure sooner, but not when somebody closed it or took our listeners off.
const LINK_WAIT_MS = 25_000;

/** What every login says about itself. `ip` is the address that the user gave. */
export type Device = {
  ip: string;
  dev_type?: string | number;
  client_ver?: string;
  client_umid?: string;
};
export type LoginData = Device & { login_type?: string | number; auth_key?: unknown };
export type TokenData = Device & {
  login_type?: string | number;
  uid: string;
  cid?: string;
  refresh_token: string;
  /** The server no longer takes the token, however long it was to last. */
  isTokenInvalid?: boolean;
};

type TokenRequest = (host: string, data: Rec) => CallHandle;

/** Logs on and off, keeps the link alive, and logs on again after every reconnect. */
export class Login extends Socket {
  declare readonly ToKicked: NoticeOn;
  declare readonly ToKeepAlive: NoticeOn;
  declare readonly ToGetQRcode: NoticeOn;
  readonly monitor = [
    { name: 'ToKicked', protocol: kicked.map((kick) => this.#endedBy(kick)), explain: '被踢下线' },
    { name: 'ToKeepAlive', explain: '心跳' },
    { name: 'ToGetQRcode', explain: '二维码登录' },
  ];

  readonly #io = this[socketSymbol][SELF];
  readonly #keepAlive = new KeepAlive(this.#io, () => this.GoKeepAlive());
  readonly #qrCode = new QrCodeWatch(
    (event) => this.ToGetQRcode.trigger(event),
    (data) => this.GoLogin(data),
  );
  #reconnectKey = '';
  #refreshAskedAt = 0;
  /** Ended by a logout, and with it every login that is still on its way. */
  #session = new AbortController();

  constructor(props: SocketProps) {
    super(props);
    new Notice({ ...props, monitor: this.monitor, self: this });
  }

  readonly GoGetWayV2 = go('GoGetWayV2', getWayV2);
  readonly GoVerifyAccountsV2 = go('GoVerifyAccountsV2', verifyAccountsV2);
  readonly GoGetCaptcha = go('GoGetCaptcha', getCaptcha);
  readonly GoCheckLoginLimit = go('GoCheckLoginLimit', getCheckLoginLimit);

  /** Gives the picture of a login QR code; what becomes of it is told by `ToGetQRcode`. */
  readonly GoGetQRcode = go('GoGetQRcode', async (data: Device): Promise<Rec> => {
    const isWanted = this.#qrCode.ask();
    const answer = await getQRcode(data.ip, data);
    if (!isSuccess(answer)) return answer;
    const { qrcode, qrcode_key, qrcode_port, expire } = isRecord(answer.datas) ? answer.datas : {};
    const date64 = createQrcodeByStr(toText(qrcode));
    const device = pick(data, ['ip', 'dev_type', 'client_umid', 'client_ver']);
    const watched = { ...device, qrcode_key, qrcode_port, delayPeriod: Number(expire) };
    if (isWanted()) this.#qrCode.start(watched);
    return { err_code: '0', err_msg: '', date64 };
  });

  readonly stopQRcode = () => this.#qrCode.stop();
  readonly createQrcodeByStr = createQrcodeByStr;

  /** Logs on with the key of a verified account, a sign-on page or a QR code. */
  readonly GoLogin = go('GoLogin', (data: LoginData) => this.#logIn(getTokenV2, data));

  /** Logs on with what an earlier login left. */
  readonly GoLoginToken = go('GoLoginToken', (data: TokenData) => this.#logIn(refreshToken, data));

  readonly GoKeepAlive = go('GoKeepAlive', async () => {
    const request = { key: keepAlive.key, data: keepAlive.interface() };
    const answer = await this[socketSymbol][emit](request);
    if (isSuccess(answer) && isTokenRunningOut()) answer.needRefreshToken = true;
    this.ToKeepAlive.trigger(answer);
    return answer;
  });

  readonly GoLogout = go('GoLogout', async () => {
    this.#keepAlive.stop();
    this.#io.ToReconnect.off(this.#reconnectKey);
    this.#session.abort();
    this.#session = new AbortController();
    geData.tokenData = undefined;
    const answer = await this[socketSymbol][emit]({ key: logout.key, data: logout.interface() });
    // Somebody may have logged in meanwhile, over a link of their own.
    if (!geData.tokenData) this.#io.close();
    return answer;
  });

  readonly GoSetCid = go('GoSetCid', (cid: string) => this.#keep({ cid }));
  readonly GoSetDevType = go('GoSetDevType', (dev_type: string) => this.#keep({ dev_type }));

  /** The whole way: token, fastest server, logon, own record. A token that has gone bad is renewed once. */
  async #logIn(request: TokenRequest, data: Device & Rec, isRetry = false): Promise<Rec> {
    const failed = (answer: Rec) =>
      clearTokenExpTs(answer) && !isRetry ? this.#logIn(request, data, true) : answer;

    const { signal } = this.#session;
    const { isTokenInvalid, uid } = data;
    if (request !== refreshToken || isTokenInvalid === true || !canReuseToken(uid)) {
      const answer = await request(data.ip, omit(data, 'ip', 'isTokenInvalid'));
      loginLog('token', answer);
      if (signal.aborted) return getErr('-9');
      if (!isSuccess(answer)) return failed(answer);
      storeToken(answer);
    }
    const token = geData.tokenData ?? {};
    const answer = await this.#openLink(token, data, signal);
    if (signal.aborted) return getErr('-9');
    if (!isSuccess(answer)) return failed(answer);

    const own = await this.#ownRecord(token);
    if (signal.aborted) return getErr('-9');
    this.#keepAlive.start();
    return { ...answer, addr_conf: token.addr_conf, ...own };
  }

  async #ownRecord({ init_flag }: Rec): Promise<Rec> {
    const profile = geData.user_info;
    const getUserInfo = getApi(this)(['user', 'GoGetUserInfo']);
    const answer: Rec =
      (await getUserInfo?.({ uids: [geData.uid], if_dept_list: '1' })) ?? getErr('-1');
    if (!isSuccess(answer)) return { res: answer.res };
    const [user] = castArray(answer.users);
    const user_info = { ...(isRecord(user) && user), init_flag };
    Object.assign(profile, user_info);
    return { user_info };
  }

  /** Finds the fastest server, opens the link to it and logs on there. */
  async #openLink(token: Rec, data: Device & Rec, signal: AbortSignal): Promise<Rec> {
    this.#keep({ ip: data.ip, login_away_type: toText(token.login_away_type) || '1' });
    const winner = await fastestAddress(token);
    loginLog('fastest', { address: winner?.address });
    if (!winner || signal.aborted) return getErr('-4');

    token.addr_conf = winner.addrConf;
    const { access_token, refresh_token, expire_time, cids } = token;
    const uid = toText(data.uid || token.uid);
    // Messages carry the profile: another user's must not stay, should this one's fail to load.
    if (uid !== geData.uid) geData.user_info = {};
    this.#keep({
      addrConf: winner.addresses,
      client_ver: toText(data.client_ver),
      dev_type: toText(data.dev_type),
      client_umid: toText(data.client_umid),
      uid,
      cid: toText(castArray(cids)[0]),
      access_token: toText(access_token),
      refresh_token: toText(refresh_token),
    });

    this.#io.ws(winner.address);
    this.#io.ToReconnect.off(this.#reconnectKey);
    if (!(await this.#linkStands(signal))) {
      this.#io.close();
      return getErr('-4');
    }
    const record = () => login.interface({ token: access_token, dev_type: data.dev_type });
    this.#logOnAfterReconnects(record);
    const addData = { token: access_token, refresh_token, expire_time, uid: token.uid };
    const answer = await this[socketSymbol][emit]({ key: login.key, data: record(), addData });
    return signal.aborted ? answer : this.#loggedOn(answer);
  }

  #linkStands(signal: AbortSignal): Promise<boolean> {
    const { ToConnect, ToConnectError } = this.#io;
    return new Promise((resolve) => {
      const settle = (stands: boolean) => {
        clearTimeout(timer);
        ToConnect.off(connect);
        ToConnectError.off(failure);
        resolve(stands);
      };
      const connect = ToConnect.once(() => settle(true));
      const failure = ToConnectError.once(() => settle(false));
      const timer = setTimeout(settle, LINK_WAIT_MS, false);
      signal.addEventListener('abort', () => settle(false), { once: true });
    });
  }

  #loggedOn(answer: Rec): Rec {
    loginLog('logon', answer);
    if (!isSuccess(answer)) {
      clearTokenExpTs(answer);
      this.#io.ToReLogonError.trigger(answer);
      return answer;
    }
    answer.corp_infos = castArray(answer.corp_infos ?? []);
    const seconds = Number(answer.server_time);
    if (seconds) geData.server_time = seconds;
    this.#io.ToReLogon.trigger(answer);
    return answer;
  }

  #logOnAfterReconnects(record: () => ReturnType<typeof login.interface>): void {
    this.#io.ToReconnect.off(this.#reconnectKey);
    this.#reconnectKey = this.#io.ToReconnect.on(async () => {
      this.#io.ToReLogoning.trigger({});
      const request = { key: login.key, data: record(), first: true } as const;
      const answer = await this[socketSymbol][emit](request);
      loginLog('logon after reconnect', answer);
      if (isSuccess(answer)) return this.#io.ToReLogon.trigger(answer);
      if (clearTokenExpTs(answer) && geData.server_time > this.#refreshAskedAt + REFRESH_PAUSE_S) {
        this.#refreshAskedAt = geData.server_time;
        answer.needRefreshToken = true;
      }
      this.#io.ToReLogonError.trigger(answer);
    });
  }

  /** The same kick, which also ends the keep-alive. */
  #endedBy(kick: PushDescriptor): PushDescriptor {
    return {
      ...kick,
      fnData: (push, io) => {
        if (kick.condition?.(push)) this.#keepAlive.stop();
        return kick.fnData?.(push, io);
      },
    };
  }

  /** Session values stand in the library's own record and in this instance's copy. */
  #keep(values: Partial<typeof geData>): Rec {
    Object.assign(geData, values);
    Object.assign(this[GeData] ?? {}, values);
    return { err_code: '0', err_msg: '' };
  }
}
