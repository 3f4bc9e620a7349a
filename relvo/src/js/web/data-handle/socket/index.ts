import connect from 'socket.io-client';
import type { InitSockets } from '../../../entry/init-sockets';
import { codeError } from '../../../helpers/decorator-tool';
import type { PushRegistration, Rec, RequestOptions } from '../../../types';
import { getErr } from '../../../util/fetch';
import { isRecord } from '../../../util/is-record';
import { log } from '../../../util/log';
import { promiseClass } from '../../../util/promise-class';
import { emit, on, SELF, type SocketEmitter } from '../main';
import { shape } from './shape';
import { wsProtocol } from './ws-protocol';

export { isFile, isHttpUrl, wsProtocol } from './ws-protocol';

const CONNECT_WAIT_MS = 3000;
const ANSWER_WAIT_MS = 60_000;

export type Link = SocketIOClient.Socket;

/** Runs the code of others: what it throws must not reach the next push or answer. */
async function attempt<T>(label: string, run: () => T | Promise<T>): Promise<T | undefined> {
  try {
    return await run();
  } catch (error) {
    console.error(label, error);
    return undefined;
  }
}

/** Sits out the time that a lost link has to come back, or only until this one is back. */
function connectWait(link?: Link): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, CONNECT_WAIT_MS);
    link?.once('connect', () => {
      clearTimeout(timer);
      resolve();
    });
  });
}

function send(link: Link, options: RequestOptions): Promise<Rec> {
  const { key, data, fn, fnData } = options;
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(getErr('-5')), options.timeoutDelay || ANSWER_WAIT_MS);
    link.emit(key, data, async (payload: unknown) => {
      clearTimeout(timer);
      const answer = await attempt(`answer ${key}`, () => {
        const shaped = shape(payload, options);
        return fnData && isRecord(shaped) ? fnData(shaped) : shaped;
      });
      if (!isRecord(answer)) return resolve(codeError());
      resolve(answer);
      attempt(`callback ${key}`, () => fn?.(answer));
    });
  });
}

/** The connection of a library instance, its requests, and the pushes that it hands on. */
export class SocketLink implements SocketEmitter {
  readonly [SELF]: InitSockets;
  readonly #ready = promiseClass();
  readonly #pushes: PushRegistration[] = [];
  #link: Link | undefined;
  #requests = 0;

  constructor(self: InitSockets) {
    this[SELF] = self;
  }

  /** Replaces the connection. Requests made before the first one wait until it stands or failed. */
  open(address: string): void {
    this.close();
    this.#link = connect(wsProtocol(address), { transports: ['websocket'] });
    this.bind(this.#link);

    const { ToConnect } = this[SELF];
    const key = ToConnect.once(() => {
      clearTimeout(timer);
      this.#ready.resolve();
    });
    const timer = setTimeout(() => {
      ToConnect.off(key);
      this.#ready.resolve();
    }, CONNECT_WAIT_MS);
  }

  close(): Link | false {
    const link = this.#link;
    this.#link = undefined;
    return link?.close() ?? false;
  }

  bind(link: Link): void {
    for (const registration of this.#pushes) {
      const { key, fn, fnData } = registration;
      link.on(key, (payload: unknown) =>
        attempt(`push ${key}`, async () => {
          const shaped = shape(payload, registration);
          const push = fnData ? fnData(shaped, this[SELF]) : shaped;
          // What need not wait is handed on at once: pushes keep their order, and none pile up.
          fn(push instanceof Promise ? await push : push);
        }),
      );
    }
  }

  [on](registration: PushRegistration): void {
    this.#pushes.push(registration);
  }

  async [emit](options: RequestOptions): Promise<Rec> {
    await this.#ready.promise;
    this.#requests += 1;
    log('request', this.#requests, options.key);
    if (!this.#link?.connected) await connectWait(options.first && this.#link);
    const link = this.#link;
    return link?.connected ? send(link, options) : getErr('-3');
  }
}
