import { isChannelMessage } from './messages';
import { loadable, type Transport, type TransportOptions } from './transport';

/** For the origin at which the app was opened: what it leads to has none of them. */
const DEVICES = ["camera 'src'", "microphone 'src'"];
/** Out of sight it would take the keys from whoever is typing. */
const ALWAYS = ["focus-without-user-activation 'none'"];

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
  frame.allow = [...(hasDevices ? DEVICES : []), ...ALWAYS].join('; ');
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
