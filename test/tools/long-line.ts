import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import type { RunningServer } from '../../server/index';

/** Passes data on in its order, `ms` later. The first data come after `firstMs`. */
function passOn(from: Socket, to: Socket, ms: number, firstMs = ms): void {
  const onItsWay: (() => void)[] = [];
  let due = Date.now() + firstMs;
  const later = (arrive: () => void) => {
    onItsWay.push(arrive);
    due = Math.max(due, Date.now() + ms);
    // Timers for the same moment may fire in any order, so each hands over the oldest data instead
    // of its own.
    setTimeout(() => onItsWay.shift()?.(), due - Date.now());
  };
  from.on('data', (bytes) => later(() => to.write(bytes)));
  from.on('close', () => later(() => to.destroy()));
  from.on('error', () => {}); // it closes as well
}

/** Puts a server so far from a client that a question and its answer are `ms` on their way. */
export async function openLongLine(server: RunningServer, ms: number) {
  const lines = [server.address, server.secureAddress].map(async (address) => {
    const { hostname: host, port } = new URL(address);
    const line = createServer({ noDelay: true }, (near) => {
      const far = connect({ host, port: Number(port), noDelay: true });
      // A new connection needs one way there and back before it can send anything.
      passOn(near, far, ms / 2, ms * 1.5);
      passOn(far, near, ms / 2);
    });
    await new Promise<void>((done) => line.listen(0, '127.0.0.1', done));
    const rule = `MAP ${host}:${port} 127.0.0.1:${(line.address() as AddressInfo).port}`;
    return { line, rule };
  });
  const opened = await Promise.all(lines);
  return {
    /** What the client is started with. */
    args: [`--host-resolver-rules=${opened.map(({ rule }) => rule).join()}`],
    close: () => opened.forEach(({ line }) => void line.close()),
  };
}
