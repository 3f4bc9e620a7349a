import type { InitSockets } from '../../../entry/init-sockets';
import { codeError } from '../../../helpers/decorator-tool';
import { isSuccess } from '../../../helpers/is-success';
import type { PushRegistration, Rec, RequestOptions } from '../../../types';
import { getErr } from '../../../util/fetch';
import { isRecord } from '../../../util/is-record';
import { log } from '../../../util/log';
import { promiseClass } from '../../../util/promise-class';
import { emit, on, SELF, type SocketEmitter } from '../main';
import { Line, type Link } from './line';
import { shape, shapeAnswer } from './shape';
import { Unanswered } from './unanswered';
import { wsProtocol } from './ws-protocol';

export type { Link } from './line';
export { isFile, isHttpUrl, wsProtocol } from './ws-protocol';

const CONNECT_WAIT_MS = 3000;
const ANSWER_WAIT_MS = 60_000;

/** Runs the code of others: what it throws must not reach the next push or answer. */
async function attempt<T>(label: string, run: () => T | Promise<T>): Promise<T | undefined> {
  try {
    return await run();
  } catch (error) {
    console.error(label, error);
    return undefined;
  }
}

/** The connection of a library instance, its requests, and the pushes that it hands on. */
export class SocketLink implements SocketEmitter {
  readonly [SELF]: InitSockets;
  readonly #ready = promiseClass();
  readonly #pushes: PushRegistration[] = [];
  #line: Line | undefined;
  /**
   * True once a user has logged on. From then on, requests wait on each new link until that is
   * logged on, too.
   */
  #needsLogon = false;
  #loggedOn: Link | undefined;
  /** Those who wait for a link that takes their request. */
  readonly #waiting = new Set<() => void>();
  /** Requests that the current link has sent and that have no answer yet, by their time-out. */
  readonly #unanswered = new Map<number, Unanswered>();
  #requests = 0;

  constructor(self: InitSockets) {
    this[SELF] = self;
  }

  get isLoggedOn(): boolean {
    const link = this.#line?.link;
    return link?.connected === true && link === this.#loggedOn;
  }

  /** Replaces the connection. Requests made before the first one wait until it stands or failed. */
  open(address: string): void {
    this.close();
    this.#line = new Line(wsProtocol(address), (link) => this.#prepare(link));
    setTimeout(this.#ready.resolve, CONNECT_WAIT_MS);
  }

  close(): Link | false {
    const line = this.#line;
    this.#line = undefined;
    return line?.close() ?? false;
  }

  bind(link: Link): void {
    for (const registration of this.#pushes) {
      const { key, fn, fnData } = registration;
      link.on(key, (payload: unknown) =>
        attempt(`push ${key}`, async () => {
          const shaped = shape(payload, registration);
          const push = fnData ? fnData(shaped, this[SELF]) : shaped;
          // Only promises are awaited: all other pushes are handed on at once, and so keep their
          // order.
          fn(push instanceof Promise ? await push : push);
        }),
      );
    }
  }

  [on](registration: PushRegistration): void {
    this.#pushes.push(registration);
  }

  async [emit](options: RequestOptions): Promise<Rec> {
    if (options.logsOn) this.#needsLogon = true;
    if (options.now && !this.#linkFor(options)) return getErr('-3');
    await this.#ready.promise;
    this.#requests += 1;
    log('request', this.#requests, options.key);
    if (!this.#linkFor(options)) await this.#comeback(options, CONNECT_WAIT_MS);
    const link = this.#linkFor(options);
    return link ? this.#send(link, options) : getErr('-3');
  }

  /** Settles at once while requests of logged-on users go out, else with the next logon. */
  async whenLoggedOn(): Promise<void> {
    while (!this.isLoggedOn) await this.#comeback({});
  }

  #prepare(link: Link): void {
    link.on('disconnect', () => {
      for (const requests of this.#unanswered.values()) requests.breakOff();
    });
    this.bind(link);
    link.on('connect', () => {
      this.#ready.resolve();
      this.#wake();
    });
  }

  #linkFor({ logsOn }: Pick<RequestOptions, 'logsOn'>): Link | undefined {
    const link = this.#line?.link;
    const takesAll = !this.#needsLogon || link === this.#loggedOn;
    return link?.connected && (logsOn || takesAll) ? link : undefined;
  }

  #comeback(options: Pick<RequestOptions, 'logsOn'>, patience?: number): Promise<void> {
    return new Promise((resolve) => {
      const go = () => {
        clearTimeout(timer);
        this.#waiting.delete(look);
        resolve();
      };
      const look = () => this.#linkFor(options) && go();
      const timer = patience === undefined ? undefined : setTimeout(go, patience);
      this.#waiting.add(look);
    });
  }

  #wake(): void {
    for (const look of this.#waiting) look();
  }

  #unansweredFor(patience = ANSWER_WAIT_MS): Unanswered {
    const known = this.#unanswered.get(patience);
    if (known) return known;
    const requests = new Unanswered(patience);
    this.#unanswered.set(patience, requests);
    return requests;
  }

  #send(link: Link, options: RequestOptions): Promise<Rec> {
    const { key, data, fn, fnData, logsOn, addData, shiftData } = options;
    const unanswered = this.#unansweredFor(options.timeoutDelay || undefined);
    return new Promise((resolve) => {
      const giveUp = (code: '-5' | '-6') => resolve(getErr(code));
      const finish = (shaped: unknown) => (fnData && isRecord(shaped) ? fnData(shaped) : shaped);
      const request = unanswered.add(giveUp);

      link.emit(key, data, async (payload: unknown) => {
        unanswered.delete(request);
        const answer = await attempt(`answer ${key}`, () => {
          const shaped = shapeAnswer(payload, { addData, shiftData });
          return shaped instanceof Promise ? shaped.then(finish) : finish(shaped);
        });
        if (!isRecord(answer)) return resolve(codeError());
        if (logsOn && isSuccess(answer)) {
          this.#loggedOn = link;
          this.#wake();
        }
        resolve(answer);
        if (fn) attempt(`callback ${key}`, () => fn(answer));
      });
    });
  }
}
