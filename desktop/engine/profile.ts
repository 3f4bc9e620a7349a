import { spawn } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { folderOf } from '../folders';

/**
 * What pages mean to find again, as the browser names it: with the salts, a chosen headset has the same id. On
 * Windows, where files can't be linked, cookies lie one folder deeper.
 */
const KEPT_FOLDERS = ['Local Storage', 'IndexedDB', 'WebStorage'];
const [COOKIE_FOLDERS, KEPT_FILES] =
  process.platform === 'win32' ? [['Network'], []] : [[], ['Cookies', 'MediaDeviceSalts']];

const RUN = 'Run-';

export const profileFolder = () => join(folderOf('userData'), 'Browser');

/**
 * Lays out the browser's profile for one run, and answers the folder that has to go after it: in there
 * are its cache, its history and the state of pages, all of which hold logins in the clear.
 */
export function layOutProfile(): string {
  const profile = profileFolder();
  mkdirSync(profile, { recursive: true });
  // Left there when the whole system went down.
  const left = readdirSync(profile).filter((name) => name.startsWith(RUN));
  for (const name of left) removeLeftover(join(profile, name));

  const run = mkdtempSync(join(profile, RUN));
  for (const name of ['Default', 'segmentation_platform']) {
    mkdirSync(join(run, name));
    rmSync(join(profile, name), { recursive: true, force: true });
    symlinkSync(join(run, name), join(profile, name), 'junction');
  }
  const kept = join(profile, 'Kept');
  for (const name of [...KEPT_FOLDERS, ...COOKIE_FOLDERS]) {
    mkdirSync(join(kept, name), { recursive: true });
    symlinkSync(join(kept, name), join(run, 'Default', name), 'junction');
  }
  for (const name of KEPT_FILES) symlinkSync(join(kept, name), join(run, 'Default', name));
  removeAfterUs(run);
  return run;
}

/** Processes of a browser that has ended may still write there for a moment. The next start removes the rest. */
export function removeLeftover(folder: string): void {
  try {
    rmSync(folder, { recursive: true, force: true });
  } catch (error) {
    console.warn('Could not remove all that the browser has left:', (error as Error).message);
  }
}

/**
 * Removes the folder after our end. The shell waits until its input closes, which happens however
 * this process ends.
 */
function removeAfterUs(folder: string): void {
  const script = 'read -r _; until rm -rf -- "$0"; do sleep 1; done';
  const shell = spawn('/bin/sh', ['-c', script, folder], {
    stdio: ['pipe', 'ignore', 'ignore'],
    detached: true,
  });
  // If there is no shell, the next start removes the folder.
  shell.once('error', () => {});
  shell.unref();
}
