import type { Codec } from './codec';

/** What a page's start script is told of the host. */
export interface PageFacts {
  /** Opens the synchronous calls; only the start script knows it. */
  secret: string;
  syncAddress: string;
  /** Where large bytes of messages are fetched from. */
  parcelAddress: string;
  /** Name of the page global through which the host's messages come. */
  inbox: string;
  /** The host says on this channel that it ends the page. */
  endChannel: string;
  /** The page waits on this channel before it takes a frame away. */
  frameEndChannel: string;
  /** The host says on this channel whether the engine asks the user something for the page. */
  questionChannel: string;
  /** Device pixels of one page pixel when the page isn't zoomed. */
  pixelRatio: number;
  argv: string[];
  platform: string;
  versions: Record<string, string>;
  /** A user sees the window and has a hand in it. */
  isOnScreen: boolean;
  preloadPath: string;
}

/** What the main frame tells the host; the texts are coded values. */
export type PageNews =
  | ['send', channel: string, values: string]
  | ['close']
  /** Whether the page objects to being left. */
  | ['leaving', objects: boolean]
  /** The window may have been moved, sized, hidden or chosen. */
  | ['window', hasFocus: boolean];

/** A message of the host, and where its large bytes wait when it has any. */
export type HostMessage = [channel: string, values: string, parcel?: string];

type Listener = (event: object, ...values: unknown[]) => void;

type Preload = (
  exports: object,
  require: (name: string) => unknown,
  module: { exports: object },
  path: string,
  folder: string,
  process: object,
) => void;

/**
 * Runs in the main frame before the page's own code, from its source text: gives the start script the
 * page's side of Electron's interface, and then runs it. There is one script world on this layer, so
 * what keeps the interface from the page is that nothing here is reachable from its globals.
 */
