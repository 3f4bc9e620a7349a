/*
 * Renews a login with the stored refresh token and deals with the ways it can fail. All renewals
 * go through `refreshToken`, which lets one run at a time; `renew` resets the login promise, asks
 * the server, then fills the session, logs out an expired login or opens the dialog, and settles
 * the promise last. `refresh` adds a logout on failure and tells a refusal from a network error.
 */
import { action } from 'mobx';
import { codeOf, reasonOf } from '../../../shared/answers/answer';
import clientIdentity from '../../../shared/app-config';
import { getText } from '../../../shared/lang';
import { local } from '../../../shared/page/storage';
import { isResSuccess, requestTip } from '../../../shared/widgets/request-tip';
import { io } from '../../io';
import type { StoreState } from '..';
import type { MainInfoAction } from '../main-info';
import { isRefusal, type LoginAnswer } from './answer';
import { clearRefreshToken, readCredentials } from './credentials';
import type { Fill } from './fill';
import type { LogOut } from './log-out';
import { showLoginLost } from './login-lost';
import { reloadPage } from './reload-page';
import type { SessionRecord } from './session-record';

/**
 * A number, unlike the string codes of the login itself, because `codeOf` is compared with it by
 * `===`.
 */
const EXPIRED = 10000017;

/** How a renewed login went. */
interface Renewal extends Record<string, unknown> {
  isOk: boolean;
  errCode: number;
  /** The server itself said no: trying again leads nowhere. */
  isRefused: boolean;
}

interface Needs {
  mainInfo: MainInfoAction;
  record: Pick<SessionRecord, 'update'>;
  fill: Fill;
  logOut: Pick<LogOut, 'logout'>;
}

/** Stays logged in with the refresh token of the last login. */
export function renewal(
  { loginInfo: { loginInfo } }: Pick<StoreState, 'loginInfo'>,
  { mainInfo, record, fill, logOut }: Needs,
) {
  // Set only while a renewal is under way.
  let running: Promise<Renewal> | undefined;

  const getRefreshToken = action(
    '清理并刷新登录',
    async (isTokenInvalid = false): Promise<LoginAnswer | 'relogin'> => {
      const { refreshToken, uid, cid } = readCredentials();
      const ip = local.get<string>('serverIp');
      // With any of the four missing there is nothing to ask with: the token is marked false, the
      // refresh token goes, and no request is sent.
      if (!refreshToken || !uid || !cid || !ip) {
        record.update({ token: false });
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

  function expire(message: string): void {
    requestTip.show({
      errMsg: message || getText('connection.expired', '您的登录已过期请重新登录'),
      errStatus: 'error',
      duration: 3,
    });
    void logOut.logout({ offline: true });
  }

  function recover(): void {
    if (navigator.onLine) reloadPage();
    else void logOut.logout({ offline: true });
  }

  async function renew(showModal: boolean, isTokenInvalid: boolean): Promise<Renewal> {
    mainInfo.resetLoginPromise();
    // Taken now, because a logout or new login during the request may reset the promise and put
    // another resolver in its place.
    const settle = mainInfo._loginPromiseResolve;
    const answer = await getRefreshToken(isTokenInvalid);
    const result: LoginAnswer = answer === 'relogin' ? {} : answer;
    const isOk = isResSuccess(result);
    const isRefused = answer === 'relogin' || isRefusal(result);
    // Without a code this is NaN, which fails both comparisons below. So a lost connection, or
    // 'relogin' with its empty result, brings up neither the expiry tip nor the dialog.
    const errCode = isOk ? 0 : codeOf(result, Number.NaN);
    if (isOk) fill(result, { isRenewed: true });
    else if (errCode === EXPIRED) expire(reasonOf(result));
    else if (errCode > 0 && isRefused && showModal)
      showLoginLost(reasonOf(result), errCode, recover);
    settle?.(isOk && loginInfo);
    // `res` is spread first, so its fields can't replace the three computed ones.
    return { ...result.res, isOk, errCode, isRefused };
  }

  /** Whoever asks while a renewal runs gets its outcome. */
  const refreshToken = (showModal = false, isTokenInvalid = false): Promise<Renewal> => {
    // A second caller's arguments have no effect while the first renewal runs: its `showModal`
    // decides. Clearing in `finally` lets the next call start afresh after a failure too.
    running ??= renew(showModal, isTokenInvalid).finally(() => {
      running = undefined;
    });
    return running;
  };

  return {
    getRefreshToken,
    refreshToken,

    refresh: action('刷新登录', async (logoutOnFail = true) => {
      const result = await refreshToken();
      if (result.isOk) return result;
      // Anything but the server's own no counts as a network error, worth another try.
      const networkErr = !result.isRefused;
      if (logoutOnFail) await logOut.logout({ offline: true, networkErr });
      return networkErr ? 'networkErr' : 'err';
    }),
  };
}
