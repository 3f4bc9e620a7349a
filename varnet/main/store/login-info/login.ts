/*
 * Logs a user in and turns the server's answer into the session. `login` resets the shared login
 * promise before it asks, and settles it with the filled login record or with false, so code
 * waiting on that promise learns of both ends. Password, address and QR logins all meet in
 * `fillLoginInfo`, which writes storage first, then the state, and completes the user's data a
 * moment later. Setting a new password builds on the same path: it verifies the account, logs in
 * again, and reads the `init` field of the state to see whether that worked.
 */
import { action } from 'mobx';
import { pageParams } from '../../../shared/address';
import clientIdentity, { packConfig } from '../../../shared/app-config';
import { getText } from '../../../shared/lang';
import { userInfoFormat } from '../../../shared/records';
import { isResSuccess, requestTip } from '../../../shared/request-tip';
import { local, session } from '../../../shared/storage';
import { inDesktop } from '../../desktop';
import { io } from '../../io';
import { LoadingMask } from '../../login/loading-mask';
import { fillAddresses, firstAddress } from './addresses';
import { errCodeOf, errMsgOf, isRefusal, isReplaced, type LoginAnswer, sessionOf } from './answer';
import { LoginInfoBase } from './base';
import {
  keepCredentials,
  keepPassword,
  readCredentials,
  readPassword,
  renewCredentials,
} from './credentials';

type Rec = Record<string, unknown>;

/**
 * In seconds, as the tip takes it; `authLogin` multiplies it by 1000 for its timer.
 */
const ERROR_SECONDS = 10;
const MOST_TRANSPARENT_TRIES = 3;
/**
 * Counts in session storage, because each try ends in a reload that would wipe a variable.
 */
const TRIES_KEY = 'authLoginTries';
/**
 * In milliseconds.
 */
const FILL_DELAY = 200;

/**
 * These codes are strings because they are compared with `===`; only the range check in
 * `loginError` converts to a number.
 */
const NEW_DEVICE = '10000023';
const ACCOUNT_DISABLED = '10000021';
const ORGANISATION_DISABLED = '10000100';

/** What the user can do about it; codes below 500, too, mean that the server is ill. */
function loginError(answer: LoginAnswer): string {
  // A refusal with code 10000021 passes the range check and gets the text for a disabled account.
  // A refusal with 404 stops at the check and reads as a server error, and so does any answer that
  // isn't a refusal, whatever its code.
  const code = errCodeOf(answer);
  if (!isRefusal(answer) || Number(code) < 500) return getText('error.serverError');
  if (code === ACCOUNT_DISABLED) return getText('loginPage.accountDisabled');
  if (code === ORGANISATION_DISABLED) return getText('loginPage.orgDisabled');
  return errMsgOf(answer) || getText('error.serverError');
}

function showError(errMsg: string): void {
  requestTip.show({ errMsg, errStatus: 'error', duration: ERROR_SECONDS });
}

/** Without the question that the page asks before somebody leaves it. */
export function reloadPage(): void {
  window._refresh_im_page = true;
  location.reload();
}

/**
 * `login` takes out `isAuto` and `onFailure` for itself; whatever else is in the request goes to
 * the server.
 */
export interface LoginRequest {
  ip?: string;
  login_type?: string;
  auth_key?: string;
  isAuto?: boolean;
  /** Shows why it failed; without one, a tip does. */
  onFailure?: (reason: string) => void;
}

/** All ways in. */
export abstract class LoginActions extends LoginInfoBase {
  abstract logout(options?: Rec): Promise<unknown>;

  /** What the user chose with the last login. */
  #isAuto = false;

  /** Logs in with what the page's address carries, once for each page without credentials. */
  authLogin = async (names: string[]): Promise<void> => {
    // Stored credentials win over the address, and a single absent or empty parameter among
    // `names` calls the login off.
    if (session.get('refreshToken') || !names.every((name) => pageParams[name])) return;
    const tries = Number(session.get(TRIES_KEY)) || 0;
    // The count goes up before the request, so a try that never comes back counts too. Stored
    // values 0, 1 and 2 let a try through; at 3 the page stops, which ends what would otherwise be
    // an endless chain of reloads.
    if (tries >= MOST_TRANSPARENT_TRIES) return;
    session.set(TRIES_KEY, tries + 1);
    const mask = new LoadingMask();
    mask.create();
    const given = Object.fromEntries(names.map((name) => [name, pageParams[name]]));
    const { changIpTo, loginTypeTransfer = '1' } = packConfig.login;
    // `given` is spread last, so an `ip` or `login_type` from the address replaces the configured
    // one.
    const answer = await this.login({
      ip: changIpTo || location.origin,
      login_type: loginTypeTransfer,
      ...given,
    });
    mask.destroy();
    if (answer._isSuccess) session.remove(TRIES_KEY);
    // A first login still has to choose a password on this page, and a reload would interrupt
    // that.
    if (this.state.loginInfo.get('init')) return;
    // In debug mode a failed login leaves its message readable for 10 × 1000 ms; otherwise the
    // reload follows at once.
    const wait = pageParams.debug && !answer._isSuccess ? ERROR_SECONDS * 1000 : 0;
    setTimeout(reloadPage, wait);
  };