export function startPage(
  tell: (...news: PageNews) => void,
  codec: Codec,
  facts: PageFacts,
  preload?: Preload,
): void {
  const { open: openRequest, send: sendRequest } = XMLHttpRequest.prototype;
  const fetchNow = window.fetch.bind(window);
  const listeners = new Map<string, { listener: Listener; isOnce: boolean }[]>();

  const ipcRenderer = {
    on(channel: string, listener: Listener, isOnce = false) {
      listeners.set(channel, [...(listeners.get(channel) ?? []), { listener, isOnce }]);
      return ipcRenderer;
    },
    once: (channel: string, listener: Listener) => ipcRenderer.on(channel, listener, true),
    removeListener(channel: string, listener: Listener) {
      const bound = listeners.get(channel) ?? [];
      const index = bound.findLastIndex((item) => item.listener === listener);
      const rest = bound.filter((_, position) => position !== index);
      if (rest.length) listeners.set(channel, rest);
      else listeners.delete(channel);
      return ipcRenderer;
    },
    send: (channel: string, ...values: unknown[]) => tell('send', channel, codec.encode(values)),
    /** Blocks the page until the host has answered. */
    sendSync(channel: string, ...values: unknown[]) {
      const request = new XMLHttpRequest();
      openRequest.call(request, 'POST', facts.syncAddress, false);
      sendRequest.call(request, `${facts.secret}\n${channel}\n${codec.encode(values)}`);
      return codec.decode(request.responseText);
    },
  };

  function receive(channel: string, values: unknown[]): void {
    const event = { sender: ipcRenderer, senderId: 0, ports: [] };
    for (const { listener, isOnce } of listeners.get(channel) ?? []) {
      if (isOnce) ipcRenderer.removeListener(channel, listener);
      try {
        listener(event, ...values);
      } catch (error) {
        reportError(error);
      }
    }
  }

  /**
   * Messages that arrive while an earlier one still fetches its bytes. They are received after it.
   */
  let behind: HostMessage[] | undefined;

  async function inbox(...message: HostMessage): Promise<void> {
    const [channel, values, parcel] = message;
    if (behind) behind.push(message);
    else if (!parcel) receive(channel, codec.decode(values) as unknown[]);
    else {
      behind = [];
      try {
        const bytes = await (await fetchNow(facts.parcelAddress + parcel)).arrayBuffer();
        receive(channel, codec.decode(values, bytes) as unknown[]);
      } catch (error) {
        reportError(error);
      }
      const next = behind;
      behind = undefined;
      for (const later of next) inbox(...later);
    }
  }
  Object.defineProperty(window, facts.inbox, { value: inbox });
  // Only asks the host, which can keep the window open.
  window.close = () => tell('close');

  /**
   * If an app's frame goes while its question is open, the next key there ends the engine with all windows. So whatever is
   * asked is closed before our page takes a frame away.
   */
  function closeQuestionsOfFrames(): void {
    const { removeChild } = Node.prototype;
    Node.prototype.removeChild = function <Child extends Node>(child: Child): Child {
      const mayHoldFrame = window.length > 0 && child instanceof Element;
      if (mayHoldFrame && child.querySelector('iframe'))
        ipcRenderer.sendSync(facts.frameEndChannel);
      removeChild.call(this, child);
      return child;
    };
  }

  const electron = {
    ipcRenderer,
    contextBridge: {
      exposeInMainWorld(name: string, value: unknown) {
        Object.defineProperty(window, name, { value, enumerable: true });
      },
      executeInMainWorld: <Args extends unknown[], Result>(script: {
        func: (...args: Args) => Result;
        args?: Args;
      }) => script.func(...(script.args ?? ([] as unknown as Args))),
    },
    webFrame: {
      getZoomFactor: () => Math.round((devicePixelRatio / facts.pixelRatio) * 100) / 100,
      // No page is enlarged by fingers.
      setVisualZoomLevelLimits() {},
    },
    // The engine keeps the places of chosen files to itself.
    webUtils: { getPathForFile: () => '' },
  };

  if (facts.isOnScreen) {
    const report = () => tell('window', document.hasFocus());
    // The page can make such events without end.
    const hear = ({ isTrusted }: Event) => isTrusted && report();
    for (const type of ['resize', 'focus', 'blur']) window.addEventListener(type, hear);
    document.addEventListener('visibilitychange', hear);
    // No event tells a page that its window was moved, nor, while the user is in a frame within, that it has lost the
    // focus.
    const readPlace = () =>
      `${screenX} ${screenY} ${outerWidth} ${outerHeight} ${document.hasFocus()}`;
    let place = readPlace();
    setInterval(() => {
      if (place === readPlace()) return;
      place = readPlace();
      report();
    }, 200);
    if (location.protocol === 'file:') {
      closeQuestionsOfFrames();
      let isAsking = false;
      ipcRenderer.on(facts.questionChannel, (_, isOpen) => {
        isAsking = isOpen === true;
      });
      window.isEngineAsking = () => isAsking;
    }
    let isEnded = false;
    ipcRenderer.on(facts.endChannel, () => {
      isEnded = true;
    });
    // Every page asks before it goes, so that the host can keep a window whose button was clicked. If the host itself
    // ends a page, only one that objects asks.
    window.addEventListener('beforeunload', (event) => {
      const wasEnded = isEnded;
      isEnded = false;
      if (wasEnded) return;
      event.preventDefault();
      tell('leaving', false);
      const object = () => tell('leaving', true);
      Object.defineProperty(event, 'preventDefault', { value: object });
      Object.defineProperty(event, 'returnValue', { set: object });
      const { onbeforeunload: handler } = window;
      if (!handler) return;
      // It may also object by what it returns.
      window.onbeforeunload = (late) => {
        window.onbeforeunload = handler;
        if ((handler.call(window, late) ?? undefined) !== undefined) object();
      };
    });
  }

  const { argv, platform, versions } = facts;
  const process = { argv, platform, versions, type: 'renderer', env: {} };
  const require = (name: string) => {
    if (name === 'electron' || name === 'electron/renderer') return electron;
    throw new Error(`Cannot find module '${name}'`);
  };

  if (!preload) return;
  const module = { exports: {} };
  const folder = facts.preloadPath.replace(/[\\/][^\\/]*$/, '');
  try {
    preload(module.exports, require, module, facts.preloadPath, folder, process);
  } catch (error) {
    console.error(`Unable to load preload script: ${facts.preloadPath}`, error);
  }
}
