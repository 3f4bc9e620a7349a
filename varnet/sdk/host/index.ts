import { mainAction } from '../../shared/page';
import { Deferred } from '../../shared/values/address';
import { list, record, text } from '../../shared/values/read';
import { type ApiRoot, type HostApi, jsApiRoot } from '../api';
import { PARAMS_EVENT } from '../api/biz/util';
import {
  type AppBridge,
  anyone,
  type CallContext,
  type Handler,
  type Operation,
} from '../api/types';
import { type ChannelOptions, PostMsgParent } from '../channel';
import { originOf } from '../channel/transport';
import { SideIframe } from '../side-iframe';
import { isOurPlace, isStranger, refused } from '../trust';
import { dialogsOf } from './dialogs';
import { Openings } from './openings';
import { answerOf, type Code, replyOf } from './reply';
import { Turnstile } from './turnstile';

const PARAMS_AFTER_MS = 1000;
const VISIBILITY_EVENT = 'vantry.util.onVisibilityChange';
/** More names than any version of the apps' library has; a list of theirs need have no end. */
const MOST_UNKNOWN = 1000;

/** The answer to an app that is hidden, or opens more than anybody can look at. */
const NOT_OPENED = { _code: -1, errmsg: '应用不在前台，或打开过于频繁' };

type Visibility = 'visible' | 'hidden' | 'unknown';

export interface HostOptions extends ChannelOptions {
  id: string;
  /** Operations of the container, by key, in place of the usual ones. */
  api?: HostApi;
  visibility?: Visibility;
  /** The shell opened the address from the organisation's list of apps. */
  isListed?: boolean;
  bringUp?(): void;
  onAppInited?(): void;
}

/** Serves one running web app: answers what it calls, and tells it what happens. */
export class H5AppHost implements AppBridge {
  static readonly SideIframe = SideIframe;

  /** Whether an address is the organisation's, also one that a link in a message has. */
  static isOurs(url: string): Promise<boolean> {
    return isOurPlace({ origin: originOf(url), href: url });
  }

  readonly id: string;
  readonly listedOrigin: string;
  readonly bringUp?: () => void;
  visibleState: Visibility;
  /** What is bound already: operations, and names that were answered as unknown. */
  readonly evtBindLock = new Set<string>();
  postmsgParent?: PostMsgParent;
  #api?: ApiRoot;
  readonly #turnstile = new Turnstile();
  readonly #openings = new Openings();
  #configured? = new Deferred();
  #paramsTimer?: ReturnType<typeof setTimeout>;

  constructor(options: HostOptions) {
    const {
      id,
      api = {},
      visibility = 'unknown',
      isListed,
      bringUp,
      onAppInited,
      ...channel
    } = options;
    this.id = id;
    this.bringUp = bringUp;
    this.visibleState = visibility;
    this.#api = jsApiRoot(this, api);
    this.postmsgParent = new PostMsgParent(channel);
    this.listedOrigin = isListed ? this.postmsgParent.childOrigin : '';
    const { element } = this;
    if (element) {
      element.dataset.h5app_ifr_id = id;
      element.dataset.h5app_cts = String(Date.now());
    }
    this.#bindAll(onAppInited);
  }

  get element(): HTMLElement | undefined {
    return this.postmsgParent?.iframeEl;
  }

  handler(key: string): Handler | undefined {
    return this.#api?.entries.find((entry) => entry.key === key)?.operation;
  }

  event(name: string, data?: unknown, code: Code = '0'): void {
    this.emit(`messageHandlers["${name}"]`, replyOf(data, code));
  }

  /** Calls the app. The name's part before an index is the receiver there. */
  emit(name: string, data: unknown = {}): void {
    const at = name.lastIndexOf('[');
    const property = at < 0 ? name : name.slice(0, at);
    const plain: unknown = JSON.parse(JSON.stringify(data));
    void this.postmsgParent?.call(property, { key: name, data: plain });
  }

  goBack(): void {
    this.emit('goBack');
  }

  goForward(): void {
    this.emit('goForward');
  }

