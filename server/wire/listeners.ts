import { createServer as createPlain, type RequestListener, type Server } from 'node:http';
import { createServer as createSecure } from 'node:https';
import type { AddressInfo } from 'node:net';
import type { Addresses } from '../handler';
import type { Certificate } from './certificate';
import { takeSockets } from './socket';

interface ListenerOptions {
  host: string;
  /** 0 takes free ports. */
  port: number;
  securePort?: number | undefined;
  certificate: Certificate;
}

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
  #ports: [plain: number, secure: number] = [0, 0];

  constructor(private readonly options: ListenerOptions) {}

  async open(answer: RequestListener, sockets: Omit<Parameters<typeof takeSockets>[2], 'refuses'>) {
    const { host, port, securePort, certificate } = this.options;
    const plain = createPlain(answer);
    const secure = createSecure({ key: certificate.pem, cert: certificate.pem }, answer);
    const parts = {
      ...sockets,
      refuses: (address: string) => this.isOffline || this.#refused.has(address),
    };
    this.#servers = [plain, secure];
    this.#links = [takeSockets(plain, 'http', parts), takeSockets(secure, 'https', parts)];
    this.#ports = [
      await listen(plain, port, host),
      await listen(secure, securePort ?? (port && port + 1), host),
    ];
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
      file: (fid) => (fid ? `${http}/file/content?fid=${fid}` : ''),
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
