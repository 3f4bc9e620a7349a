import { chmodSync, mkdirSync } from 'node:fs';

const OWNER_ALONE = 0o700;

/** Makes a folder that other users of the machine can't look into. */
export function makePrivateFolder(path: string): void {
  mkdirSync(path, { recursive: true, mode: OWNER_ALONE });
  try {
    // An earlier version may have made it, open to all.
    chmodSync(path, OWNER_ALONE);
  } catch {
    // Some file systems have no permissions.
  }
}
