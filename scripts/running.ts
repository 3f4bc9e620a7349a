import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

export interface Server {
  address: string;
  /** Of our own server's certificate, which only the client is told to trust. */
  spki?: string;
}

/** What a second start has to know of the client that runs from the same folder. */
export interface Running extends Server {
  pid: number;
}

function isAlive(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch {
    return false;
  }
}

const answers = (address: string): Promise<boolean> =>
  fetch(address, { method: 'HEAD', signal: AbortSignal.timeout(3000) }).then(
    () => true,
    () => false,
  );

/** The client that runs from this folder, if one does. */
export async function findRunning(note: string): Promise<Running | undefined> {
  try {
    const running: Running = JSON.parse(readFileSync(note, 'utf8'));
    // After a power cut, the number may have become another process's.
    const isRunning = isAlive(running.pid) && (await answers(running.address));
    return isRunning ? running : undefined;
  } catch {
    return undefined;
  }
}

export function noteRunning(note: string, { address, spki }: Server): void {
  mkdirSync(dirname(note), { recursive: true });
  writeFileSync(note, JSON.stringify({ pid: process.pid, address, spki }));
  process.once('exit', () => rmSync(note, { force: true }));
}
