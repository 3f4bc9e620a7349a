import connect from 'socket.io-client';
import { watchHeartbeat } from './heartbeat';
import { transport } from './worker-transport';
import { writeOn } from './write-on';

export type Link = SocketIOClient.Socket;

// Soon at first, then less often, and never all clients of a restarted server in the same moment.
const SHORTEST_PAUSE_MS = 1000;
const LONGEST_PAUSE_MS = 5000;
const CONNECT_PATIENCE_MS = 20_000;

const pause = (failures: number) =>
  Math.min(LONGEST_PAUSE_MS, SHORTEST_PAUSE_MS * 2 ** failures) * (0.5 + Math.random());

/**
 * The line to one address. However it was lost, it comes back until somebody closes it. Socket.IO's
 * own reconnection gives up after a polite farewell of the server, and keeps for ever what a broken
 * link left unanswered; here each connection is a link of its own. It tells of the comeback by the
 * same events: "reconnecting", "reconnect_error", "reconnect".
 */
export class Line {
  link: Link;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isClosed = false;
  /** Attempts since the line was lost; 0 while it stands, and for the very first one. */
  #attempts = 0;

  constructor(
    private readonly address: string,
    private readonly prepare: (link: Link) => void,
  ) {
    this.link = this.#open();
  }

  close(): Link {
    this.#isClosed = true;
    clearTimeout(this.#timer);
    return this.link.close();
  }

  #open(): Link {
    const options = { ...transport, forceNew: true, reconnection: false };
    const link = connect(this.address, options);
    watchHeartbeat(link);
    writeOn(link);
    this.prepare(link);
    // A server may take the connection and then say nothing.
    this.#timer = setTimeout(() => link.emit('connect_error', 'timeout'), CONNECT_PATIENCE_MS);
    link.once('connect', () => {
      clearTimeout(this.#timer);
      const attempts = this.#attempts;
      this.#attempts = 0;
      if (attempts > 0) link.emit('reconnect', attempts);
    });
    link.once('connect_error', (error: unknown) => {
      if (this.#attempts > 0) link.emit('reconnect_error', error);
      this.#comeBack(link);
    });
    link.once('disconnect', () => this.#comeBack(link));
    return link;
  }

  #comeBack(lost: Link): void {
    clearTimeout(this.#timer);
    if (this.#isClosed) return;
    // Closed, so that this link can't still connect beside the next one.
    lost.close();
    this.#timer = setTimeout(() => {
      this.#attempts += 1;
      this.link = this.#open();
      this.link.emit('reconnecting', this.#attempts);
    }, pause(this.#attempts));
  }
}
