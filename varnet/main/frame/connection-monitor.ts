import { observable, runInAction } from 'mobx';
import { getText } from '../../shared/lang';
import { isResSuccess } from '../../shared/request-tip';
import { toast } from '../../shared/toast';
import { event } from '../event/bus';
import { io } from '../io';
import { store } from '../store';
import { showConnectionNotice } from './connection-notice';
import { wsLog } from './ws-log';

const TOAST_DELAY = 3000;
const REBIRTH_DELAY = 300;
const REFRESH_DELAY = 300;
const KEEP_ALIVE_PERIOD = 30_000;
const NETWORK_WARNING_SECONDS = 5;

/** Codes of a keep-alive that mean: this token is worth nothing any more. */
const INVALID_TOKEN = [117, 125];

type Rec = Record<string, unknown>;
type Close = () => void;

function codeOf(answer: Rec): number {
  const { err_code } = (answer.res ?? {}) as Rec;
  return Number(err_code) || Number(answer.err_code) || 0;
}

const needsToken = (answer: Rec): boolean => answer.needRefreshToken === true;

/**
 * Watches the link to the messaging server. It speaks up after three seconds of trouble, renews the
 * login when that helps, and tells the modules once the link works again.
 */
export class ConnectionMonitor {
  #toastTimer: ReturnType<typeof setTimeout> | undefined;
  #closeToast: Close | undefined;
  /** The latest cause, for the notice's tooltip. */
  readonly #detail = observable.box('');
  #rebirthTimer: ReturnType<typeof setTimeout> | undefined;
  #isUnconfirmed = false;
  #isRelogging = false;
  #lastKeepAlive = 0;
  #closeWarning: Close | undefined;
  #refreshTimer: ReturnType<typeof setTimeout> | undefined;
  #waitingForRefresh: (() => void)[] = [];

