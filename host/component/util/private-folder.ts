import { chmodSync, mkdirSync } from 'node:fs';

const OWNER_ALONE = 0o700;

/** Makes a folder that other users of the machine can't look into. */
export function makePrivateFolder(path: string): void {
  mkdirSync(path, { recursive: true, mode: OWNER_ALONE });
  try {
    // The folder may exist from an earlier version, open to everybody.
    chmodSync(path, OWNER_ALONE);
  } catch {
    // Some file systems have no permissions.
  }
}
