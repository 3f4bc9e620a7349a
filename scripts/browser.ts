import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { installPackages, mayInstall } from './packages';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

const PLACES = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe',
];

function installed(): string | undefined {
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => NAMES.map((name) => join(folder, name)));
  return [...onPath, ...PLACES].find((place) => existsSync(place));
}

function install(): void {
  if (!mayInstall()) return;
  console.log('No browser found: installing Debian’s chromium and fonts for Chinese and emoji');
  // Without its language packs, the browser asks in English whether to leave an app. The client unpacks archives with
  // the system's unzip.
  installPackages([
    'chromium',
    'chromium-l10n',
    'fonts-noto-cjk',
    'fonts-noto-color-emoji',
    'unzip',
  ]);
}

/** The program of an installed Chromium; on Debian it is installed where that is allowed. */
export function findBrowser(): string {
  const chosen = process.env.PELLIN_BROWSER;
  if (chosen && !existsSync(chosen)) {
    throw new Error(`There is no program at ${chosen}, which PELLIN_BROWSER names`);
  }
  const found = chosen || installed();
  if (found) return found;
  install();
  const browser = installed();
  if (!browser) {
    throw new Error(
      'The window needs Chromium or Chrome: install one, or name its program in PELLIN_BROWSER',
    );
  }
  return browser;
}

/**
 * A browser that was here before may have come without a font for emoji, and shows boxes for them. Other fonts have
 * a few of them, so it is asked for by the name of their script.
 */
function installEmoji(): void {
  const listed = spawnSync('fc-list', [':lang=und-zsye'], { encoding: 'utf8' });
  if (listed.error || listed.stdout.trim() || !mayInstall()) return;
  console.log('Installing Debian’s font for emoji');
  installPackages(['fonts-noto-color-emoji']);
}

/**
 * Finds the browser for a command. If there is none, prints only what to install, without a stack
 * trace.
 */
export function browserOrExit(): string {
  try {
    const browser = findBrowser();
    installEmoji();
    return browser;
  } catch (error) {
    console.error(error instanceof Error ? error.message : error);
    process.exit(1);
  }
}
