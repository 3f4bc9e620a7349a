import {
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { dirname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

export interface Server {
  address: string;
  /** Of our own server's certificate, which only the client is told to trust. */
  spki?: string;
}

/** Which process uses the folder, and once the client is built, its server. */
interface Note extends Partial<Server> {
  pid: number;
}

/**
 * The process that uses the folder touches its note this often. Its number alone isn't enough:
 * after a power cut, another process may have it.
 */
const BEAT_MS = 500;
/** While it builds, the process may miss this many beats. */
const MOST_MISSED = 60;

function isAlive(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch {
    return false;
  }
}

const beatOf = (file: string) => statSync(file, { throwIfNoEntry: false })?.mtimeMs;

/** Undefined while another process is still writing the note. */
function read(file: string): Note | undefined {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    return undefined;
  }
}

function take(file: string): boolean {
  const note: Note = { pid: process.pid };
  try {
    writeFileSync(file, JSON.stringify(note), { flag: 'wx' });
  } catch (error) {
    if (error instanceof Error && 'code' in error && error.code === 'EEXIST') return false;
    throw error;
  }
  setInterval(() => existsSync(file) && utimesSync(file, new Date(), new Date()), BEAT_MS).unref();
  process.once('exit', () => rmSync(file, { force: true }));
  return true;
}

/**
 * Removes a note of a process that has ended. It is renamed first, so that of two processes only
 * one removes it, and not the new note of the other.
 */
function clearAway(file: string): void {
  const away = `${file}.${process.pid}`;
  if (existsSync(file)) renameSync(file, away);
  rmSync(away, { force: true });
}

/**
 * Reserves the folder of this note for as long as this process lives. If another process has it,
 * waits until its client is built, and answers the server of that.
 */
export async function claim(file: string, onWait = () => {}): Promise<Server | undefined> {
  mkdirSync(dirname(file), { recursive: true });
  let last = beatOf(file);
  let missed = 0;
  let isWaiting = false;
  while (!take(file)) {
    await sleep(BEAT_MS);
    const holder = read(file);
    const beat = beatOf(file);
    missed = beat === last ? missed + 1 : 0;
    last = beat;
    if ((holder && !isAlive(holder.pid)) || missed > MOST_MISSED) clearAway(file);
    else if (holder?.address && missed === 0) return { ...holder, address: holder.address };
    else if (holder && !holder.address && !isWaiting) {
      isWaiting = true;
      onWait();
    }
  }
  return undefined;
}

/** Tells the starts that wait, and those to come, that the client is built. */
export function noteRunning(file: string, { address, spki }: Server): void {
  const note: Note = { pid: process.pid, address, spki };
  writeFileSync(file, JSON.stringify(note));
}
