import {
  app,
  BrowserWindow,
  type BrowserWindowConstructorOptions,
  type LoadURLOptions,
  powerMonitor,
} from 'electron';
import type { PowerChange } from '../../channel';
import { defWinOptions, isDev, subWinOptions } from '../../config';
import type { MainLogic } from '../../main-logic';
import { system } from '../../system';
import type { HostWindow, Page } from '../../types';
import { bindWillDownloadEvt } from '../util/download';
import { type CloseToHide, closeToHide, keepInSight } from './close-to-hide';
import { bindContextMenu } from './context-menu';
import { bindFailures } from './failures';
import { guardViews } from './guard-views';
import { bindLinkPolicy, followLink } from './link-policy';
import { plCustomizedHide, plCustomizedShow } from './show-hide';
import { stayAt } from './stay-at';
import { tellPage } from './tell-page';

/** What callers hear of a window's life. */
type WindowEvents = Partial<Record<'closed' | 'resize' | 'hide' | 'ready-to-show', () => void>>;

export interface FactoryOptions extends BrowserWindowConstructorOptions, CloseToHide {
  main: MainLogic;
  isDev?: boolean;
  url?: string;
  /** What is sent to the `url`. */
  form?: LoadURLOptions;
  /** Nothing else than the `url` may take its place in the window. */
  staysAtUrl?: boolean;
  /** A page of our own, loaded when no `url` is given. */
  file?: string;
  fileQuery?: Record<string, string>;
  /** Stays hidden until its page can paint. */
  readyToShow?: boolean;
  /** With `readyToShow`: stays hidden even then, as a window loaded in advance. */
  readyToShowButHide?: boolean;
  closeToHide?: boolean;
  activateToShow?: boolean;
  /** What to do about a page that hangs, in place of offering to start the client anew. */
  onHang?: () => Promise<void>;
  on?: WindowEvents;
}

const powerChanges: PowerChange[] = [
  'suspend',
  'resume',
  'shutdown',
  'lock-screen',
  'unlock-screen',
];

/** Makes every window that shows a page of the client, and returns it before the page has loaded. */
export function createBrowserWindow(options: FactoryOptions): HostWindow {
  const { main, isDev: showTools = isDev, url, file = '', fileQuery, on = {} } = options;
  const win = makeWindow(options);

  win.on('maximize', () => tellPage(win.webContents, 'maximizedChange', true));
  win.on('unmaximize', () => tellPage(win.webContents, 'maximizedChange', false));
  for (const [name, handler] of Object.entries(on)) win.on(name as 'closed', handler);
  if (options.readyToShow) {
    win.once('ready-to-show', () => (options.readyToShowButHide ? win.hide() : win.show()));
  }

  win._plInitialUrl = url ?? file;
  // A failure shows in the page itself.
  const loading = url ? win.loadURL(url, options.form) : win.loadFile(file, { query: fileQuery });
  loading.catch(() => undefined);
  if (showTools) win.webContents.openDevTools();

  if (options.closeToHide) {
    followUntilClosed(win, app, 'before-quit', () => {
      win._forceQuit = true;
    });
    if (system.isWindows) win.on('focus', () => win.flashFrame(false));
    closeToHide(win, options);
  }
  if (options.activateToShow) {
    followUntilClosed(win, app, 'activate', () => {
      keepInSight(win);
      win.show();
    });
  }
  for (const change of powerChanges) {
    followUntilClosed(win, powerMonitor, change, () =>
      tellPage(win.webContents, 'powerChange', change),
    );
  }

  bindPage(main, win, win.webContents);
  if (!url || options.staysAtUrl) {
    stayAt(url ?? file, win.webContents, (address) => followLink(main, address));
  }
  bindFailures(win, options.onHang);
  bindWillDownloadEvt(main, win);
  return win;
}

function makeWindow(options: FactoryOptions): HostWindow {
  // The platform ignores the options that only the factory knows.
  const win = new BrowserWindow({
    ...defWinOptions,
    ...options,
    ...(options.readyToShow && { show: false }),
  }) as HostWindow;
  win.plCustomizedShow = (forceFocus) => plCustomizedShow(win, forceFocus);
  win.plCustomizedHide = () => plCustomizedHide(win);
  return win;
}

function bindPage(main: MainLogic, win: HostWindow, page: Page): void {
  const openForm = (url: string, form: LoadURLOptions) =>
    createBrowserWindow({ ...subWinOptions, main, url, form });
  bindLinkPolicy(main, page, openForm);
  bindContextMenu(main, win, page);
  guardViews(page);
  page.on('did-attach-webview', (_event, view) => {
    bindLinkPolicy(main, view, openForm);
    bindContextMenu(main, win, view, true);
  });
}

interface Emitter {
  on(name: string, listener: () => void): unknown;
  removeListener(name: string, listener: () => void): unknown;
}

/** Hears an emitter that outlives the window. */
function followUntilClosed(
  win: HostWindow,
  emitter: Emitter,
  name: string,
  listener: () => void,
): void {
  emitter.on(name, listener);
  win.once('closed', () => emitter.removeListener(name, listener));
}
