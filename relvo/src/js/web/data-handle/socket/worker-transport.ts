import transports from 'engine.io-client/lib/transports/index.js';
import parser from 'socket.io-parser';
import { ReadPacket, WorkerSocket } from './worker-socket';

const NAME = 'websocket';

/** The library's transport over a socket that works beside the page. */
class WorkerTransport extends transports.websocket {
  override doOpen(): void {
    // The server knows it by this name.
    this.query.transport = NAME;
    this.ws = new WorkerSocket(this.uri(), (data) => this.onPacket({ type: 'message', data }));
    this.addEventListeners();
  }
}

class Decoder extends parser.Decoder {
  override add(data: unknown): void {
    if (data instanceof ReadPacket) this.emit('decoded', data);
    else super.add(data);
  }
}

transports.worker = WorkerTransport;

/** How a link is connected: where there are no workers, as in Node, nobody waits for a page either. */
export const transport =
  typeof Worker === 'undefined'
    ? { transports: [NAME] }
    : { transports: ['worker'], parser: { Encoder: parser.Encoder, Decoder } };
