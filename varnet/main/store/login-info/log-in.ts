/*
 * Sends the login requests and turns their answers into marks, a filled session or a shown error.
 * `login` is the central path: it asks the server, hands a success to `fill` and settles the login
 * promise either way, so that waiting code goes on. `authLogin` uses it for values from the page's
 * address and then reloads the page, with a counter in session storage against endless reloads.
 * The other requests return marked copies of their answers and leave the session as it is.
 */
import { action } from 'mobx';
import { codeOf } from '../../../shared/answers/answer';
import clientIdentity, { packConfig } from '../../../shared/app-config';
import { session } from '../../../shared/page/storage';
import { pageParams } from '../../../shared/values/address';
import { LoadingMask } from '../../../shared/widgets/loading-mask';
import { isResSuccess } from '../../../shared/widgets/request-tip';
import { io } from '../../io';
import type { StoreState } from '..';
import type { MainInfoAction } from '../main-info';
import { isReplaced, type LoginAnswer } from './answer';
import { ERROR_SECONDS, loginError, showError } from './errors';
import type { Fill } from './fill';
import { reloadPage } from './reload-page';

type Rec = Record<string, unknown>;

const MOST_TRANSPARENT_TRIES = 3;
const TRIES_KEY = 'authLoginTries';

const NEW_DEVICE = 10_000_023;

interface LoginRequest {
  ip?: string;
  login_type?: string;
  auth_key?: string;
  isAuto?: boolean;
  /** Shows why the login failed. Without it, a tip does. */
  onFailure?: (reason: string) => void;
}

/** The ways in by password, by code and by what the page's address carries. */
export function logIn(
  { loginInfo: { loginInfo } }: Pick<StoreState, 'loginInfo'>,
  mainInfo: MainInfoAction,
  fill: Fill,
) {
  let isLastAuto = false;

  const login = action('登录', async (request: LoginRequest): Promise<LoginAnswer> => {
    // Takes out what isn't sent to the server; the rest overrides `ip` and the client's identity
    // below.
    const { isAuto = false, onFailure = showError, ...data } = request;
    isLastAuto = isAuto;
    mainInfo.resetLoginPromise();
    const asked: Promise<LoginAnswer> = io.login.GoLogin({ ip: '', ...clientIdentity, ...data });
    // A thrown error becomes an empty answer, which goes the way of a failure and still settles
    // the promise.
    const answer = await asked.catch((error: unknown): LoginAnswer => {
      console.error('Logging in failed', error);
      return {};
    });
    if (isResSuccess(answer)) {
      Object.assign(answer, { _isSuccess: true, _nextAutoLogin: isAuto });
      fill(answer, { isFirstLoginChecked: true });
      mainInfo._loginPromiseResolve?.(loginInfo);
      return answer;
    }
    // A new device is no failure to show: the mark tells the caller that a code is needed.
    if (codeOf(answer) === NEW_DEVICE) {
      answer._isNewDevice = true;
    } else if (!isReplaced(answer)) {
      onFailure(loginError(answer));
      if (pageParams.zelvox_auth_key) reloadPage();
    }
    mainInfo._loginPromiseResolve?.(false);
    return answer;
  });

  return {
    login,

    /** Whether the user wanted the last login to be repeated by itself. */
    wasAuto: (): boolean => isLastAuto,

    /** Logs in with what the page's address carries, once for each page without credentials. */
    authLogin: async (names: string[]): Promise<void> => {
      if (session.get('refreshToken') || !names.every((name) => pageParams[name])) return;
      // A missing count gives 0, so the counts 0, 1 and 2 let a try through and 3 stops it.
      const tries = Number(session.get(TRIES_KEY)) || 0;
      if (tries >= MOST_TRANSPARENT_TRIES) return;
      // Counted before the request, so a page that is left midway has used up a try as well.
      session.set(TRIES_KEY, tries + 1);
      const mask = new LoadingMask();
      mask.create();
      const given = Object.fromEntries(names.map((name) => [name, pageParams[name]]));
      const { changIpTo, loginTypeTransfer = '1' } = packConfig.login;
      const answer = await login({
        ip: changIpTo || location.origin,
        login_type: loginTypeTransfer,
        ...given,
      });
      mask.destroy();
      if (answer._isSuccess) session.remove(TRIES_KEY);
      // A first login must still set a password, and a reload would lose the session map that says
      // so.
      if (loginInfo.get('init')) return;
      // With `debug`, a failure delays this reload by 10 * 1000 = 10000 ms, so that the tip can be
      // read.
      const wait = pageParams.debug && !answer._isSuccess ? ERROR_SECONDS * 1000 : 0;
      setTimeout(reloadPage, wait);
    },

    getWayV2: async (data: Rec): Promise<LoginAnswer> => {
      const answer: LoginAnswer = await io.login.GoGetWayV2({ ...clientIdentity, ...data });
      return { ...answer, _isSuccess: isResSuccess(answer) };
    },

    verifyAccountsV2: async (data: Rec): Promise<LoginAnswer> => {
      const answer: LoginAnswer = await io.login.GoVerifyAccountsV2({ ...clientIdentity, ...data });
      const _isNewDevice = codeOf(answer) === NEW_DEVICE;
      return { ...answer, _isSuccess: isResSuccess(answer), _isNewDevice };
    },

    getCaptcha: async (ip: string, data: Rec): Promise<LoginAnswer> => {
      // `login_type` 1 is a default that `data` can replace.
      const request = { login_type: 1, ...clientIdentity, ...data };
      const answer: LoginAnswer = await io.login.GoGetCaptcha(ip, request);
      return { ...answer, _isSuccess: isResSuccess(answer) };
    },
  };
}

export type LogIn = ReturnType<typeof logIn>;
