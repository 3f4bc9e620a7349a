import { pagePathOf } from './routes';

/** An app's page may need a moment until it knows what to do when it is shown. */
const TRIES = 6;
const BETWEEN_TRIES_MS = 200;
const RELOAD_MS = 100;

type Method = (...values: unknown[]) => unknown;

/** The function of that name on an app's page. The page may have anything there. */
function methodOf(owner: unknown, name: string): Method | undefined {
  const found: unknown = Reflect.get(Object(owner), name);
  if (typeof found !== 'function') return undefined;
  return (...values) => Reflect.apply(found, owner, values);
}

/** Holds one page of the app at a time. */
export class Frame {
  readonly #element: HTMLIFrameElement;
  /** The address on its way into the frame. */
  #coming?: string;
  #reload?: ReturnType<typeof setTimeout>;
  #nextTry?: ReturnType<typeof setTimeout>;

  constructor(element: HTMLIFrameElement, onLoad: (page: Document | null) => void) {
    this.#element = element;
    element.addEventListener('load', () => {
      this.#coming = undefined;
      onLoad(element.contentDocument);
    });
  }

  show(address: string): void {
    clearTimeout(this.#reload);
    this.#reload = undefined;
    const next = new URL(address, document.baseURI).href;
    if (!this.#coming && pagePathOf(this.#page?.location.href ?? '') === pagePathOf(next)) {
      this.#reload = setTimeout(() => this.#load(), RELOAD_MS);
    } else {
      this.#load(next);
    }
  }

  /** Tells the page that it shows; one that is still to come hears of it once it is there. */
  tellShown(): void {
    clearTimeout(this.#nextTry);
    if (!this.#coming && !this.#reload) this.#tryToTell(TRIES);
  }

  /** Absent where the page can't be shared. */
  get onShareAppMessage(): Method | undefined {
    return methodOf(this.#page, 'onShareAppMessage');
  }

  answer(value: unknown): void {
    const bridge: unknown = Reflect.get(Object(this.#page), 'WebViewJavascriptBridge');
    const handle = methodOf(bridge, '_handleMessageFromNative');
    if (handle) handle(JSON.stringify(value));
    else {
      console.warn(
        '小程序可能意外的未就绪，无法找到其上下文中的 WebViewJavascriptBridge.jsBridge._handleMessageFromNative 。',
      );
    }
  }

  /** Absent while the frame shows something that isn't the app's. */
  get #page(): Window | null {
    return this.#element.contentDocument && this.#element.contentWindow;
  }

  /**
   * Loads an address, or the same page again. It gets no entry in the browser's history, since the
   * shell has its own.
   */
  #load(address?: string): void {
    clearTimeout(this.#nextTry);
    this.#reload = undefined;
    this.#coming = address ?? this.#page?.location.href;
    if (address) this.#element.contentWindow?.location.replace(address);
    else this.#page?.location.reload();
  }

  #tryToTell(tries: number): void {
    if (tries === 0) return;
    try {
      const onShow = methodOf(this.#page, 'onShow');
      if (!onShow) throw new Error('The page has no onShow');
      onShow();
    } catch (error) {
      console.warn(error);
      this.#nextTry = setTimeout(() => this.#tryToTell(tries - 1), BETWEEN_TRIES_MS);
    }
  }
}
