import { isChannelMessage } from './messages';
import { loadable, type Transport, type TransportOptions } from './transport';

/** For the origin at which the app was opened: what it leads to has none of them. */
const DEVICES = ["camera 'src'", "microphone 'src'"];
/** Out of sight it would take the keys from whoever is typing. */
const ALWAYS = ["focus-without-user-activation 'none'"];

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

  return {
    element: frame,
    name: 'Iframe',
    canSend: () => frame.contentWindow !== null,
    send: (message) => frame.contentWindow?.postMessage(message, childOrigin),
    listen(hear) {
      const onMessage = ({ source, origin, data }: MessageEvent): void => {
        const isApp = source !== null && source === frame.contentWindow && origin === childOrigin;
        if (isApp && isChannelMessage(data)) hear(data);
      };
      window.addEventListener('message', onMessage);
      return () => window.removeEventListener('message', onMessage);
    },
    location: () => ({ origin: childOrigin, href: frame.src }),
    close() {},
  };
}
