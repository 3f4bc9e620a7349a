import { existsSync } from 'node:fs';
import { app, Menu, Tray } from 'electron';
import { trayIconPath } from './config';
import { words } from './language';
import type { MainLogic } from './main-logic';

/** A page can delay quitting. After this time, the tray's "quit" ends the process all the same. */
const FORCED_EXIT_MS = 3000;

/** The icon in the notification area; none where its image is missing. */
export function makeTray(main: MainLogic): Tray | undefined {
  if (!trayIconPath || !existsSync(trayIconPath)) return undefined;
  const tray = new Tray(trayIconPath);
  const show = () => main.showMainWindow();
  const menu = () =>
    Menu.buildFromTemplate([
      { label: words().host.menu.showWindow, click: show },
      { label: words().host.menu.quit, click: quitForSure },
    ]);
  tray.on('click', show);
  tray.on('double-click', show);
  tray.on('right-click', () => tray.popUpContextMenu(menu()));
  return tray;
}

function quitForSure(): void {
  app.quit();
  setTimeout(() => app.exit(), FORCED_EXIT_MS);
}
