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

/** Whose folder it is, and the server of his client as soon as that is built. */
interface Note extends Partial<Server> {
  pid: number;
}

/** Whoever has the folder changes his note so often: after a power cut, his number may be another process's. */
const BEAT_MS = 500;
/** Busy building, he may miss a few. */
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

/** Nothing while it is being written. */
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

/** Of two who do this at once, one moves the note away and the other finds none. */
function clearAway(file: string): void {
  const away = `${file}.${process.pid}`;
  if (existsSync(file)) renameSync(file, away);
  rmSync(away, { force: true });
}

/**
 * Makes the folder of this note our own for as long as this process lives. If another has it, answers
 * the server of its client, and waits until that is built.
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
