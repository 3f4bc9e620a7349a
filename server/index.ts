import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { Administrator } from './administrator';
import { Colleagues } from './colleagues';
import { onDelivery } from './delivery';
import { commands, endpointOf, openEndpoints } from './domains';
import { socketLogin } from './domains/login';
import { giveUp } from './domains/meetings';
import { Hub } from './hub';
import { announceKick, type KickReason } from './kicks';
import { startReminders } from './reminders';
import { type Loss, type ReceivedRequest, Script } from './script';
import type { Answer } from './wire/answer';
import { ownCertificate } from './wire/certificate';
import type { Fields } from './wire/fields';
import { httpListener } from './wire/http';
import { Listeners } from './wire/listeners';
import type { FilePace } from './wire/stored';
import { fillWithSample, SAMPLE } from './world/sample';
import { restoreWorld, saveWorld } from './world/saved';
import type { Device } from './world/sessions';
import { World } from './world/world';

export type { KickReason } from './kicks';
export type { ReceivedRequest } from './script';
export { type Answer, html, plainText, status } from './wire/answer';
export { BUSY, CORPORATION, HOW_TO_LOG_IN, SAMPLE, SPECIAL_ACCOUNTS } from './world/sample';
export type { World } from './world/world';

export interface ServerOptions {
  /** Port of plain connections; 0, the default, takes a free one. */
  port?: number;
  /** Port of TLS connections; by default the next one, or a free one. */
  securePort?: number;
  host?: string;
  /** Keeps the certificate and the world between starts. */
  dataFolder?: string;
  /** Folder of the built client, for use in an ordinary browser. */
  content?: string;
  /** Seconds for which an access token holds. */
  tokenLifetime?: number;
  /**
   * Colleagues answer and write, at this pace: 1 is that of people. Without it they keep silent, as
   * tests want it.
   */
  colleagues?: number;
  /** False for a server that runs for days and that nobody asks what it received. */
  keepRequests?: boolean;
}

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
  /** Every request of these names is answered so many milliseconds late, until told to `forget`. */
  slow(names: readonly string[], ms: number): void;
  /** The next request of that name gets no answer: it was lost on its way, or its answer was. */
  lose(name: string, lost?: Loss): void;
  /** So many requests of that name are answered as usual, before what is asked for next happens. */
  pass(name: string, count?: number): void;
  /** Whatever was asked to happen to requests, and hasn't, won't. */
  forget(): void;
  /** The next file goes out slowly, or breaks off in the middle. */
  paceFile(pace: FilePace): void;
  /** Refuses socket connections to one of the addresses, until the result is called. */
  refuse(address: string): () => void;
  /** Breaks the links of a user, or all; clients may come back at once. */
  dropLinks(uid?: string): void;
  /** Breaks a user's links at random moments, so many milliseconds apart on average, until called. */
  shake(uid: string, every: number): () => void;
  /** Ends and begins again at the same addresses, with the world as it was; `politely` says farewell. */
  restart(how: 'politely' | 'hard', downFor?: number): Promise<void>;
  /** Nothing answers any more, until the result is called. */
  goOffline(): () => void;
  /** A meeting has waited long enough for a user: he doesn't answer its call, or is lost. */
  giveUp(uid: string): void;
  /** Tells a user's devices to log out; `by` is the device that caused it. */
  kick(uid: string, reason: KickReason, by?: Device): void;
  /** The organisations' administrators: settings, accounts, partners. */
  administrator: Administrator;
  /** Does what a phone does that scans the newest QR code and confirms the login. */
  scanQrCode(uid?: string): void;
  close(): Promise<void>;
}

const here = fileURLToPath(new URL('.', import.meta.url));

/** Keeps files on their way in, and those that users uploaded: for good, or until the server closes. */
function uploadFolder(dataFolder?: string) {
  if (!dataFolder) return temporaryFolder();
  const folder = join(dataFolder, 'uploads');
  mkdirSync(folder, { recursive: true });
  return { folder, remove: () => undefined };
}

function temporaryFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'pellin-server-'));
  const remove = () => rmSync(folder, { recursive: true, force: true });
  process.once('exit', remove);
  return {
    folder,
    remove() {
      process.off('exit', remove);
      remove();
    },
  };
}

