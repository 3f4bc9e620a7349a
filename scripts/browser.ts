import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

const PLACES = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe',
];

function installed(): string | undefined {
  const chosen = process.env.PELLIN_BROWSER;
  if (chosen) return chosen;
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => NAMES.map((name) => join(folder, name)));
  return [...onPath, ...PLACES].find((place) => existsSync(place));
}

function install(): void {
  console.log('No browser found: installing Debian’s chromium and fonts for Chinese and emoji');
  const options = { stdio: ['ignore', 'ignore', 'inherit'] as ['ignore', 'ignore', 'inherit'] };
  execFileSync('apt-get', ['update', '-q'], options);
  execFileSync(
    'apt-get',
    ['install', '-y', '-q', 'chromium', 'fonts-noto-cjk', 'fonts-noto-color-emoji'],
    { ...options, env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } },
  );
}

/** The program of an installed Chromium; on Debian it is installed where that is allowed. */
export function findBrowser(): string {
  const found = installed();
  if (found) return found;
  const mayInstall =
    process.getuid?.() === 0 &&
    spawnSync('apt-get', ['--version'], { stdio: 'ignore' }).status === 0;
  if (mayInstall) install();
  const browser = installed();
  if (!browser) {
    throw new Error('Install Chromium or Chrome, or name its program in PELLIN_BROWSER');
  }
  return browser;
}
