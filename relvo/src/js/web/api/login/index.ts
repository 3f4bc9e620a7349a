import { castArray, omit, pick, toString as toText } from 'lodash-es';
import { decoratorTool } from '../../../helpers/decorator-tool';
import { getApi } from '../../../helpers/get-api';
import { isSuccess } from '../../../helpers/is-success';
import { persistently } from '../../../helpers/persistently';
import type { CallHandle, PushDescriptor, Rec } from '../../../types';
import { getErr } from '../../../util/fetch';
import { isRecord } from '../../../util/is-record';
import { within } from '../../../util/within';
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
import { Logon } from './logon';
import { createQrcodeByStr, QrCodeWatch } from './qr-code';
import { fastestAddress } from './race';
import {
  canReuseToken,
  clearTokenExpTs,
  isTokenRunningOut,
  storeToken,
  withNewestToken,
} from './token';

const go = decoratorTool('login');

// A token and a logon may take a minute each, and both are asked for twice when a token has gone bad.
const LOGIN_LIMIT_MS = 5 * 60_000;
const KNOWN_PROFILE_WAIT_MS = 10_000;
const FAREWELL_MS = 1000;

/** What every login says about itself. `ip` is the address that the user gave. */
type Device = {
  ip: string;
  dev_type?: string | number;
  client_ver?: string;
  client_umid?: string;
};
type LoginData = Device & { login_type?: string | number; auth_key?: unknown };
type TokenData = Device & {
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
  /** The server has sent a new refresh token. The old one soon becomes invalid. */
  declare readonly ToRenewed: NoticeOn<{ refresh_token: string }>;
  readonly monitor = [
    { name: 'ToKicked', protocol: kicked.map((kick) => this.#endedBy(kick)), explain: '被踢下线' },
    { name: 'ToKeepAlive', explain: '心跳' },
    { name: 'ToGetQRcode', explain: '二维码登录' },
    { name: 'ToRenewed', explain: '凭证更新' },
  ];

  readonly #io = this[socketSymbol][SELF];
  readonly #logon = new Logon(this.#io);
  readonly #keepAlive = new KeepAlive(this.#io, () => this.GoKeepAlive());
  readonly #qrCode = new QrCodeWatch(
    (event) => this.ToGetQRcode.trigger(event),
    (data) => this.GoLogin(data),
  );
  /** The newest login. */
  #running = new AbortController();
  /** The newest login has logged on, but its caller still waits for the profile. */
  #isUnheard = false;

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
  readonly GoLogin = go('GoLogin', (data: LoginData) => this.#run(getTokenV2, data));

  /** Logs on with what an earlier login left. */
  readonly GoLoginToken = go('GoLoginToken', (data: TokenData) => this.#run(refreshToken, data));

  readonly GoKeepAlive = go('GoKeepAlive', async () => {
    const request = { key: keepAlive.key, data: keepAlive.interface() };
    const answer = await this[socketSymbol][emit](request);
    if (!isSuccess(answer)) clearTokenExpTs(answer);
    else if (isTokenRunningOut()) answer.needRefreshToken = true;
    this.ToKeepAlive.trigger(answer);
    return answer;
  });

  /** Logged out at once. The server is told, if it hears. */
  readonly GoLogout = go('GoLogout', async () => {
    this.#forget();
    const ended = this.#running;
    const data = logout.interface();
    const farewell = { key: logout.key, data, now: true, timeoutDelay: FAREWELL_MS } as const;
    const answer = await this[socketSymbol][emit](farewell);
    // Another login may have opened its own link meanwhile, which must stay.
    if (ended === this.#running) this.#io.close();
    return answer;
  });

  /**
   * Ends the login without telling the server: either it has ended the login itself, or it is to
   * keep it.
   */
  readonly leave = (): void => {
    this.#forget();
    this.#io.close();
  };

  get isLoggedOn(): boolean {
    return this[socketSymbol].isLoggedOn;
  }

  /**
   * Settles at once while the link is logged on, else with the next logon: what waited for it goes on
   * then. The event `ToReLogon` of the client object tells of every logon. Another user may be the next.
   */
  readonly whenLoggedOn = (): Promise<void> => this[socketSymbol].whenLoggedOn();

  readonly GoSetCid = go('GoSetCid', (cid: string) => this.#keep({ cid }));
  readonly GoSetDevType = go('GoSetDevType', (dev_type: string) => this.#keep({ dev_type }));

  #forget(): void {
    this.#silence();
    this.#running.abort('-9');
    this.#isUnheard = false;
    geData.tokenData = undefined;
  }

  #silence(): void {
    this.#keepAlive.stop();
    this.#logon.forget();
  }

  /**
   * Gives up the running login. If it has logged on already, the link is closed: its caller is told
   * that it failed.
   */
  #giveUp(code: '-5' | '-9'): void {
    this.#running.abort(code);
    if (!this.#isUnheard) return;
    this.#isUnheard = false;
    this.#silence();
    this.#io.close();
  }

  /** One login at a time: a newer one ends it, and so do a logout and the limit, at whatever step. */
  async #run(request: TokenRequest, data: Device & Rec): Promise<Rec> {
    this.#giveUp('-9');
    this.#running = new AbortController();
    const { signal } = this.#running;
    const ended = new Promise<Rec>((resolve) => {
      signal.addEventListener('abort', () => resolve(getErr(signal.reason)));
    });
    const timer = setTimeout(() => this.#giveUp('-5'), LOGIN_LIMIT_MS);
    return Promise.race([ended, this.#logIn(request, data, signal)]).finally(() =>
      clearTimeout(timer),
    );
  }

  /** The whole way: token, fastest server, logon, own record. A token that has gone bad is renewed once. */
  async #logIn(
    request: TokenRequest,
    data: Device & Rec,
    signal: AbortSignal,
    isRetry = false,
  ): Promise<Rec> {
    const failed = (answer: Rec) =>
      clearTokenExpTs(answer) && !isRetry ? this.#logIn(request, data, signal, true) : answer;

    const { isTokenInvalid, uid } = data;
    const isRefresh = request === refreshToken;
    if (!isRefresh || isTokenInvalid === true || !canReuseToken(uid)) {
      const fields = omit(data, 'ip', 'isTokenInvalid');
      const answer = await request(data.ip, isRefresh ? withNewestToken(fields) : fields);
      loginLog('token', answer);
      if (signal.aborted) return answer;
      if (!isSuccess(answer)) return failed(answer);
      storeToken(answer);
      const refresh_token = toText(answer.refresh_token);
      if (isRefresh && refresh_token) this.ToRenewed.trigger({ refresh_token });
    }
    const token = geData.tokenData ?? {};
    const answer = await this.#openLink(token, data, signal);
    if (signal.aborted) return answer;
    if (!isSuccess(answer)) return failed(answer);

    this.#keepAlive.start();
    this.#isUnheard = true;
    const own = await this.#ownRecord(token, signal);
    if (signal.aborted) return answer;
    this.#isUnheard = false;
    return { ...answer, addr_conf: token.addr_conf, ...own };
  }

  async #ownRecord({ init_flag }: Rec, signal: AbortSignal): Promise<Rec> {
    const profile = geData.user_info;
    const isKnown = Object.keys(profile).length > 0;
    const getUserInfo = getApi(this)(['user', 'GoGetUserInfo']);
    const query = { uids: [geData.uid], if_dept_list: '1', sceneName: 'login' };
    const own = persistently(async () =>
      signal.aborted ? getErr('-9') : (getUserInfo?.(query) ?? getErr('-1')),
    );
    const answer = await (isKnown ? within(KNOWN_PROFILE_WAIT_MS, own) : own);
    if (isSuccess(answer)) {
      const [user] = castArray(answer.users);
      Object.assign(profile, { isPartial: undefined }, isRecord(user) && user, { init_flag });
    } else if (!isKnown) {
      return { res: answer.res };
    }
    // If the profile can't be loaded, that of an earlier login is used, so that the user can log
    // in.
    return { user_info: { ...profile } };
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
    // Messages carry the sender's profile. If the new user's can't be loaded, they must not carry
    // the last user's.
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

    const record = () => login.interface({ token: access_token, dev_type: data.dev_type });
    const addData = { token: access_token, refresh_token, expire_time, uid: token.uid };
    return this.#logon.open(winner.address, record, addData, signal);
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
