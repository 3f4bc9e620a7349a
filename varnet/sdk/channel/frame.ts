import { appHosts } from '../app-places';
import { ourOrigins } from '../trust';
import { isChannelMessage } from './messages';
import { loadable, type Transport, type TransportOptions } from './transport';

/** A hidden app must not take the focus from the user's typing. */
const NO_FOCUS = "focus-without-user-activation 'none'";

/** What a page in a browser's tab has, and one in a frame only if it is lent: the last one for logins without a password. */
const LENT = [
  ...['camera', 'microphone', 'display-capture', 'clipboard-write'],
  'publickey-credentials-get',
];

/**
 * Gives the app devices and the like where it was opened, also when it goes on there by https, and wherever else the
 * organisation has its pages. What it leads to outside has none.
 */
function lendDevices(frame: HTMLIFrameElement, childOrigin: string): void {
  const lend = (apps?: readonly string[]) => {
    const safeOrigin = childOrigin.replace(/^http:/, 'https:');
    const places = ["'src'", safeOrigin, ...ourOrigins(apps)].join(' ');
    frame.allow = [...LENT.map((name) => `${name} ${places}`), NO_FOCUS].join('; ');
  };
  lend();
  // The permissions apply from the frame's next page on.
  void appHosts().then(lend);
}

/** Reading a message takes the page's time, and may take seconds of it. */
const READING_MS = 500;
/** An app that has taken so much isn't heard for the rest of this time. */
const WITHIN_MS = 5000;

/** Reads messages, as long as the app leaves the page time for others. */
function reader(): (event: MessageEvent) => unknown {
  let spent = 0;
  let begin = 0;
  return (event) => {
    const now = performance.now();
    if (now - begin > WITHIN_MS) [begin, spent] = [now, 0];
    if (spent > READING_MS) return undefined;
    // The engine builds the value only now.
    const { data } = event;
    spent += performance.now() - now;
    return data;
  };
}

/** An app in an inline frame, reached by window messages. */
export function frameTransport(options: TransportOptions): Transport {
  const { container, childOrigin, className, hasDevices, onLoad } = options;
  const frame = document.createElement('iframe');
  frame.allow = NO_FOCUS;
  if (hasDevices) lendDevices(frame, childOrigin);
  // Without the user's sessions: a stranger's page could post to his apps in his name.
  else frame.setAttribute('credentialless', '');
  frame.allowFullscreen = true;
  if (className) frame.className = className;
  container.append(frame);
  frame.addEventListener('load', onLoad);
  frame.src = loadable(options);
  const read = reader();

  return {
    element: frame,
    name: 'Iframe',
    canSend: () => frame.contentWindow !== null,
    send: (message) => frame.contentWindow?.postMessage(message, childOrigin),
    listen(hear) {
      const onMessage = (event: MessageEvent): void => {
        const { source, origin } = event;
        const isApp = source !== null && source === frame.contentWindow && origin === childOrigin;
        const data = isApp && read(event);
        if (isChannelMessage(data)) hear(data);
      };
      window.addEventListener('message', onMessage);
      return () => window.removeEventListener('message', onMessage);
    },
    location: () => ({ origin: childOrigin, href: frame.src }),
    close() {},
  };
}
