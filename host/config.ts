import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { BrowserWindowConstructorOptions, WebPreferences } from 'electron';
import { zh_CN as chinese, defaultProtocolClient, productName, version } from '../package.json';
import settings from '../settings.json';
import { factsArgument } from './pageinit/facts';
import { system } from './system';

export const { isWindows, isMac } = system;
/** Set by the development run alone: windows can be resized and show their developer tools. */
export const isDev = process.env.PELLIN_DEV === '1';
export const hasVantry = false;

/** `productName` names the folders on disk and the application bundle. */
export { defaultProtocolClient, productName };
export const displayName = chinese.CFBundleDisplayName;
export const clientVersion = version;
/** The language that the client starts in, until its user chooses another. */
export const deployedLanguage = settings.language;
/** Seconds since 1970; the build puts it in. */
export const buildTime = Number(process.env.PELLIN_BUILD_TIME ?? 0);
/** The server that `npm start` opens the client for: its own, or one that the user names. */
const serverOfStart = process.env.PELLIN_SERVER;
export const productSite = settings.productSite;
export const publisher = settings.publisher;
/** Hosts, with a port where one is meant, whose web apps may ask for the user's data. */
export const trustedHosts: string[] = settings.trustedHosts;
export const meetingSite = settings.meetingSite;
/** The outside meeting client's id among the user's apps. */
export const zoomAppId = settings.zoomAppId;

const here = __dirname;
/** Programs can't run from inside the application archive; the installer leaves them beside it. */
const unpacked = here.replace(/app\.asar(?=$|[\\/])/, 'app.asar.unpacked');

function besideArchive(path: string): string | undefined {
  return [join(unpacked, path), join(here, path)].find(existsSync);
}

/** The place of a file or folder among the native programs. */
export function getAppPath(dir: string): string {
  return besideArchive(join('apps', dir)) ?? join(here, 'apps', dir);
}

export const page = join(here, 'dist', 'index.html');
export const pages = join(here, 'pages');
export const picPreviewPage = join(pages, 'pic-preview.html');
export const pageinit = join(here, 'pageinit');
export const assetsPath = join(here, 'assets');
export const dragfileIconPath = join(assetsPath, 'dragfile.png');
export const h5appPreload = join(pageinit, 'h5app.js');

export const trayIconPath = isMac
  ? getAppPath('mac/trayTemplate.png')
  : besideArchive('assets/logo.ico');
export const dockIconPath = getAppPath('mac/dock.png');
export const dockIconErrPath = getAppPath('mac/dock-err.png');

export const snipPath = getAppPath(
  isWindows ? 'win/PrintScreen/PrintScreen.exe' : 'mac/Snip.app/Contents/MacOS/Snip',
);
export const zoomPath = getAppPath(isWindows ? 'win/zoom/Zoom.exe' : 'mac/Pellin视频会议.app');
export const screenSharePathWin = getAppPath('win/NativeScreenShare/NativeScreenShare.exe');
export const screenSharePathMac = getAppPath('mac/NativeScreenShare.app');
export const installUpdatePath = getAppPath('mac/Pellin.app');

export const loginWinSize = { width: 800, height: 500 };
export const mainWinDefaultSize = { width: 950, height: 650 };
export const mainWinMinSize = { width: 800, height: 600 };

/** Page settings of the windows whose pages get `zxBridge`. */
export function pagePreferences(isMainWindow: boolean): WebPreferences {
  const facts = factsArgument({
    isWindows,
    isMainWindow,
    client: clientVersion,
    buildTime,
    server: serverOfStart,
    // Only Electron itself can embed page views. Without them, web apps run in frames.
    ...('electron' in process.versions && { h5appPreload }),
  });
  return {
    preload: join(pageinit, 'general.js'),
    additionalArguments: [facts],
    // The page gets only what the start script gives it, not the script's own rights.
    contextIsolation: true,
    sandbox: false,
    spellcheck: false,
    webviewTag: true,
    // From a page's second message box on, the user can forbid further ones.
    safeDialogs: true,
  };
}

/**
 * Settings of embedded views, which may show anybody's pages. They override what the embedding page
 * asks for.
 */
export const viewPreferences: WebPreferences = {
  preload: h5appPreload,
  safeDialogs: true,
  contextIsolation: true,
  sandbox: true,
  webSecurity: true,
  nodeIntegration: false,
  nodeIntegrationInSubFrames: false,
  nodeIntegrationInWorker: false,
};

/** Page settings of a small page of our own, which gets only what its start script hands it. */
export function smallPagePreferences(startScript: string): WebPreferences {
  const facts = { isWindows, isMainWindow: false, client: clientVersion, buildTime };
  return {
    preload: join(pageinit, startScript),
    additionalArguments: [factsArgument(facts)],
    // In a sandbox `window.close` would end the window without asking the host.
    sandbox: false,
    spellcheck: false,
    backgroundThrottling: false,
  };
}

export const defWinOptions: BrowserWindowConstructorOptions = {
  ...loginWinSize,
  minWidth: loginWinSize.width,
  minHeight: loginWinSize.height,
  resizable: isDev,
  center: true,
  titleBarStyle: isMac ? 'customButtonsOnHover' : 'default',
  webPreferences: pagePreferences(false),
};

export const subWinOptions: BrowserWindowConstructorOptions = {
  ...defWinOptions,
  resizable: true,
  maximizable: true,
  titleBarStyle: 'default',
  title: 'loading...',
};

/** Beginnings of the links that the client opens itself. "<web-fed>" is the content server's address. */
export const zoomUrlPrefix = settings.linkPrefixes.zoom;
export const umappUrlPrefixs = [
  '<web-fed>/fed/umapp',
  ...settings.linkPrefixes.umapp,
  'zelvox://umapp/',
  'pellin://umapp/',
];
export const dormixUrlPrefixs = [
  '<web-fed>/fed/web-meeting',
  ...settings.linkPrefixes.dormix,
  ...(meetingSite ? [`${meetingSite}/?roomid=`] : []),
  'zelvox://dormix',
  'pellin://dormix',
];
