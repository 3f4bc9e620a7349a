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
import type { Loss } from '../../server/script';

/** How the text of a frame begins that answers a command, and of one that the server sends by itself. */
const ANSWER = '43';
const PUSH = '42';
/** How that of a client begins, with the name of its command. */
const COMMAND = /^42\d*\["(\w+)"/;
/** Of a text: the command's name stands within. */
const BEGINNING = 40;

/** Clients mask their frames by four bytes behind the head, the server masks none. */
function headOf(bytes: Buffer): { length: number; mask: Buffer } {
  const [, second = 0] = bytes;
  const short = second & 127;
  const length = short === 127 ? 10 : short === 126 ? 4 : 2;
  const end = length + (second > 127 ? 4 : 0);
  return { length: end, mask: bytes.subarray(length, end) };
}

/** The length of a frame; undefined until its head has arrived. */
function lengthOf(bytes: Buffer): number | undefined {
  const head = headOf(bytes).length;
  if (bytes.length < head) return undefined;
  const short = (bytes[1] ?? 0) & 127;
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

function beginningOf(frame: Buffer): string {
  const { length, mask } = headOf(frame);
  const bytes = frame.subarray(length, length + BEGINNING);
  return Buffer.from(bytes.map((byte, at) => byte ^ (mask[at % 4] ?? 0))).toString('latin1');
}

const headLines = (status: string, headers: string[]): string => {
  const lines = [status];
  for (let at = 0; at < headers.length; at += 2) lines.push(`${headers[at]}: ${headers[at + 1]}`);
  return `${lines.join('\r\n')}\r\n\r\n`;
};

/** How long to wait for a request that has just been caused. */
const PATIENCE_MS = 30_000;

/** A request that is the last on the line, and what of it gets lost. */
interface Last {
  name: string;
  lost: Loss;
  hasBroken(): void;
}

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
  /**
   * Counts answers and pushes, but not the picture that clients load all the time to test the
   * connection.
   */
  #passed = 0;
  #last: Last | undefined;
  #isDown = false;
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

  /** Holds all answers back until `run` is done. Pushes still arrive. */
  async whileLate(run: () => Promise<unknown>): Promise<void> {
    const happened = run();
    this.#gate = happened.catch(() => undefined);
    await happened;
  }

  /** Nothing has to wait meanwhile. */
  async whileQuick(run: () => Promise<unknown>): Promise<void> {
    const { delay } = this;
    this.delay = () => 0;
    await run().finally(() => {
      this.delay = delay;
    });
  }

  /** Breaks every link, with all that is on its way. */
  cut(): void {
    for (const link of this.#links) link.destroy();
  }

  /**
   * Breaks the line exactly behind the request that `run` leads to, a command's number or a path: before the server has
   * it, or before its answer comes. The line is back once `meanwhile` has happened.
   */
  async breakBehind(
    name: string,
    lost: Loss,
    run: () => Promise<unknown>,
    meanwhile = async (): Promise<unknown> => undefined,
  ): Promise<void> {
    const broken = new Promise<boolean>((resolve) => {
      this.#last = { name, lost, hasBroken: () => resolve(true) };
    });
    try {
      await run();
      const hasBroken = await Promise.race([broken, sleep(PATIENCE_MS, false)]);
      if (!hasBroken) throw new Error(`Nobody has asked for ${name}`);
      await meanwhile();
    } finally {
      this.#last = undefined;
      this.#isDown = false;
    }
  }

  /** Whether the line breaks with this request. */
  #takeLast(name: string | undefined): Last | undefined {
    const last = this.#last;
    if (!last || last.name !== name) return undefined;
    this.#last = undefined;
    return last;
  }

  #break({ hasBroken }: Last): void {
    this.#isDown = true;
    this.cut();
    hasBroken();
  }

  /** How many answers and pushes have passed; undefined while one is on its way. */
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
    const breakOff = (): void => void response.destroy();
    const last = this.#takeLast(request.url?.replace(/^\/|\?.*/g, ''));
    if (last?.lost === 'request') this.#break(last);
    if (this.#isDown) {
      breakOff();
      return;
    }
    const onward = this.#forward(request);
    onward.on('error', breakOff);
    onward.on('response', async (answer) => {
      if (last) this.#break(last);
      if (this.#isDown) {
        breakOff();
        return;
      }
      // Browsers themselves repeat what gets lost on a link that they use again.
      const { statusCode = 502, headers: told } = answer;
      const headers = { ...told, connection: 'close' };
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
    if (this.#isDown) {
      client.destroy();
      return;
    }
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
      // What the client has sent still arrives.
      client.on('error', end).on('close', () => server.end());
      server.on('error', end).on('close', end);
      const take = byFrame(this.#sorter(client));
      take(first);
      server.on('data', take);
      const send = byFrame((frame) => {
        if (client.destroyed) return;
        const last = this.#takeLast(COMMAND.exec(beginningOf(frame))?.[1]);
        if (last?.lost !== 'request') server.write(frame);
        if (last) this.#break(last);
      });
      send(head);
      client.on('data', send);
    });
    onward.end();
  }

  #sorter(client: Duplex): (frame: Buffer) => void {
    const pushes: Buffer[] = [];
    let lastPush = 0;
    return (frame) => {
      const kind = beginningOf(frame).slice(0, 2);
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