  /**
   * A falsy result, such as no path chosen, leaves the former directory in place.
   */
  readonly chooseDownloadPath = action('选择并设置下载文件存储目录', async () => {
    const uid = this.state.loginInfo.get('uid');
    const downloadPath = await inDesktop((host) => host.chooseDownloadPath(uid));
    if (downloadPath) this.update({ downloadPath });
  });

  readonly setPassword = action('存储password', (password: string | null) =>
    keepPassword(password),
  );

  readonly getPassword = action('获取password', (): string | null => readPassword());

  /**
   * The password is always empty here; the name is the one that `fillLoginInfo` stored at the last
   * login.
   */
  getUnamePwd = () => ({ pwd: '', uname: local.get<string>('uname') ?? '' });

  readonly setServerIp = action('存储服务Ip', (address: string) => local.set('serverIp', address));

  readonly getStorage = action('获取浏览器存储信息', () => ({
    ...readCredentials(),
    serverIp: local.get<string>('serverIp'),
    token: session.get<string>('token'),
    offline: session.get<boolean>('offline'),
  }));

  getWayV2 = async (data: Rec): Promise<LoginAnswer> => {
    const answer: LoginAnswer = await io.login.GoGetWayV2({ ...clientIdentity, ...data });
    return { ...answer, _isSuccess: isResSuccess(answer) };
  };

  verifyAccountsV2 = async (data: Rec): Promise<LoginAnswer> => {
    const answer: LoginAnswer = await io.login.GoVerifyAccountsV2({ ...clientIdentity, ...data });
    const _isNewDevice = answer.err_code === NEW_DEVICE;
    return { ...answer, _isSuccess: isResSuccess(answer), _isNewDevice };
  };

  /**
   * Resolves even when the login fails, so callers must look at `_isSuccess` and `_isNewDevice`
   * instead of catching.
   */
  readonly login = action('登录', async (request: LoginRequest): Promise<LoginAnswer> => {
    const { isAuto = false, onFailure = showError, ...data } = request;
    this.#isAuto = isAuto;
    this.mainInfoAction.resetLoginPromise();
    // Later spreads win: the empty `ip` is only a default for requests that bring none.
    const asked: Promise<LoginAnswer> = io.login.GoLogin({ ip: '', ...clientIdentity, ...data });
    // A rejected request becomes an empty answer, so it runs through the failure branch below and
    // the login promise still gets settled.
    const answer = await asked.catch((error: unknown): LoginAnswer => {
      console.error('Logging in failed', error);
      return {};
    });
    if (isResSuccess(answer)) {
      // `fillLoginInfo` reads `_nextAutoLogin` to decide how the credentials are kept, so it has
      // to be set before that call.
      Object.assign(answer, { _isSuccess: true, _nextAutoLogin: isAuto });
      this.fillLoginInfo(answer, true);
      this.mainInfoAction._loginPromiseResolve?.(this.state.loginInfo);
      return answer;
    }
    // A new device isn't reported as an error: the caller gets the mark and carries on from there.
    // A replaced login stays silent as well; the rest goes to `onFailure`.
    if (errCodeOf(answer) === NEW_DEVICE) {
      answer._isNewDevice = true;
    } else if (!isReplaced(answer)) {
      onFailure(loginError(answer));
      if (pageParams.zelvox_auth_key) reloadPage();
    }
    this.mainInfoAction._loginPromiseResolve?.(false);
    return answer;
  });

  getCaptcha = async (ip: string, data: Rec): Promise<LoginAnswer> => {
    const request = { login_type: 1, ...clientIdentity, ...data };
    // An absent answer turns into an empty object, so the success check has something to look at.
    const answer: LoginAnswer = (await io.login.GoGetCaptcha(ip, request)) ?? {};
    return { ...answer, _isSuccess: isResSuccess(answer) };
  };

  readonly createQrcodeByStr = action(
    '生成二维码图片DataUrl',
    (text: string, size = 20, margin = 30): string =>
      io.login.createQrcodeByStr(text, size, margin),
  );

  readonly getQRCode = action('获取二维码', (device: typeof clientIdentity & { ip: string }) =>
    io.login.GoGetQRcode(device),
  );

  stopQRCode = (): void => io.login.stopQRcode();

  /**
   * Without an account in the answer nothing is filled and the login promise stays pending. Unlike
   * `login`, it passes false for `isFirstLoginChecked`.
   */
  readonly loginQR = action('二维码登录', (answer: LoginAnswer, isAuto: boolean) => {
    const { account } = (answer.user_info ?? {}) as { account?: string };
    if (!account) return;
    answer._nextAutoLogin = isAuto;
    this.fillLoginInfo(answer, false);
    this.mainInfoAction._loginPromiseResolve?.(this.state.loginInfo);
  });