  readonly #events = [
    io.login.ToKeepAlive,
    io.ToDisconnect,
    io.ToConnect,
    io.ToConnectError,
    io.ToReconnect,
    io.ToReconnectError,
    io.ToReLogoning,
    io.ToReLogon,
    io.ToReLogonError,
  ];

  start(): void {
    window._hideErrorToast = () => this.hideToast();
    io.login.ToKeepAlive.on((answer: Rec) => this.#onKeepAlive(answer));
    io.ToDisconnect.on(() => {
      wsLog('WS断开连接');
      this.showToast(getText('connection.causes.broken', '服务器通讯中断'), 'WebSocketErr');
    });
    io.ToConnectError.on(() =>
      this.showToast(getText('connection.causes.connect', '连接服务器失败'), 'WebSocketErr'),
    );
    io.ToReconnectError.on(() => {
      wsLog('WS重连失败');
      this.showToast(getText('connection.causes.reconnect', '重连服务器失败'), 'WebSocketErr');
    });
    io.ToConnect.on(() => this.hideToast());
    io.ToReconnect.on(() => this.hideToast());
    io.ToReLogoning.on(() => {
      this.#isRelogging = true;
    });
    io.ToReLogon.on(() => {
      this.#isRelogging = false;
      this.hideToast();
    });
    io.ToReLogonError.on((answer: Rec) => this.#onReLogonError(answer));
    window.addEventListener('offline', this.#onOffline);
    window.addEventListener('online', this.#onOnline);
  }

  stop(): void {
    window._hideErrorToast = undefined;
    for (const pushes of this.#events) pushes.offAll();
    window.removeEventListener('offline', this.#onOffline);
    window.removeEventListener('online', this.#onOnline);
    clearTimeout(this.#rebirthTimer);
    clearTimeout(this.#refreshTimer);
    this.hideToast();
    this.#closeWarning?.();
  }

  showToast(message?: string, code?: string): void {
    event.emit('socketStateChange', 'offline');
    clearTimeout(this.#rebirthTimer);
    this.#rebirthTimer = undefined;
    this.#isUnconfirmed = true;
    clearTimeout(this.#toastTimer);
    this.#toastTimer = setTimeout(() => this.#openToast(message, code), TOAST_DELAY);
  }

  hideToast(): void {
    event.emit('socketStateChange', 'online');
    clearTimeout(this.#toastTimer);
    this.#toastTimer = undefined;
    this.#closeToast?.();
    this.#closeToast = undefined;
  }

  /** The last request of a burst counts, and all of them wait for its end. */
  refreshLogin(isTokenInvalid = false, warn = false): Promise<void> {
    clearTimeout(this.#refreshTimer);
    this.#refreshTimer = setTimeout(async () => {
      const waiting = this.#waitingForRefresh;
      this.#waitingForRefresh = [];
      await this.#renew(isTokenInvalid, warn);
      for (const resolve of waiting) resolve();
    }, REFRESH_DELAY);
    return new Promise((resolve) => {
      this.#waitingForRefresh.push(resolve);
    });
  }

  /** The machine slept, and the link may have died without a word. */
  async onUnlock(): Promise<void> {
    if (this.#isRelogging) {
      wsLog('屏幕解锁，正在重登中');
    } else if (Date.now() - this.#lastKeepAlive > KEEP_ALIVE_PERIOD) {
      wsLog('屏幕解锁，心跳停止已超过一个周期，尝试重连重登');
      this.showToast(getText('connection.causes.sleep', '通讯中断，重连中...'));
      await this.refreshLogin();
    } else {
      wsLog('屏幕解锁，心跳停止未超过一个周期，尝试重发心跳');
      if (store.state.loginInfo.loginInfo.get('uid')) void io.login.GoKeepAlive();
    }
  }

  async #renew(isTokenInvalid: boolean, warn: boolean): Promise<void> {
    if (!store.state.loginInfo.loginInfo.get('uid')) return;
    const result = await store.action.loginInfo.refreshToken(true, isTokenInvalid);
    if (result.isOk) {
      this.hideToast();
      return;
    }
    if (!warn) return;
    this.#closeWarning?.();
    if (result.errCode >= 0) return;
    this.#closeWarning = toast.warning({
      content: getText('connection.check', '请检查网络，若网络正常，可尝试重启APP。'),
      duration: NETWORK_WARNING_SECONDS,
      animate: true,
    });
  }

  #openToast(message: string | undefined, code: string | undefined): void {
    const state = navigator.onLine
      ? getText('connection.online', '[网络正常]')
      : getText('connection.offline', '[网络断开]');
    const what = message ?? getText('error.netError');
    const retrying = getText('connection.retrying', ' 自动重试中...');
    const detail = `${what}${state}${code ? `(${code})` : ''}${retrying}`;
    this.#toastTimer = undefined;
    runInAction(() => this.#detail.set(detail));
    // A notice that came and went with every attempt would flicker.
    if (this.#closeToast) return;
    const close = showConnectionNotice({
      detail: this.#detail,
      retry: () => void this.refreshLogin(true, true),
      onGone: () => {
        if (this.#closeToast === close) this.#closeToast = undefined;
      },
    });
    this.#closeToast = close;
  }

  #onKeepAlive(answer: Rec): void {
    if (!isResSuccess(answer)) {
      this.#onLostBeat(answer);
      return;
    }
    this.#lastKeepAlive = Date.now();
    if (this.#isUnconfirmed) {
      this.#isUnconfirmed = false;
      this.#rebirthTimer ??= setTimeout(() => {
        this.#rebirthTimer = undefined;
        event.emit('pellinWebSocketRebirth');
      }, REBIRTH_DELAY);
    }
    this.hideToast();
    if (needsToken(answer)) void this.refreshLogin(true);
  }

  #onLostBeat(answer: Rec): void {
    this.showToast(getText('connection.causes.beat', '服务器通讯异常'), 'HeartbeatErr');
    const code = codeOf(answer);
    if (code === 0 || !navigator.onLine) return;
    wsLog('心跳失败，但网络连通，启动重登');
    void this.refreshLogin(INVALID_TOKEN.includes(code));
  }

  #onReLogonError(answer: Rec): void {
    this.#isRelogging = false;
    if (needsToken(answer)) void this.refreshLogin(true);
    else if (!window._tokenErrModal)
      this.showToast(getText('connection.causes.login', '重新登录失败'), 'ReLoginErr');
  }

  readonly #onOffline = (): void => {
    wsLog('网络连接中断');
    this.showToast(getText('connection.causes.network', '通讯连接中断'), 'NetworkErr');
  };

  readonly #onOnline = (): void => {
    if (this.#toastTimer || this.#closeToast) {
      wsLog(this.#isRelogging ? '网络连接恢复，正在重登中' : '网络连接恢复');
    }
    void this.refreshLogin();
  };
}
