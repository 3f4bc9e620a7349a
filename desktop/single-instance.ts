import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { folderOf } from './folders';

/** What a second instance hands over before it ends. */
export interface Visit {
  argv: string[];
  workingDirectory: string;
  additionalData: unknown;
}

/**
 * Runs in a process of its own, so that the second instance can wait for it: hands the visit to the
 * running instance. Ends with 0 when that took it, else with 1.
 */
const DELIVER = `
const [socket, note, pid, visit] = process.argv.slice(1);
const { readFileSync, statSync } = require('fs');
function find() {
  if (socket) return socket;
  const path = readFileSync(note, 'utf8');
  // The common folder is emptied between runs, and somebody else may have made this name anew.
  if (statSync(path).uid !== process.getuid()) throw new Error('not ours');
  return path;
}
const until = Date.now() + 3000;
// For one that ends before it has answered.
process.exitCode = 1;
function knockAgain() {
  // The other may have started a moment ago and not listen yet.
  try { process.kill(Number(pid), 0); } catch { process.exit(1); }
  if (Date.now() > until) process.exit(1);
  setTimeout(knock, 50);
}
function knock() {
  let path;
  try { path = find(); } catch { return knockAgain(); }
  const client = require('net').connect(path, () => client.end(visit));
  client.on('data', () => process.exit(0));
  client.on('error', knockAgain);
}
knock();`;

/** Tells clients with folders of their own apart. Short, because a socket's path may have only some hundred letters. */
export const instanceName = (): string =>
  `pellin-${createHash('sha256').update(folderOf('userData')).digest('hex').slice(0, 16)}`;

const lockFile = () => join(folderOf('userData'), 'instance.lock');

/** Where the system has a place for sockets of this user alone; else an empty text. */
function knownSocket(): string {
  if (process.platform === 'win32') return `\\\\.\\pipe\\${instanceName()}`;
  const folder = process.env.XDG_RUNTIME_DIR;
  return folder ? join(folder, `${instanceName()}.sock`) : '';
}

/** The file that names this run's socket, if the system has no fixed place for it. */
const socketNote = () => `${lockFile()}.socket`;

/** A folder that serves as a lock: only one process at a time may remove what a crash has left. */
const brush = () => `${lockFile()}.clearing`;
const BRUSH_MS = 5000;
const STEP_MS = 20;

let isHeld = false;
let server: Server | undefined;
/** The folder of this run's socket, if the system has no fixed place for it. */
let ownFolder = '';

/** False when another process holds the lock; a process that holds it leaves its number there. */
function takeLock(): boolean {
  try {
    writeFileSync(lockFile(), String(process.pid), { flag: 'wx' });
    isHeld = true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return false;
    // The disk may be full. Then the client starts without a lock, even if that makes two.
    console.warn('Could not note that this client runs:', (error as Error).message);
    rmSync(lockFile(), { force: true });
  }
  return true;
}

function readHolder(): string {
  try {
    return readFileSync(lockFile(), 'utf8');
  } catch {
    return '';
  }
}

/** Ends the lock of a process that has gone, and never that of one that took it meanwhile. */
function clear(holder: string): void {
  if (!takeBrush()) return;
  if (readHolder() === holder) rmSync(lockFile(), { force: true });
  rmSync(brush(), { recursive: true, force: true });
}

function takeBrush(): boolean {
  try {
    mkdirSync(brush());
    return true;
  } catch (error) {
    // The folder can't be made, for instance on a full disk: goes on without this lock.
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') return true;
  }
  // Another process is clearing, or was when the machine stopped: then its lock is removed after a
  // while.
  const since = statSync(brush(), { throwIfNoEntry: false })?.mtimeMs ?? Date.now();
  if (Date.now() - since > BRUSH_MS) rmSync(brush(), { recursive: true, force: true });
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, STEP_MS);
  return false;
}

function deliver(visit: Visit, holder: string): boolean {
  const args = ['-e', DELIVER, '--', knownSocket(), socketNote(), holder, JSON.stringify(visit)];
  return spawnSync(process.execPath, args, { stdio: 'ignore' }).status === 0;
}

function placeSocket(): string {
  const known = knownSocket();
  if (known) {
    if (process.platform !== 'win32') rmSync(known, { force: true });
    return known;
  }
  // In the common folder others may have taken any name that they can guess.
  ownFolder = mkdtempSync(join(tmpdir(), 'pellin-'));
  const path = join(ownFolder, 'socket');
  writeFileSync(socketNote(), path);
  return path;
}

function listen(receive: (visit: Visit) => void): void {
  server = createServer({ allowHalfOpen: true }, (client) => {
    const parts: Buffer[] = [];
    client.on('data', (part) => parts.push(part));
    client.on('error', () => {});
    client.on('end', () => {
      client.end('taken');
      receive(JSON.parse(Buffer.concat(parts).toString('utf8')));
    });
  });
  // If the socket can't be opened, the client runs all the same, but later starts can't reach it.
  const warn = ({ message }: Error) => console.warn('No further start will find us:', message);
  server.on('error', warn);
  try {
    server.listen(placeSocket());
  } catch (error) {
    warn(error as Error);
  }
  server.unref();
}

/** Takes the lock of this user's data folder, or hands the visit to the instance that holds it. */
export function holdInstance(visit: Visit, receive: (visit: Visit) => void): boolean {
  mkdirSync(folderOf('userData'), { recursive: true, mode: 0o700 });
  while (!takeLock()) {
    const holder = readHolder();
    if (deliver(visit, holder)) return false;
    // The last instance has ended without removing its lock.
    clear(holder);
  }
  listen(receive);
  return true;
}

/** Releases the lock early, since the next instance may start before this process ends. */
export function releaseInstance(): void {
  server?.close();
  if (ownFolder) {
    rmSync(ownFolder, { recursive: true, force: true });
    rmSync(socketNote(), { force: true });
  }
  ownFolder = '';
  if (isHeld) rmSync(lockFile(), { force: true });
  isHeld = false;
}
