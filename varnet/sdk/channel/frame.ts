import { isChannelMessage } from './messages';
import { loadable, type Transport, type TransportOptions } from './transport';

/** An app in an inline frame, reached by window messages. */
export function frameTransport(options: TransportOptions): Transport {
  const { container, childOrigin, className, onLoad } = options;
  const frame = document.createElement('iframe');
  frame.allow = "camera *; microphone *; focus-without-user-activation 'none'";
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
