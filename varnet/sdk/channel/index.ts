import { Deferred } from '../../shared/values/address';
import { frameTransport } from './frame';
import { type ChannelMessage, callOf, emitted, handshake } from './messages';
import { pageViewTransport } from './page-view';
import { NO_ORIGIN, originOf, type PageLocation, type Transport } from './transport';

export type { PageLocation } from './transport';

declare global {
  /** Logs how each web app and the page get to talk, with the time of each step. */
  var _wvq_h5app_config_res: unknown;
}

const RETRY_MS = 60;
const MOST_REPEATS = 1000;

export interface ChannelOptions {
  /** Receives the app's element. */
  container?: Element;
  url: string;
  className?: string;
  /** The app may use camera and microphone: it is the organisation's. */
  hasDevices?: boolean;
  /** At every load of the app's page. */
  onLoad?(): void;
  onError?(reason: string): void;
}

type Handler = (data: unknown) => void;

/**
 * The page's end of the channel to one web app. After every load of the app's page both sides shake
 * hands; what is sent and registered waits for that. A handshake that has failed is final.
 */
export class PostMsgParent {
  /** The origin of the app's address. Messages go to no other, and come from no other. */
  readonly childOrigin: string;
  /** Handlers by name. Names from the app are looked up only here. */
  readonly events = new Map<string, Handler>();
  attemptNum = 0;
  #transport?: Transport;
  #handshake = new Deferred<boolean>();
  #state: 'pending' | 'open' | 'failed' = 'pending';
  #retry?: ReturnType<typeof setInterval>;
  #stopListening?: () => void;
  readonly #options: ChannelOptions;

  constructor(options: ChannelOptions) {
    this.#options = options;
    const { container = document.body, url, className, hasDevices = false } = options;
    this.childOrigin = originOf(url);
    const { h5appPreload: preload, h5appZxMsgEvt: channel = '' } = window.zxBridge ?? {};
    const common = { container, url, className, hasDevices, childOrigin: this.childOrigin };
    const onLoad = () => this.#onLoad();
    this.#transport = preload
      ? pageViewTransport({ ...common, onLoad }, { preload, channel })
      : frameTransport({ ...common, onLoad });
  }

  get iframeEl(): HTMLElement | undefined {
    return this.#transport?.element;
  }

  pageLocation(): PageLocation {
    return this.#transport?.location() ?? { origin: '', href: '' };
  }

  async call(property: string, data?: unknown): Promise<void> {
    if (await this.#handshake.promise) this.#transport?.send(callOf(property, data));
  }

  async on(name: string, handler: Handler): Promise<void> {
    if ((await this.#handshake.promise) && this.#transport) this.events.set(name, handler);
  }

  destroy(): void {
    this.#stopListening?.();
    this.#transport?.close();
    this.#transport?.element.remove();
    this.#transport = undefined;
    this.events.clear();
    this.#finish(false);
  }

  #log(step: string): void {
    if (!globalThis._wvq_h5app_config_res) return;
    console.log(`[web app ${this.childOrigin}] ${step}`, Math.round(performance.now()));
  }

  #onLoad(): void {
    if (!this.#transport) return;
    this.#log('loaded');
    if (this.#state !== 'failed') {
      this.attemptNum = 0;
      if (this.#state === 'open') {
        this.#handshake = new Deferred();
        this.#state = 'pending';
      }
      this.#listen((message) => {
        if (message.postmate === 'handshake-reply') this.#open();
      });
      clearInterval(this.#retry);
      this.#retry = setInterval(() => this.#shakeHands(), RETRY_MS);
      this.#shakeHands();
    }
    this.#options.onLoad?.();
  }

  #shakeHands(): void {
    const transport = this.#transport;
    if (!transport) return;
    const sender = `PMP._send${transport.name}Handshake`;
    const hasOrigin = this.childOrigin !== NO_ORIGIN && transport.canSend();
    if (this.attemptNum > MOST_REPEATS) this.#fail(`${sender} Timeout!`);
    else if (!hasOrigin) this.#fail(`${sender} Failed! ChildOrigin is "${this.childOrigin}"`);
    else {
      transport.send(handshake);
      this.attemptNum += 1;
      this.#log(`handshake ${this.attemptNum}`);
    }
  }

  #open(): void {
    this.#log('open');
    this.#listen((message) => {
      const told = emitted(message);
      if (told) this.events.get(told.name)?.(told.data);
    });
    this.#finish(true);
  }

  #fail(reason: string): void {
    this.#log(reason);
    this.#stopListening?.();
    this.#finish(false);
    this.#options.onError?.(reason);
  }

  #finish(isOpen: boolean): void {
    clearInterval(this.#retry);
    this.#state = isOpen ? 'open' : 'failed';
    this.#handshake.resolve(isOpen);
  }

  /** One listener at a time: for the reply, then for what the app tells. */
  #listen(hear: (message: ChannelMessage) => void): void {
    this.#stopListening?.();
    this.#stopListening = this.#transport?.listen(hear);
  }
}
