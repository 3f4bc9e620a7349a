/*
 * Wraps the link's listeners so that they get an event first, whose sender answers the host. Each
 * binding keeps its own stop function, found again by channel and listener.
 */
import type { HostEvent, HostListener, ZxBridge } from '../../channel';
import type { Link } from '../link';

/** Listening by channel name, with listeners that can be taken off again by themselves. */
export function makeHostChannel(link: Link): ZxBridge['hostChannel'] {
  const bound: { channel: string; listener: HostListener; stop: () => void }[] = [];
  const event: HostEvent = { sender: { send: link.answer } };

  return {
    on(channel, listener) {
      const stop = link.listen(channel, (...values) => listener(event, ...values));
      bound.push({ channel, listener, stop });
    },

    removeListener(channel, listener) {
      // A listener bound twice on a channel loses its latest binding first, one for each call.
      const index = bound.findLastIndex(
        (item) => item.channel === channel && item.listener === listener,
      );
      if (index !== -1) bound.splice(index, 1)[0]?.stop();
    },
  };
}
