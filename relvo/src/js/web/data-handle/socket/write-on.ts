import type { Link } from './line';

interface Packet {
  type: string;
  data?: unknown;
}

/** What the transport of a link has of its own for this, which its types don't tell. */
interface Transport {
  ws: Pick<WebSocket, 'send'>;
  writable: boolean;
  write(packets: readonly Packet[]): void;
  emit(event: 'flush' | 'drain'): void;
}

const MESSAGE = '4';

/**
 * Lets a link send its next messages as soon as the last ones have gone. By itself it sets a timer first:
 * the page's timers run in a worker, and everything that is sent meanwhile waited for its answer.
 */
export function writeOn(link: Link): void {
  const transport: Transport | undefined = Reflect.get(Object(link.io), 'engine')?.transport;
  if (!transport) return;
  const write = transport.write.bind(transport);
  transport.write = (packets) => {
    const isText = ({ type, data }: Packet) => type === 'message' && typeof data === 'string';
    if (!packets.every(isText)) return write(packets);
    transport.writable = false;
    for (const { data } of packets) transport.ws.send(`${MESSAGE}${data}`);
    transport.emit('flush');
    // Later than this function: its caller has yet to remove the sent packets from its list.
    queueMicrotask(() => {
      transport.writable = true;
      transport.emit('drain');
    });
  };
}