  /** Hands over what the app is to open, once it has had the time to listen. */
  async sendH5AppParams(): Promise<void> {
    await this.#configured?.promise;
    const { readH5AppTransParam, clearH5AppTransParam } = mainAction()?.mainInfo ?? {};
    const params = this.evtBindLock.has(PARAMS_EVENT) && readH5AppTransParam?.(this.id);
    if (!params) return;
    clearH5AppTransParam?.(this.id);
    this.event(PARAMS_EVENT, params);
  }

  onVisibilityChange(visibility: Visibility): void {
    this.visibleState = visibility;
    if (this.evtBindLock.has(VISIBILITY_EVENT)) this.event(VISIBILITY_EVENT, { visibility });
  }

  destroy(): void {
    this.postmsgParent?.destroy();
    this.postmsgParent = undefined;
    clearTimeout(this.#paramsTimer);
    this.#configured = undefined;
    this.#turnstile.close();
    this.evtBindLock.clear();
    this.#api?.destroy();
    this.#api = undefined;
  }

  #bindAll(onAppInited?: () => void): void {
    for (const { key, operation } of this.#api?.entries ?? []) this.#on(key, operation);
    const config = anyone((data) => this.#config(record(data).jsApiList));
    const init = anyone((data) => {
      this.#bindUnknown(record(data).jsApiList);
      onAppInited?.();
      return {};
    });
    this.#on('config', config);
    this.#on('init', init);
  }

  #config(wanted: unknown) {
    this.#bindUnknown(wanted);
    const gate = this.#configured;
    this.#paramsTimer ??= setTimeout(() => gate?.resolve(), PARAMS_AFTER_MS);
    const clientApiList = (this.#api?.entries ?? []).map(({ key, operation }) => ({
      key,
      event: '0',
      isNeedRegistId: '0',
      ...operation.data,
    }));
    const known = new Set<unknown>(clientApiList.map(({ key }) => key));
    return { clientApiList, nonExistentLists: list(wanted).filter((name) => !known.has(name)) };
  }

  /**
   * Answers the operations of other clients as unknown, so that an app which calls one learns that
   * this client lacks it.
   */
  #bindUnknown(names: unknown): void {
    for (const one of list(names).slice(0, MOST_UNKNOWN)) {
      const name = text(one);
      const answer = { _code: '100', errmsg: `不支持的接口：${name}` };
      if (name)
        this.#on(
          name,
          anyone(() => answer),
        );
    }
  }

  #on(key: string, operation: Operation): void {
    if (!this.postmsgParent || this.evtBindLock.has(key)) return;
    this.evtBindLock.add(key);
    void this.postmsgParent.on(key, (call) => this.#onCall(key, operation, record(call)));
  }

  #onCall(key: string, operation: Operation, call: Record<string, unknown>): void {
    const { callback, data, other } = call;
    const reply = (answer: unknown): void => {
      const receiver = text(callback);
      if (receiver) this.emit(receiver, answer);
    };
    // Where the page is, the channel knows: the app could say anything.
    const location = this.postmsgParent?.pageLocation() ?? { origin: '', href: '' };
    const context: CallContext = { ...record(other), location };
    const refuse = () => reply(replyOf(undefined, -1));
    const run = async () => {
      try {
        reply(answerOf(await this.#answer(key, operation, data, context)));
      } catch (error) {
        console.error(`An operation for the web app "${this.id}" failed`, error);
        refuse();
      }
    };
    this.#turnstile.enter({ run, refuse });
  }

  async #answer(key: string, operation: Operation, data: unknown, context: CallContext) {
    const { callers, opens } = operation;
    if (callers === 'organisation' && (await isStranger(this, context))) {
      return refused(key, context);
    }
    // The app may have ended while the call waited for its turn.
    const run = () => (this.postmsgParent ? operation(data, context) : undefined);
    if (opens === 'dialog') return dialogsOf(this.id || context.location.origin).next(run);
    if (opens && !(await this.#openings.may(key, opens, this.element))) return NOT_OPENED;
    return run();
  }
}