/** A process that is killed loses no more than this. */
const SAVE_EVERY_MS = 60_000;

const worldIn = (dataFolder: string) => join(dataFolder, 'world.bin');

/** Keeps the state of the server in the data folder, so that the next start goes on from there. */
function keepWorld(world: World, dataFolder?: string) {
  if (!dataFolder) return { end: () => undefined };
  const path = worldIn(dataFolder);
  const save = () => {
    try {
      saveWorld(world, path);
    } catch (error) {
      // A full disk must not stop the server.
      console.warn('The world was not saved:', error);
    }
  };
  process.once('exit', save);
  const timer = setInterval(save, SAVE_EVERY_MS).unref();
  return {
    end() {
      clearInterval(timer);
      process.off('exit', save);
      save();
    },
  };
}

/** Starts a messaging server with a sample organisation; its state lives as long as it runs. */
export async function startServer(options: ServerOptions = {}): Promise<RunningServer> {
  const world = new World({
    tokenLifetime: options.tokenLifetime ?? 7200,
    smsCode: SAMPLE.smsCode,
  });
  fillWithSample(world);
  if (options.dataFolder) restoreWorld(world, worldIn(options.dataFolder));
  const hub = new Hub();
  const script = new Script(options.keepRequests ?? true);
  const certificate = await ownCertificate(options.dataFolder ?? join(here, '../.data/server'));
  const uploads = uploadFolder(options.dataFolder);
  const line = new Listeners({
    host: options.host ?? '127.0.0.1',
    port: options.port ?? 0,
    securePort: options.securePort,
    certificate,
  });
  const common = { world, hub, script, addresses: (host: string) => line.addressesFor(host) };
  const answer = httpListener({
    ...common,
    endpointOf,
    openEndpoints,
    content: options.content ?? join(here, '../out'),
    uploads: uploads.folder,
    isOffline: () => line.isOffline,
  });
  try {
    await line.open(answer, { ...common, commands, login: socketLogin });
  } catch (error) {
    await line.close();
    uploads.remove();
    throw error;
  }
  // Only after the port was opened: if it is taken, another server may use the same folder.
  const keeping = keepWorld(world, options.dataFolder);

  const colleagues = options.colleagues && new Colleagues({ world, hub }, options.colleagues);
  if (colleagues) onDelivery(world).add((delivered) => colleagues.hear(delivered));

  const stopReminders = startReminders({ world, hub });

  return {
    address: line.address,
    secureAddress: line.secureAddress,
    spki: certificate.spki,
    world,
    requests: script.requests,
    received: (name) => script.received(name),
    next: (name) => script.next(name),
    push: (uid, command, record) => hub.push(uid, command, record),
    answerOnce: (name, made) => script.answerOnce(name, made),
    hold: (name, ms) => script.hold(name, ms),
    slow: (names, ms) => script.slow(names, ms),
    pass: (name, count = 1) => script.pass(name, count),
    lose: (name, lost = 'answer') => script.lose(name, lost),
    forget: () => script.forget(),
    paceFile: (pace) => script.paceFile(pace),
    refuse: (address) => line.refuse(address),
    dropLinks: (uid) => hub.drop(uid),
    shake(uid, every) {
      let timer: NodeJS.Timeout;
      const next = () => {
        timer = setTimeout(
          () => {
            hub.drop(uid);
            next();
          },
          Math.random() * 2 * every,
        ).unref();
      };
      next();
      return () => clearTimeout(timer);
    },
    restart: (how, downFor = 0) => line.restart(how === 'politely', downFor),
    goOffline() {
      line.isOffline = true;
      line.cut();
      return () => {
        line.isOffline = false;
      };
    },
    giveUp: (uid) => giveUp(world, uid),
    kick(uid, reason, by) {
      for (const link of hub.of(uid)) announceKick(link, reason, by);
    },
    administrator: new Administrator(world, hub),
    scanQrCode(uid = SAMPLE.uid) {
      const user = world.users.get(uid);
      const code = world.logins.newestQrCode();
      if (!user || !code) throw new Error('There is no such user, or no QR code was asked for');
      code.confirm(user);
    },
    async close() {
      if (colleagues) colleagues.close();
      stopReminders();
      await line.close();
      keeping.end();
      uploads.remove();
    },
  };
}
