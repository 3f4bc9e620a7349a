import { action, runInAction } from 'mobx';
import { pageParams } from '../../../shared/address';
import clientIdentity, { packConfig } from '../../../shared/app-config';
import { main } from '../../../shared/event-names';
import { getText } from '../../../shared/lang';
import { pageDatabase } from '../../../shared/page-db';
import { isResSuccess, requestTip } from '../../../shared/request-tip';
import { session } from '../../../shared/storage';
import { inDesktop } from '../../desktop';
import { event } from '../../event/bus';
import { io } from '../../io';
import type { StoreState } from '..';
import type { MainInfoAction } from '../main-info';
import type { UserInfoAction } from '../user-info/action';
import { errCodeOf, errMsgOf, isRefusal, type LoginAnswer } from './answer';
import {
  clearCredentials,
  clearRefreshToken,
  dropFormerPassword,
  readCredentials,
  renewRefreshToken,
} from './credentials';
import { LoginActions, reloadPage } from './login';
import { showLoginLost } from './login-lost';

export { LoginInfoState } from './state';

const EXPIRED = 10000017;

/** Snapshots of a user that a full logout deletes. */
const SNAPSHOTS = [
  'app_info_',
  'user_info_',
  'group_info_',
  'group_user_',
  'session_data_',
  'message_data_',
  'unsent_data_',
];

export interface LogoutOptions {
  /** Without telling the server, whose login goes on or has ended already. */
  offline?: boolean;
  /** The server wasn't reached: what the next automatic login needs is kept. */
  networkErr?: boolean;
  needRefresh?: boolean;
}

/** How a renewed login went. */
export interface Renewal extends Record<string, unknown> {
  isOk: boolean;
  errCode: number;
  /** The server itself said no: trying again leads nowhere. */
  isRefused: boolean;
}

/** All that changes `LoginInfoState`: logging in, staying logged in, logging out. */
export class LoginInfoAction extends LoginActions {
  #renewal: Promise<Renewal> | undefined;

  constructor(states: StoreState, userInfo: UserInfoAction, mainInfo: MainInfoAction) {
    super(states, userInfo, mainInfo);
    this.init();
    dropFormerPassword();
    // At once: whatever fails after it, the next start needs the new one.
    io.login.ToRenewed.on(({ refresh_token }) => renewRefreshToken(refresh_token));
    const { authTransparent } = packConfig.login;
    if (authTransparent) void this.authLogin(authTransparent);
  }

  readonly getRefreshToken = action(
    '清理并刷新登录',
    async (isTokenInvalid = false): Promise<LoginAnswer | 'relogin'> => {
      const { refreshToken, uid, cid } = readCredentials();
      const { serverIp: ip } = this.getStorage();
      if (!refreshToken || !uid || !cid || !ip) {
        this.update({ token: false });
        clearRefreshToken();
        return 'relogin';
      }
      return io.login.GoLoginToken({
        login_type: 1,
        ...clientIdentity,
        cid,
        uid,
        ip,
        refresh_token: refreshToken,
        isTokenInvalid,
      });
    },
  );

  /** Whoever asks while a renewal runs gets its outcome. */
  refreshToken = (showModal = false, isTokenInvalid = false): Promise<Renewal> => {
    this.#renewal ??= this.#renew(showModal, isTokenInvalid).finally(() => {
      this.#renewal = undefined;
    });
    return this.#renewal;
  };

  async #renew(showModal: boolean, isTokenInvalid: boolean): Promise<Renewal> {
    this.mainInfoAction.resetLoginPromise();
    const settle = this.mainInfoAction._loginPromiseResolve;
    const answer = await this.getRefreshToken(isTokenInvalid);
    const result: LoginAnswer = answer === 'relogin' ? {} : answer;
    const isOk = isResSuccess(result);
    const isRefused = answer === 'relogin' || isRefusal(result);
    const errCode = isOk ? 0 : Number(errCodeOf(result) || Number.NaN);
    if (isOk) this.fillLoginInfo(result, false, true);
    else if (errCode === EXPIRED) this.#expire(errMsgOf(result));
    else if (errCode > 0 && isRefused && showModal)
      showLoginLost(errMsgOf(result), errCode, () => this.#recover());
    settle?.(isOk && this.state.loginInfo);
    return { ...result.res, isOk, errCode, isRefused };
  }

  readonly refresh = action('刷新登录', async (logoutOnFail = true) => {
    const result = await this.refreshToken();
    if (result.isOk) return result;
    const networkErr = !result.isRefused;
    if (logoutOnFail) await this.logout({ offline: true, networkErr });
    return networkErr ? 'networkErr' : 'err';
  });

  readonly logout = action('退出登录', async (options: LogoutOptions = {}) => {
    const { offline = false, networkErr = false } = options;
    session.set('offline', offline);
    if (offline) {
      io.login.leave();
      this.#clearUp(options);
      return undefined;
    }
    void this.setPassword(null);
    // Before the farewell: who quits meanwhile has logged out all the same.
    if (!networkErr) clearCredentials();
    const answer = await io.login.GoLogout();
    if (!networkErr) this.delIdxDbSesStore();
    this.#clearUp(options);
    return answer;
  });

  delIdxDbSesStore = (): void => {
    const uid = this.state.loginInfo.get('uid');
    if (!uid) return;
    for (const prefix of SNAPSHOTS) void pageDatabase().delAnyStore(`${prefix}${uid}`);
  };

  /** One change for all observers: none may see the missing token beside credentials that still lie there. */
  #clearUp({ networkErr, needRefresh }: LogoutOptions): void {
    runInAction(() => {
      this.update({ token: null, cid: null, uid: null, name: null });
      if (!networkErr) {
        clearCredentials();
        session.set('currSesId', null);
      }
      session.set('token', null);
    });
    void inDesktop((host) => {
      void host.setLoginState(false);
      void host.backToLogin();
    });
    if (needRefresh || pageParams.zelvox_auth_key) reloadPage();
    event.emit(main.logout);
  }

  #expire(message: string): void {
    requestTip.show({
      errMsg: message || getText('connection.expired', '您的登录已过期请重新登录'),
      errStatus: 'error',
      duration: 3,
    });
    void this.logout({ offline: true });
  }

  #recover(): void {
    if (navigator.onLine) reloadPage();
    else void this.logout({ offline: true });
  }
}
