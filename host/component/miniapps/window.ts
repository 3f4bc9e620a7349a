import { join } from 'node:path';
import { BrowserWindow, dialog, screen } from 'electron';
import { fill } from '../../../words/fill';
import { pageinit } from '../../config';
import { words } from '../../language';
import { system } from '../../system';
import type { HostWindow } from '../../types';
import type { AppSdk } from '../app-sdk';
import { FRAME } from '../window/minimum';
import { tellLanguage } from '../window/tell-language';
import type { AppManifest } from './channels';

/** The window of a mini-app, still hidden, with the shell page on its way. */
export function openWindow(appSdk: AppSdk, url: string, reopen: () => void): HostWindow {
  const size = {
    width: 400,
    height: Math.min(screen.getPrimaryDisplay().workAreaSize.height - FRAME, 700),
  };
  /** The user may have found a way to close it meanwhile. */
  const end = () => {
    if (!win.isDestroyed()) win.destroy();
  };
  const win: HostWindow = appSdk.openWindow({
    ...size,
    minWidth: size.width,
    minHeight: size.height,
    url,
    staysAtUrl: true,
    isDev: false,
    onHang: async () => {
      if (await ask(win, 'hangs', 'closeIt')) end();
    },
    show: false,
    title: words().miniApp.name,
    backgroundColor: '#FFFFFF',
    frame: true,
    titleBarStyle: 'hidden',
    autoHideMenuBar: true,
    resizable: true,
    maximizable: false,
    fullscreenable: false,
    disableAutoHideCursor: true,
    webPreferences: {
      preload: join(pageinit, 'mini-app.js'),
      contextIsolation: true,
      sandbox: true,
      webSecurity: true,
      webviewTag: false,
      spellcheck: false,
    },
  });
  tellLanguage(win.webContents);
  // The shell page has buttons of its own.
  if (system.isMac) win.setWindowButtonVisibility(false);
  win.on('page-title-updated', (event) => event.preventDefault());
  win.webContents.on('render-process-gone', async (_event, { reason }) => {
    if (reason === 'clean-exit' || win.isDestroyed()) return;
    const wantsMore = await ask(win, 'crashed', 'reopenIt');
    end();
    if (wantsMore) reopen();
  });
  return win;
}

/** Asks about a window that can't be used any more: its buttons are part of its page. */
async function ask(
  win: HostWindow,
  what: 'hangs' | 'crashed',
  proposal: 'closeIt' | 'reopenIt',
): Promise<boolean> {
  const { miniApp, button } = words();
  const question = {
    type: 'warning' as const,
    title: miniApp.name,
    message: `${fill(miniApp[what], [win.getTitle()])}\n${miniApp[proposal]}`,
    buttons: [button.yes, button.no],
    defaultId: 0,
    cancelId: 1,
  };
  const other = BrowserWindow.getAllWindows().find((one) => one !== win && one.isVisible());
  const asked = other ? dialog.showMessageBox(other, question) : dialog.showMessageBox(question);
  return (await asked).response === 0;
}

/** Gives a window the size that its app wishes, between what it has and what the screen has. */
export function fitTo({ window }: AppManifest, win: BrowserWindow): void {
  const [width = 0, height = 0] = win.getSize();
  const { workAreaSize: most } = screen.getPrimaryDisplay();
  const between = (wish: unknown, least: number, most: number) =>
    Math.min(Math.max(Math.round(Number(wish)) || 0, least), most);
  win.setSize(
    between(window?.defaultWidth, width, most.width),
    between(window?.defaultHeight, height, most.height - FRAME),
  );
  win.center();
}
