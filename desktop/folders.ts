/*
 * Works out where the user's folders lie, by platform, environment and start switch. Each path is
 * found when first asked for and then kept for the rest of the process, unless a caller sets
 * another. The folder for user data builds on the one for app data, so a change to the latter has
 * to come before anyone asks for the former.
 */
import { execFileSync } from 'node:child_process';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { productName } from '../package.json';

export type Folder = 'home' | 'appData' | 'userData' | 'temp' | 'exe' | 'desktop' | 'downloads';

const USER_DATA_SWITCH = '--user-data-dir=';
const set = new Map<string, string>();

const APP_DATA: Partial<Record<NodeJS.Platform, () => string>> = {
  win32: () => process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming'),
  darwin: () => join(homedir(), 'Library', 'Application Support'),
};

/**
 * Unlike a missing variable alone, an empty one also leads to the fallback here.
 */
const linuxAppData = () => process.env.XDG_CONFIG_HOME || join(homedir(), '.config');

/** A folder of the user's desktop, which Linux lets the user name. */
function userFolder(kind: 'DESKTOP' | 'DOWNLOAD', usual: string): string {
  const fallback = join(homedir(), usual);
  if (process.platform !== 'linux') return fallback;
  try {
    const named = execFileSync('xdg-user-dir', [kind], {
      encoding: 'utf8',
      stdio: ['ignore', 'pipe', 'ignore'],
    }).trim();
    // The tool can name the home folder itself when nothing is configured, so that answer counts
    // as none.
    return named && named !== homedir() ? named : fallback;
  } catch {
    return fallback;
  }
}

/** As in Electron, a start switch gives each of several clients a folder of its own. */
const givenUserData = () =>
  process.argv.find((item) => item.startsWith(USER_DATA_SWITCH))?.slice(USER_DATA_SWITCH.length);

const DEFAULTS: Record<Folder, () => string> = {
  home: homedir,
  appData: () => (APP_DATA[process.platform] ?? linuxAppData)(),
  // With "--user-data-dir=/tmp/a" this is "/tmp/a"; with nothing after the "=", the default
  // applies.
  userData: () => givenUserData() || join(folderOf('appData'), productName),
  temp: tmpdir,
  exe: () => process.execPath,
  desktop: () => userFolder('DESKTOP', 'Desktop'),
  downloads: () => userFolder('DOWNLOAD', 'Downloads'),
};

export function folderOf(name: Folder): string {
  const known = set.get(name);
  if (known) return known;
  // May start a process and wait for it, which keeping the path limits to once.
  const path = DEFAULTS[name]();
  set.set(name, path);
  return path;
}

export function setFolder(name: Folder, path: string): void {
  set.set(name, path);
}
