import { mkdtempSync, rmSync } from 'node:fs';
import { createServer as createPlain, type Server } from 'node:http';
import { createServer as createSecure } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { commands, endpoints, openEndpoints } from './domains';
import { socketLogin } from './domains/login';
import type { Addresses } from './handler';
import { Hub } from './hub';
import { passThrough } from './notices';
import { type ReceivedRequest, Script } from './script';
import type { Answer } from './wire/answer';
import { ownCertificate } from './wire/certificate';
import type { Fields } from './wire/fields';
import { httpListener } from './wire/http';
import { takeSockets } from './wire/socket';
import type { FilePace } from './wire/stored';
import { fillWithSample, SAMPLE } from './world/sample';
import { World } from './world/world';

export type { ReceivedRequest } from './script';
export { type Answer, html, plainText, status } from './wire/answer';
export { SAMPLE, SPECIAL_ACCOUNTS } from './world/sample';
export type { World } from './world/world';

export interface ServerOptions {
  /** Port of plain connections; 0, the default, takes a free one. */
  port?: number;
  /** Port of TLS connections; by default the next one, or a free one. */
  securePort?: number;
  host?: string;
  /** Keeps the certificate between starts. */
  dataFolder?: string;
  /** Folder of the built client, for use in an ordinary browser. */
  content?: string;
  /** Seconds for which an access token holds. */
  tokenLifetime?: number;
  /** False for a server that runs for days and that nobody asks what it received. */
  keepRequests?: boolean;
}

/** Why a device is sent off: taken over, pushed off, or an event of the account. */
export type KickReason =
  | 'elsewhere'
  | 'pushedOff'
  | 'passwordChanged'
  | 'disabled'
  | 'deleted'
  | 'passwordForced'
  | 'corpDisabled';

export interface RunningServer {
  /** Plain address, which people type into the login form and open in a browser. */
  address: string;
  secureAddress: string;
  /** For `--ignore-certificate-errors-spki-list`. */
  spki: string;
  /** What the server knows; tests may look at it and change it. */
  world: World;

  /** Every request so far: commands by number, HTTP by path (`v2/login/getToken`). */
  requests: ReceivedRequest[];
  received(name: string): ReceivedRequest[];
  /** The next request of that name. */
  next(name: string): Promise<ReceivedRequest>;

  /** Sends a record to a user's devices; gives their number. */
  push(uid: string, command: string, record: Fields): number;
  /** The next request of that name gets this: `{ err_code: '125' }`, `status(502)`, `html('…')`. */
  answerOnce(name: string, answer: Answer): void;
  /** The next request of that name is handled, but its answer waits: for `ms`, or for the call of the result. */
  hold(name: string, ms?: number): () => void;
  /** The next file goes out slowly, or breaks off in the middle. */
  paceFile(pace: FilePace): void;
  /** Refuses socket connections to one of the addresses, until the result is called. */
  refuse(address: string): () => void;
  /** Breaks the links of a user, or all; clients may come back at once. */
  dropLinks(uid?: string): void;
  /** Nothing answers any more, until the result is called. */
  goOffline(): () => void;
  kick(uid: string, reason: KickReason): void;
  /** Does what a phone does that scans the newest QR code and confirms the login. */
  scanQrCode(uid?: string): void;
  close(): Promise<void>;
}

const here = fileURLToPath(new URL('.', import.meta.url));

const KICK_NOTICES: Partial<Record<KickReason, string>> = { elsewhere: '2', pushedOff: '3' };
const KICK_EVENTS: Partial<Record<KickReason, string>> = {
  passwordChanged: '1',
  disabled: '2',
  deleted: '3',
  passwordForced: '4',
  corpDisabled: '7',
};

function listen(server: Server, port: number, host: string): Promise<number> {
  return new Promise((done, failed) => {
    server.once('error', failed);
    server.listen(port, host, () => {
      server.off('error', failed);
      done((server.address() as AddressInfo).port);
    });
  });
}

