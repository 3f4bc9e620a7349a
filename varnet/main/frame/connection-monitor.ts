import type { NoticeOn } from 'relvo';
import { codeOf, isResSuccess } from '../../shared/answers/answer';
import { getText } from '../../shared/lang';
import { toast } from '../../shared/widgets/toast';
import { event } from '../event/bus';
import { io } from '../io';
import { store } from '../store';
import { ConnectionNotice } from './connection-notice';
import { wsLog } from './ws-log';

const REBIRTH_DELAY = 300;
const REFRESH_DELAY = 300;
const KEEP_ALIVE_PERIOD = 30_000;
const NETWORK_WARNING_SECONDS = 5;

// A broken link comes back and logs on by itself within seconds. These tries are for what that
// doesn't heal.
const TRY_DELAYS = [5000, 10_000, 20_000, 30_000];

/** Codes of a keep-alive that mean: this token is worth nothing any more. */
const INVALID_TOKEN = [117, 125];

type Rec = Record<string, unknown>;

const needsToken = (answer: Rec): boolean => answer.needRefreshToken === true;

/** Varies a delay, so that not all clients of a restarted server come back at once. */
const spread = (delay: number): number => delay * (0.75 + Math.random() / 2);

/**
 * Knows whether the client is online, and sees to it that it gets there again:
 *
 *     online ── trouble ──▶ offline: the modules hear of it at once, the user after three seconds,
 *        ▲                     │     and there is always a next try
 *        └─ logon, good beat ──┘
 *
 * Nothing but a logon or a beat that the server took ends the tries. What a try meets needn't be
 * understood: the next one is set before it starts. Only a no of the server itself leads elsewhere,
 * to the dialog of a lost login or to the login page.
 */
export class ConnectionMonitor {
  readonly #notice = new ConnectionNotice(() => void this.refreshLogin(true, true));
  /** Set exactly while the client is offline. */
  #nextTry: ReturnType<typeof setTimeout> | undefined;
  #tries = 0;
  #rebirthTimer: ReturnType<typeof setTimeout> | undefined;
  #isUnconfirmed = false;
  #isRelogging = false;
  #hasStopped = false;
  #lastKeepAlive = 0;
  #closeWarning: (() => void) | undefined;
  #refreshTimer: ReturnType<typeof setTimeout> | undefined;
  #waitingForRefresh: (() => void)[] = [];
  #listeners: (() => void)[] = [];