  readonly getUserInfo = action('忘记密码邮件重置step01', (data: Rec) =>
    io.user.GetUserInfoAccount(data),
  );

  readonly forgetPwd = action('忘记密码邮件重置step02', (data: Rec) => io.user.GoForgetPwd(data));

  readonly getPwConfig = action('忘记密码邮件重置', () => io.user.GoPwdConfig());

  readonly resetPwd = action(
    '首次登录重置密码',
    async (data: { type: string; uname: string; password: string; newPwd: string }) => {
      const { loginInfo } = this.state;
      // Read before the request, so the ids are those of the user who asked for the change.
      const [uid, cid] = [loginInfo.get('uid'), loginInfo.get('cid')];
      const answer: LoginAnswer = await io.user.GoResetPwd({
        reset_type: data.type,
        user_info: { cid, uid, new_password: data.newPwd, old_password: data.password },
      });
      if (!isResSuccess(answer)) {
        showError(String(answer.err_msg || answer.res?.err_msg || ''));
        return answer;
      }
      // A successful login overwrites `init` through `fillLoginInfo`, which is why the next check
      // can tell how it went.
      if (local.get('serverIp')) await this.#logInAgain(data.uname, data.newPwd);
      if (loginInfo.get('init')) {
        // The new login failed: the user types the new password.
        this.update({ init: false });
        void this.logout({ offline: true });
      }
      requestTip.show({ errType: 'resetPwd', errCode: errCodeOf(answer) });
      return answer;
    },
  );

  preprocessUrl = (url = ''): string => fillAddresses(url, this.state.loginInfo.get('addrConf'));

  /** With the new password, into the organisation that the user was logged in to. */
  async #logInAgain(account: string, password: string): Promise<void> {
    const { authTransparent } = packConfig.login;
    if (authTransparent) return this.authLogin(authTransparent);
    const ip = local.getServerIp();
    const verified = await this.verifyAccountsV2({ ip, login_type: '1', account, password });
    const accounts = Array.isArray(verified.datas) ? (verified.datas as Rec[]) : [];
    const { loginInfo } = this.state;
    // An account without a `cid` matches on `uid` alone. If none matches, the first account
    // serves; an empty list gives no key, and the function returns without a login.
    const same = accounts.find(
      ({ uid, cid }) => uid === loginInfo.get('uid') && (!cid || cid === loginInfo.get('cid')),
    );
    const auth_key = (same ?? accounts[0])?.auth_key;
    if (!auth_key) return;
    // `login` stores this choice anew and takes false when it is left out, so the earlier choice
    // has to be handed on.
    const isAuto = this.#isAuto;
    await this.login({ ip, login_type: '8', auth_key: String(auth_key), isAuto });
  }

  /** Turns a login's answer into the session. A first login gets no token before its new password. */
  protected fillLoginInfo(
    answer: LoginAnswer,
    isFirstLoginChecked: boolean,
    isRenewed = false,
  ): void {
    // While `init` is set, neither token nor credentials are stored, only the account name and the
    // state's fields.
    const values = sessionOf(answer, isFirstLoginChecked);
    if (values.account) local.set('uname', values.account);
    if (!values.init) {
      values.token = answer.token;
      session.set('token', answer.token);
      const { refreshToken, cid, uid } = values;
      const kept = { refreshToken: String(refreshToken), cid: String(cid), uid: String(uid) };
      if (isRenewed) renewCredentials(kept);
      else keepCredentials(kept, answer._nextAutoLogin === true);
    }
    // Comes after the storage writes, so whatever reacts to the new token finds them done.
    this.update(values);
    setTimeout(() => void this.#completeUser(answer), FILL_DELAY);
    const contentServer = firstAddress(answer.addr_conf, 'web_fed') || local.getServerIp();
    void inDesktop((host) => host.setWebFedConf(contentServer));
  }

  /**
   * Reads the `uid` when the timer fires, not when the login came in; after a logout in between it
   * is empty and nothing happens.
   */
  async #completeUser({ user_info }: LoginAnswer): Promise<void> {
    const uid = String(this.state.loginInfo.get('uid') ?? '');
    if (!uid) return;
    void this.userInfoAction.batchQueryUserFields([uid]);
    // Started before the host is asked, so both run side by side. It is awaited before the final
    // update, so the login's own user data go in after the stored snapshot.
    const snapshotRead = this.userInfoAction.idxDbReady();
    const downloadPath = await inDesktop((host) => host.getDownloadPath(uid));
    if (downloadPath) this.update({ downloadPath });
    await snapshotRead;
    // The awaits above leave time for a logout or another login, and these data must not be
    // written for a user who has gone.
    if (this.state.loginInfo.get('uid') !== uid) return;
    this.userInfoAction.update({ uid, data: userInfoFormat((user_info ?? {}) as Rec) });
  }
}
