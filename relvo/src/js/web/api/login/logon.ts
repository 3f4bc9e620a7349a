import { castArray } from 'lodash-es';
import type { InitSockets } from '../../../entry/init-sockets';
import { isSuccess } from '../../../helpers/is-success';
import type { PlainRecord, Rec, RequestOptions } from '../../../types';
import { getErr } from '../../../util/fetch';
import { emit, geData, socketSymbol } from '../../data-handle/main';
import { login } from '../../protocol/login';
import { loginLog } from './log';
import { clearTokenExpTs } from './token';

// The token is refreshed only this often: otherwise a failing refresh and the next re-logon could
// cause each other without end.
const REFRESH_PAUSE_S = 60;

/** Tells the server who is at the other end of a link: of a new one, and of each that replaces a lost one. */
export class Logon {
  #reconnectKey = '';
  #refreshAskedAt = 0;

  constructor(private readonly io: InitSockets) {}

  /**
   * Opens a link to the address and logs on there. A link that this fails on is closed again: whoever
   * wants to stay logged in tries anew from the start.
   */
  async open(
    address: string,
    record: () => PlainRecord,
    addData: Rec,
    signal: AbortSignal,
  ): Promise<Rec> {
    this.forget();
    this.io.ws(address);
    const close = () => void this.io.close();
    signal.addEventListener('abort', close);
    const stands = await this.#linkStands(signal);
    const answer: Rec = stands ? await this.#send(record(), { addData }) : getErr('-4');
    signal.removeEventListener('abort', close);
    if (signal.aborted) return answer;
    if (isSuccess(answer)) {
      answer.corp_infos = castArray(answer.corp_infos ?? []);
      this.#repeatAfterReconnects(record);
      this.#succeeded(answer);
    } else {
      close();
      clearTokenExpTs(answer);
      if (stands) this.io.ToReLogonError.trigger(answer);
    }
    return answer;
  }

  /** After this, nobody is logged on again when the link comes back. */
  forget(): void {
    this.io.ToReconnect.off(this.#reconnectKey);
    this.#reconnectKey = '';
  }

  /**
   * Resolves with whether the link stands. Also false if the login is given up, since the next link
   * belongs to another one.
   */
  #linkStands(signal: AbortSignal): Promise<boolean> {
    const { ToConnect, ToConnectError } = this.io;
    return new Promise((resolve) => {
      const settle = (stands: boolean) => {
        ToConnect.off(connect);
        ToConnectError.off(failure);
        resolve(stands);
      };
      const connect = ToConnect.on(() => settle(true));
      const failure = ToConnectError.on(() => settle(false));
      signal.addEventListener('abort', () => settle(false));
      if (signal.aborted) settle(false);
    });
  }

  async #send(data: PlainRecord, options: Pick<RequestOptions, 'addData' | 'fn'>): Promise<Rec> {
    const request = { ...options, key: login.key, data, logsOn: true } as const;
    const answer = await this.io[socketSymbol][emit](request);
    loginLog('logon', answer);
    return answer;
  }

  #succeeded(answer: Rec): void {
    const seconds = Number(answer.server_time);
    if (seconds) geData.server_time = seconds;
    this.io.ToReLogon.trigger(answer);
  }

  #repeatAfterReconnects(record: () => PlainRecord): void {
    const key = this.io.ToReconnect.on(async () => {
      this.io.ToReLogoning.trigger({});
      // The user may have logged out meanwhile, or logged in again over another link.
      const isOver = () => key !== this.#reconnectKey;
      // `fn` also runs if the answer comes after the time-out: the link is logged on all the same.
      const fn = (answer: Rec) => {
        if (!isOver() && isSuccess(answer)) this.#succeeded(answer);
      };
      const answer = await this.#send(record(), { fn });
      if (isOver() || isSuccess(answer)) return;
      if (clearTokenExpTs(answer) && geData.server_time > this.#refreshAskedAt + REFRESH_PAUSE_S) {
        this.#refreshAskedAt = geData.server_time;
        answer.needRefreshToken = true;
      }
      this.io.ToReLogonError.trigger(answer);
    });
    this.#reconnectKey = key;
  }
}