  start(): void {
    window._hideErrorToast = () => this.#notice.hide();
    this.#on(io.login.ToKeepAlive, (answer) => this.#onKeepAlive(answer));
    this.#on(io.ToDisconnect, () => {
      wsLog('WS断开连接');
      this.#offline(getText('connection.causes.broken', '服务器通讯中断'), 'WebSocketErr');
    });
    this.#on(io.ToConnectError, () =>
      this.#offline(getText('connection.causes.connect', '连接服务器失败'), 'WebSocketErr'),
    );
    this.#on(io.ToReconnectError, () => {
      wsLog('WS重连失败');
      this.#offline(getText('connection.causes.reconnect', '重连服务器失败'), 'WebSocketErr');
    });
    this.#on(io.ToReLogoning, () => {
      this.#isRelogging = true;
    });
    this.#on(io.ToReLogon, () => {
      // Pushes that were sent between the old link and the new one are lost, even if the old one
      // was replaced on purpose.
      this.#isUnconfirmed = true;
      this.#online();
    });
    this.#on(io.ToReLogonError, (answer) => {
      this.#logonFailed();
      if (needsToken(answer)) void this.refreshLogin(true);
    });
    window.addEventListener('offline', this.#onNetworkLost);
    window.addEventListener('online', this.#onNetworkBack);
    // The link may have broken before this monitor listened.
    if (!io.login.isLoggedOn) this.#logonFailed();
  }

  stop(): void {
    this.#hasStopped = true;
    window._hideErrorToast = undefined;
    for (const stop of this.#listeners.splice(0)) stop();
    window.removeEventListener('offline', this.#onNetworkLost);
    window.removeEventListener('online', this.#onNetworkBack);
    clearTimeout(this.#rebirthTimer);
    clearTimeout(this.#refreshTimer);
    this.#online();
    this.#closeWarning?.();
  }

  /**
   * Calls in quick succession lead to one refresh, with the arguments of the last; all of them wait
   * for it.
   */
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

  /** While the machine slept, the link may have died unnoticed. */
  async onUnlock(): Promise<void> {
    if (this.#isRelogging) {
      wsLog('屏幕解锁，正在重登中');
    } else if (Date.now() - this.#lastKeepAlive > KEEP_ALIVE_PERIOD) {
      wsLog('屏幕解锁，心跳停止已超过一个周期，尝试重连重登');
      this.#offline(getText('connection.causes.sleep', '通讯中断，重连中...'));
      await this.refreshLogin();
    } else {
      wsLog('屏幕解锁，心跳停止未超过一个周期，尝试重发心跳');
      if (store.state.loginInfo.loginInfo.get('uid')) void io.login.GoKeepAlive();
    }
  }

  #on<Payload>(notice: NoticeOn<Payload>, listener: (payload: Payload) => void): void {
    const key = notice.on(listener);
    this.#listeners.push(() => notice.off(key));
  }

  #offline(cause: string, code?: string): void {
    event.emit('socketStateChange', 'offline');
    clearTimeout(this.#rebirthTimer);
    this.#rebirthTimer = undefined;
    this.#isUnconfirmed = true;
    this.#isRelogging = false;
    this.#notice.show(cause, code);
    if (!this.#nextTry) this.#tryLater();
  }

  #online(): void {
    event.emit('socketStateChange', 'online');
    clearTimeout(this.#nextTry);
    this.#nextTry = undefined;
    this.#tries = 0;
    this.#isRelogging = false;
    this.#notice.hide();
  }

  #tryLater(): void {
    const delay = TRY_DELAYS[this.#tries] ?? TRY_DELAYS.at(-1) ?? 0;
    this.#nextTry = setTimeout(() => {
      this.#tries += 1;
      this.#tryLater();
      // The link may be fine, for instance if only the browser believed it was offline. A
      // keep-alive tells.
      if (io.login.isLoggedOn) void io.login.GoKeepAlive();
      // The dialog of a lost login waits for the user.
      else if (!window._tokenErrModal) void this.refreshLogin();
    }, spread(delay));
  }

  async #renew(isTokenInvalid: boolean, warn: boolean): Promise<void> {
    if (!store.state.loginInfo.loginInfo.get('uid')) return;
    const result = await store.action.loginInfo.refreshToken(true, isTokenInvalid);
    if (this.#hasStopped || result.isRefused) return;
    if (result.isOk) return this.#online();
    // If the link still stands, the next keep-alive asks again for a new token.
    if (!io.login.isLoggedOn) this.#logonFailed();
    if (!warn) return;
    this.#closeWarning?.();
    this.#closeWarning = toast.warning({
      content: getText('connection.check', '请检查网络，若网络正常，可尝试重启APP。'),
      duration: NETWORK_WARNING_SECONDS,
      animate: true,
    });
  }

  #logonFailed(): void {
    if (window._tokenErrModal) return;
    this.#offline(getText('connection.causes.login', '重新登录失败'), 'ReLoginErr');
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
    this.#online();
    if (needsToken(answer)) void this.refreshLogin(true);
  }

  #onLostBeat(answer: Rec): void {
    this.#offline(getText('connection.causes.beat', '服务器通讯异常'), 'HeartbeatErr');
    // A broken link comes back by itself. If the link stands, only a new logon helps.
    if (!io.login.isLoggedOn || !navigator.onLine) return;
    wsLog('心跳失败，但网络连通，启动重登');
    void this.refreshLogin(INVALID_TOKEN.includes(codeOf(answer)));
  }

  readonly #onNetworkLost = (): void => {
    wsLog('网络连接中断');
    this.#offline(getText('connection.causes.network', '通讯连接中断'), 'NetworkErr');
  };

  readonly #onNetworkBack = (): void => {
    if (this.#nextTry) {
      wsLog(this.#isRelogging ? '网络连接恢复，正在重登中' : '网络连接恢复');
    }
    void this.refreshLogin();
  };
}
