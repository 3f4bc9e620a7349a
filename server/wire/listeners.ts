import { createServer as createPlain, type RequestListener, type Server } from 'node:http';
import { createServer as createSecure } from 'node:https';
import type { AddressInfo } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Addresses } from '../handler';
import { DRAWINGS, isOwnDrawing } from '../world/files';
import type { Certificate } from './certificate';
import { takeSockets } from './socket';

interface ListenerOptions {
  host: string;
  /** 0 takes free ports. */
  port: number;
  securePort?: number | undefined;
  certificate: Certificate;
}

/** For a farewell to be on its way before the line is cut. */
const FAREWELL_MS = 30;

type Ports = [plain: number, secure: number];

function listen(server: Server, port: number, host: string): Promise<number> {
  return new Promise((done, failed) => {
    server.once('error', failed);
    server.listen(port, host, () => {
      server.off('error', failed);
      done((server.address() as AddressInfo).port);
    });
  });
}

/** The plain and the secure port, and what tests do to the line. */
export class Listeners {
  address = '';
  secureAddress = '';
  isOffline = false;
  readonly #refused = new Set<string>();
  #servers: Server[] = [];
  #links: ReturnType<typeof takeSockets>[] = [];
  #ports: Ports = [0, 0];
  #reopen: (ports: Ports) => Promise<void> = async () => {};

  constructor(private readonly options: ListenerOptions) {}

  async open(answer: RequestListener, sockets: Omit<Parameters<typeof takeSockets>[2], 'refuses'>) {
    const { port, securePort } = this.options;
    this.#reopen = (ports) => this.#open(answer, sockets, ports);
    await this.#reopen([port, securePort ?? (port && port + 1)]);
  }

  /** Ends as a server does that is stopped, politely with a farewell to every client, and begins anew. */
  async restart(isPolite: boolean, downFor: number): Promise<void> {
    if (isPolite) {
      for (const { sockets } of this.#links) sockets.disconnectSockets();
      await sleep(FAREWELL_MS);
    }
    await this.close();
    await sleep(downFor);
    await this.#reopen(this.#ports);
  }

  async #open(
    answer: RequestListener,
    sockets: Omit<Parameters<typeof takeSockets>[2], 'refuses'>,
    [port, securePort]: Ports,
  ): Promise<void> {
    const { host, certificate } = this.options;
    const plain = createPlain(answer);
    const secure = createSecure({ key: certificate.pem, cert: certificate.pem }, answer);
    const parts = {
      ...sockets,
      refuses: (address: string) => this.isOffline || this.#refused.has(address),
    };
    this.#servers = [plain, secure];
    this.#links = [takeSockets(plain, 'http', parts), takeSockets(secure, 'https', parts)];
    this.#ports = [await listen(plain, port, host), await listen(secure, securePort, host)];
    const { sockets: own } = this.addressesFor(host);
    [this.secureAddress = '', this.address = ''] = own;
  }

  /** A caller who knows the server by another name gets addresses with that name. */
  addressesFor(asked: string): Addresses {
    const name = asked.replace(/:\d+$/, '') || this.options.host;
    const [plain, secure] = this.#ports;
    const http = `http://${name}:${plain}`;
    return {
      http,
      sockets: [`https://${name}:${secure}`, http],
      file(fid) {
        if (!fid) return '';
        return `${http}/${isOwnDrawing(fid) ? DRAWINGS : 'file/content'}?fid=${fid}`;
      },
    };
  }

  refuse(address: string): () => void {
    this.#refused.add(address);
    return () => this.#refused.delete(address);
  }

  /** As when the machine is switched off: no farewell, so that clients try to come back. */
  cut(): void {
    for (const { sockets } of this.#links) {
      for (const socket of sockets.sockets.values()) socket.conn.close(true);
    }
    for (const server of this.#servers) server.closeAllConnections();
  }

  async close(): Promise<void> {
    this.cut();
    await Promise.all(this.#links.map((link) => link.close()));
  }
}
