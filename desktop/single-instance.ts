import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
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
const [socket, pid, visit] = process.argv.slice(1);
const until = Date.now() + 3000;
// For one that ends before it has answered.
process.exitCode = 1;
(function knock() {
  const client = require('net').connect(socket, () => client.end(visit));
  client.on('data', () => process.exit(0));
  client.on('error', () => {
    // The other may have started a moment ago and not listen yet.
    try { process.kill(Number(pid), 0); } catch { process.exit(1); }
    if (Date.now() > until) process.exit(1);
    setTimeout(knock, 50);
  });
})();`;

/** Tells clients with folders of their own apart. Short, because a socket's path may have only some hundred letters. */
export const instanceName = (): string =>
  `pellin-${createHash('sha256').update(folderOf('userData')).digest('hex').slice(0, 16)}`;

const socketPath = (): string =>
  process.platform === 'win32'
    ? `\\\\.\\pipe\\${instanceName()}`
    : join(process.env.XDG_RUNTIME_DIR || tmpdir(), `${instanceName()}.sock`);

const lockFile = () => join(folderOf('userData'), 'instance.lock');

/** One starter at a time clears away what a crash has left. */
const brush = () => `${lockFile()}.clearing`;
const BRUSH_MS = 5000;
const STEP_MS = 20;

let isHeld = false;
let server: Server | undefined;

/** False when another process holds the lock; a process that holds it leaves its number there. */
function takeLock(): boolean {
  try {
    writeFileSync(lockFile(), String(process.pid), { flag: 'wx' });
    isHeld = true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return false;
    // Better two clients than none, on a full disk.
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
    // On a full disk there is none to take.
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') return true;
  }
  // Somebody else is at it, or was when the machine stopped.
  const since = statSync(brush(), { throwIfNoEntry: false })?.mtimeMs ?? Date.now();
  if (Date.now() - since > BRUSH_MS) rmSync(brush(), { recursive: true, force: true });
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, STEP_MS);
  return false;
}

function deliver(visit: Visit, holder: string): boolean {
  const args = ['-e', DELIVER, '--', socketPath(), holder, JSON.stringify(visit)];
  return spawnSync(process.execPath, args, { stdio: 'ignore' }).status === 0;
}

function listen(receive: (visit: Visit) => void): void {
  if (process.platform !== 'win32') rmSync(socketPath(), { force: true });
  server = createServer({ allowHalfOpen: true }, (client) => {
    const parts: Buffer[] = [];
    client.on('data', (part) => parts.push(part));
    client.on('error', () => {});
    client.on('end', () => {
      client.end('taken');
      receive(JSON.parse(Buffer.concat(parts).toString('utf8')));
    });
  });
  server.listen(socketPath());
  server.unref();
}

/** Takes the lock of this user's data folder, or hands the visit to the instance that holds it. */
export function holdInstance(visit: Visit, receive: (visit: Visit) => void): boolean {
  mkdirSync(folderOf('userData'), { recursive: true });
  while (!takeLock()) {
    const holder = readHolder();
    if (deliver(visit, holder)) return false;
    // Nobody answers there: the last instance ended without saying so.
    clear(holder);
  }
  listen(receive);
  return true;
}

/** The next instance may start while this process still waits for it. */
export function releaseInstance(): void {
  server?.close();
  if (isHeld) rmSync(lockFile(), { force: true });
  isHeld = false;
}
