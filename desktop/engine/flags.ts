import { zh_CN as chinese } from '../../package.json';
import { profileFolder } from './profile';

/** Parts of a browser that a client of its own has no use for. */
const UNUSED = [
  'Translate',
  'MediaRouter',
  'OptimizationHints',
  'AutofillServerCommunication',
  'InterestFeedContentSuggestions',
  'CertificateTransparencyComponentUpdater',
  // Asks for http: pages by https: first: there may be another site, or nobody who answers.
  'HttpsUpgrades',
  // Gives frames in a sandbox processes of their own, which run before we hear of them.
  'IsolateSandboxedIframes',
];

const ALWAYS = [
  // Without this class, the desktop would group our windows with those of the browser.
  `--class=${chinese.CFBundleDisplayName}`,
  '--no-first-run',
  '--no-default-browser-check',
  '--no-service-autorun',
  '--disable-sync',
  '--disable-extensions',
  '--disable-default-apps',
  '--disable-component-update',
  '--disable-background-networking',
  '--disable-search-engine-choice-screen',
  '--disable-session-crashed-bubble',
  '--hide-crash-restore-bubble',
  `--disable-features=${UNUSED.join()}`,
  // The client works on while its windows are covered or hidden.
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
  '--autoplay-policy=no-user-gesture-required',
  // As in Electron, a page opened from files may read the files beside it.
  '--allow-file-access-from-files',
  // Keeps the system from asking for a key ring's password on every start.
  '--password-store=basic',
  // Keeps the windows free of a warning about flags that Chromium wouldn't recommend.
  '--test-type',
];

/** Chromium's sandbox refuses to run as root. */
const AS_ROOT = ['--no-sandbox'];

const hasDisplay =
  process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

/** Without a display, or when told so, windows live in memory alone. */
export const isHeadless = process.env.PELLIN_HEADLESS === '1' || !hasDisplay;

export function browserFlags(switches: string[]): string[] {
  return [
    ...ALWAYS,
    ...(isHeadless ? ['--headless'] : []),
    ...(process.getuid?.() === 0 ? AS_ROOT : []),
    ...switches,
    `--user-data-dir=${profileFolder()}`,
    `--disk-cache-dir=${profileFolder()}`,
  ];
}
