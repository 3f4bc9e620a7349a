import {
  request as ask,
  createServer,
  type IncomingHttpHeaders,
  type IncomingMessage,
  type ServerResponse,
} from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import type { RunningServer } from '../../server/index';

/** How the text of a frame begins that answers a command, and of one that the server sends by itself. */
const ANSWER = '43';
const PUSH = '42';

/** Length of a frame of the server, which masks none; nothing before its head is there. */
function lengthOf(bytes: Buffer): number | undefined {
  const short = (bytes[1] ?? 0) & 127;
  const head = short === 127 ? 10 : short === 126 ? 4 : 2;
  if (bytes.length < head) return undefined;
  if (short === 126) return head + bytes.readUInt16BE(2);
  return head + (short === 127 ? Number(bytes.readBigUInt64BE(2)) : short);
}

/** Hands over frame by frame what comes in pieces. */
function byFrame(take: (frame: Buffer) => void): (piece: Buffer) => void {
  let rest: Buffer = Buffer.alloc(0);
  return (piece) => {
    rest = Buffer.concat([rest, piece]);
    for (;;) {
      const length = lengthOf(rest);
      if (length === undefined || rest.length < length) return;
      take(rest.subarray(0, length));
      rest = rest.subarray(length);
    }
  };
}

function kindOf(frame: Buffer): string {
  const short = (frame[1] ?? 0) & 127;
  const head = short === 127 ? 10 : short === 126 ? 4 : 2;
  return frame.toString('latin1', head, head + 2);
}

const headLines = (status: string, headers: string[]): string => {
  const lines = [status];
  for (let at = 0; at < headers.length; at += 2) lines.push(`${headers[at]}: ${headers[at + 1]}`);
  return `${lines.join('\r\n')}\r\n\r\n`;
};

/**
 * A line between a client and its server. Each answer waits for itself, over the socket and over HTTP, so
 * that later ones and pushes overtake it; pushes keep their order.
 */
export class SlowLine {
  address = '';
  /** For how many milliseconds the next answer or push waits. */
  delay: () => number = () => 0;
  /** What answers wait for in addition. */
  #gate: Promise<unknown> = Promise.resolve();
  #onItsWay = 0;
  /** Answers and pushes. Clients ask for a picture all the time, to see whether the line is there. */
  #passed = 0;
  readonly #links = new Set<Duplex>();
  readonly #listener = createServer((request, response) => void this.#pass(request, response));

  constructor(private readonly server: RunningServer) {
    this.#listener.on('upgrade', (request, socket, head) => this.#connect(request, socket, head));
  }

  async open(): Promise<this> {
    await new Promise<void>((done) => this.#listener.listen(0, '127.0.0.1', done));
    this.address = `http://127.0.0.1:${(this.#listener.address() as AddressInfo).port}`;
    return this;
  }

  /** No answer arrives before all of this has happened. Pushes do. */
  async whileLate(run: () => Promise<unknown>): Promise<void> {
    const happened = run();
    this.#gate = happened.catch(() => undefined);
    await happened;
  }

  /** Breaks every link, with all that is on its way. */
  cut(): void {
    for (const link of this.#links) link.destroy();
  }

  /** How much has passed so far; nothing while something is on its way. */
  get passed(): number | undefined {
    return this.#onItsWay > 0 ? undefined : this.#passed;
  }

  async close(): Promise<void> {
    this.cut();
    this.#listener.closeAllConnections();
    await new Promise((done) => this.#listener.close(done));
  }

  /** Runs later, if the link is still there. */
  async #later(link: Duplex, wait: Promise<unknown>, run: () => void): Promise<void> {
    this.#onItsWay += 1;
    await wait;
    this.#onItsWay -= 1;
    this.#passed += 1;
    if (!link.destroyed) run();
  }

  #answer(link: Duplex, run: () => void): void {
    void this.#later(link, Promise.all([sleep(this.delay()), this.#gate]), run);
  }

  #forward(request: IncomingMessage, headers: IncomingHttpHeaders = request.headers) {
    const { method, url } = request;
    return ask(`${this.server.address}${url}`, { method, headers, agent: false });
  }

  /** The server tells clients where it is: they come back by this line. */
  #addressed(text: string): string {
    const { address, secureAddress } = this.server;
    return text.replaceAll(address, this.address).replaceAll(secureAddress, this.address);
  }

  #pass(request: IncomingMessage, response: ServerResponse): void {
    const onward = this.#forward(request);
    const breakOff = (): void => void response.destroy();
    onward.on('error', breakOff);
    onward.on('response', async (answer) => {
      const { statusCode = 502, headers } = answer;
      if (!headers['content-type']?.includes('json')) {
        response.writeHead(statusCode, headers);
        answer.on('error', breakOff).pipe(response);
        return;
      }
      const body = this.#addressed((await buffer(answer)).toString());
      this.#answer(request.socket, () => {
        const { 'transfer-encoding': _, ...others } = headers;
        response.writeHead(statusCode, { ...others, 'content-length': Buffer.byteLength(body) });
        response.end(body);
      });
    });
    request.pipe(onward);
  }

  #connect(request: IncomingMessage, client: Duplex, head: Buffer): void {
    const onward = this.#forward(request);
    const end = (): void => {
      client.destroy();
      this.#links.delete(client);
    };
    onward.on('error', end).on('response', end);
    onward.on('upgrade', (answer, server, first) => {
      this.#links.add(client);
      const status = `HTTP/1.1 ${answer.statusCode} ${answer.statusMessage}`;
      client.write(headLines(status, answer.rawHeaders));
      client.on('error', end).on('close', () => server.destroy());
      server.on('error', end).on('close', end);
      const take = byFrame(this.#sorter(client));
      take(first);
      server.on('data', take);
      server.write(head);
      client.pipe(server);
    });
    onward.end();
  }

  #sorter(client: Duplex): (frame: Buffer) => void {
    const pushes: Buffer[] = [];
    let lastPush = 0;
    return (frame) => {
      const kind = kindOf(frame);
      if (kind === ANSWER) {
        this.#answer(client, () => client.write(frame));
      } else if (kind === PUSH) {
        pushes.push(frame);
        lastPush = Math.max(lastPush, Date.now() + this.delay());
        void this.#later(client, sleep(lastPush - Date.now()), () =>
          client.write(pushes.shift() ?? ''),
        );
      } else client.write(frame);
    };
  }
}
