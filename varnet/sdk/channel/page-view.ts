import { isChannelMessage } from './messages';
import { loadable, originOf, type Transport, type TransportOptions } from './transport';

/** What we use of the desktop runtime's element for outside pages. */
interface PageView extends HTMLElement {
  send(channel: string, ...values: unknown[]): unknown;
  getURL(): string;
  isDevToolsOpened(): boolean;
  openDevTools(): void;
  closeDevTools(): void;
}

interface ViewMessage extends Event {
  channel?: string;
  args?: unknown[];
}

interface ViewSettings {
  /** The script that runs before the app's own. */
  preload: string;
  channel: string;
}

const ATTRIBUTES = {
  allowpopups: 'true',
  webpreferences:
    'spellcheck=no, contextIsolation=yes, sandbox=yes, allowRunningInsecureContent=no',
};

/** The host names a place on the disk, and the element takes addresses alone. */
function fileAddress(path: string): string {
  if (path.startsWith('file:')) return path;
  return new URL(`file:///${path.replaceAll('\\', '/').replace(/^\//, '')}`).href;
}

/** An app in a view of the desktop runtime, reached by the view's own channel. */
export function pageViewTransport(options: TransportOptions, settings: ViewSettings): Transport {
  const { container, childOrigin, className, onLoad } = options;
  const { preload, channel } = settings;
  // The runtime's own element: browsers have no type for it.
  const view = document.createElement('webview') as unknown as PageView;
  view.setAttribute('preload', fileAddress(preload));
  for (const [name, value] of Object.entries(ATTRIBUTES)) view.setAttribute(name, value);
  if (className) view.className = className;
  container.append(view);
  view.addEventListener('dom-ready', onLoad);
  view.setAttribute('src', loadable(options));

  return {
    element: view,
    name: 'Webview',
    canSend: () => true,
    send: (message) => void view.send(channel, message, childOrigin),
    listen(hear) {
      const onMessage = (event: ViewMessage): void => {
        const [message] = event.args ?? [];
        if (event.channel === channel && isChannelMessage(message)) hear(message);
      };
      view.addEventListener('ipc-message', onMessage);
      return () => view.removeEventListener('ipc-message', onMessage);
    },
    location() {
      const href = view.getURL();
      return { origin: originOf(href), href };
    },
    close() {
      // A view that never got its page has no tools, and says so with an exception.
      try {
        if (view.isDevToolsOpened()) view.closeDevTools();
      } catch (error) {
        console.debug('The view had no developer tools', error);
      }
    },
  };
}