function kick(hub: Hub, uid: string, reason: KickReason): void {
  const notice = KICK_NOTICES[reason];
  if (notice) {
    hub.push(uid, '1003', { notice_type: notice, notice_data: '{}' });
    return;
  }
  passThrough(hub, uid, '1007', { event: KICK_EVENTS[reason], dev_type: '6' });
}

/** Starts a messaging server with a sample organisation; its state lives as long as it runs. */
export async function startServer(options: ServerOptions = {}): Promise<RunningServer> {
  const host = options.host ?? '127.0.0.1';
  const world = new World({
    tokenLifetime: options.tokenLifetime ?? 7200,
    smsCode: SAMPLE.smsCode,
  });
  fillWithSample(world);
  const certificate = await ownCertificate(options.dataFolder ?? join(here, '../.data/server'));
  const uploads = mkdtempSync(join(tmpdir(), 'pellin-server-'));
  const removeUploads = () => rmSync(uploads, { recursive: true, force: true });
  process.once('exit', removeUploads);

  const hub = new Hub();
  const script = new Script(options.keepRequests ?? true);
  const refused = new Set<string>();
  let offline = false;
  let ports = { plain: 0, secure: 0 };

  const addresses = (asked: string): Addresses => {
    const name = asked.replace(/:\d+$/, '') || host;
    const http = `http://${name}:${ports.plain}`;
    return {
      http,
      sockets: [`https://${name}:${ports.secure}`, http],
      file: (fid) => (fid ? `${http}/file/content?fid=${fid}` : ''),
    };
  };

  const answer = httpListener({
    world,
    hub,
    script,
    endpoints,
    openEndpoints,
    content: options.content ?? join(here, '../out'),
    uploads,
    addresses,
    isOffline: () => offline,
  });
  const plain = createPlain(answer);
  const secure = createSecure({ key: certificate.pem, cert: certificate.pem }, answer);
  const sockets = { world, hub, script, commands, login: socketLogin, addresses };
  const refuses = (address: string) => offline || refused.has(address);
  const links = [
    takeSockets(plain, 'http', { ...sockets, refuses }),
    takeSockets(secure, 'https', { ...sockets, refuses }),
  ];

  const port = await listen(plain, options.port ?? 0, host);
  const securePort = await listen(
    secure,
    options.securePort ?? (options.port ? port + 1 : 0),
    host,
  );
  ports = { plain: port, secure: securePort };

  /** As when the machine is switched off: no farewell, so that clients try to come back. */
  const cutAll = () => {
    for (const link of links) {
      for (const socket of link.sockets.sockets.values()) socket.conn.close(true);
    }
    plain.closeAllConnections();
    secure.closeAllConnections();
  };

  return {
    address: `http://${host}:${port}`,
    secureAddress: `https://${host}:${securePort}`,
    spki: certificate.spki,
    world,
    requests: script.requests,
    received: (name) => script.received(name),
    next: (name) => script.next(name),
    push: (uid, command, record) => hub.push(uid, command, record),
    answerOnce: (name, made) => script.answerOnce(name, made),
    hold: (name, ms) => script.hold(name, ms),
    paceFile: (pace) => script.paceFile(pace),
    refuse(address) {
      refused.add(address);
      return () => refused.delete(address);
    },
    dropLinks: (uid) => hub.drop(uid),
    goOffline() {
      offline = true;
      cutAll();
      return () => {
        offline = false;
      };
    },
    kick: (uid, reason) => kick(hub, uid, reason),
    scanQrCode(uid = SAMPLE.uid) {
      const user = world.users.get(uid);
      const code = world.logins.newestQrCode();
      if (!user || !code) throw new Error('There is no such user, or no QR code was asked for');
      code.confirm(user);
    },
    async close() {
      cutAll();
      await Promise.all(links.map((link) => link.close()));
      process.off('exit', removeUploads);
      removeUploads();
    },
  };
}
