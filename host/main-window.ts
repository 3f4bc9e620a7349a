import { app, type BrowserWindowConstructorOptions } from 'electron';
import { createBrowserWindow } from './component/window';
import { offerWindow } from './component/window/offer-window';
import { bindPermissions } from './component/window/permissions';
import { defWinOptions, displayName, hasVantry, page, pagePreferences } from './config';
import type { MainLogic } from './main-logic';
import { system } from './system';
import type { HostWindow } from './types';

/** A burst of resize events writes once. */
const SIZE_QUIET_MS = 300;

export function makeMainWindow(main: MainLogic): HostWindow {
  bindPermissions(main);
  // Must equal the id of the start-menu entry, else notifications show neither icon nor settings.
  if (system.isWindows) app.setAppUserModelId(displayName);

  const options: BrowserWindowConstructorOptions = {
    ...defWinOptions,
    resizable: false,
    titleBarStyle: 'hidden',
    trafficLightPosition: { x: 6, y: 9 },
    // There the page draws its own title bar and buttons.
    frame: !system.isWindows,
    webPreferences: pagePreferences(true),
  };
  const win = createBrowserWindow({
    ...options,
    main,
    file: page,
    fileQuery: hasVantry ? { vantry: '1' } : undefined,
    readyToShow: true,
    closeToHide: true,
    activateToShow: true,
    on: {
      closed: () => {
        main.mainWindow = undefined;
      },
      resize: rememberSize(main, () => win),
    },
  });
  offerWindow(main, win.webContents);
  win.webContents.on('did-navigate', () => {
    if (main.picPreviewWin?.isVisible()) main.picPreviewWin.close();
  });
  return win;
}

/** Keeps, for each user, the last size that was not maximised. */
function rememberSize(main: MainLogic, window: () => HostWindow): () => void {
  let timer: NodeJS.Timeout | undefined;
  return () => {
    const uid = main._currImUid;
    const win = window();
    if (!uid || win.isMinimized() || win.isFullScreen()) return;
    clearTimeout(timer);
    const [width, height] = win.getSize();
    const isMaximized = win.isMaximized();
    timer = setTimeout(() => {
      if (!isMaximized) main.localSetting.set(`WindowSize_${uid}`, { width, height });
      main.localSetting.set(`WindowMaximized_${uid}`, isMaximized);
    }, SIZE_QUIET_MS);
  };
}
