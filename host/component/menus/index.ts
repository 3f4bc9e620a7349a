/*
 * Builds the application menu from the current language and system, and installs it for the whole
 * app. Labels and platform choices are fixed while the template is built, so a change of language
 * shows only after initMenus runs again. Entries work through an Electron role or a click handler,
 * and the handlers look up their window at the moment of the click.
 */
import {
  app,
  BrowserWindow,
  dialog,
  Menu,
  type MenuItemConstructorOptions,
  nativeImage,
  shell,
} from 'electron';
import { fill } from '../../../words/fill';
import { displayName, productSite } from '../../config';
import { words } from '../../language';
import type { MainLogic } from '../../main-logic';
import { system } from '../../system';
import { fitToZoom } from '../window/minimum';
import { tellPage } from '../window/tell-page';
import { setContextZoomFactor, type ZoomAction } from './zoom';

type Entry = MenuItemConstructorOptions;

const separator: Entry = { type: 'separator' };

/** The application menu. Where no menu bar shows, it still carries the keyboard shortcuts. */
export function initMenus(main: MainLogic): void {
  Menu.setApplicationMenu(Menu.buildFromTemplate(menuTemplate(main)));
}

function menuTemplate(main: MainLogic): Entry[] {
  const labels = words().host.menu;
  // Spread into an entry, this keeps it in the template but hides it on other systems.
  const macOnly = { visible: system.isMac };
  /** Keys that the system reserves elsewhere. */
  const onMac = (accelerator: string) => (system.isMac ? { accelerator } : {});
  // Makes a click handler that looks up the main window anew, since it may be missing or replaced
  // after the menu was built. The window is shown before the page is told, so the user sees what
  // the page does in answer.
  const tellMain = (channel: 'checkUpdate' | 'setting' | 'searchCommand') => () => {
    const win = main.mainWindow;
    if (!win || win.webContents.isDestroyed()) return;
    win.plCustomizedShow();
    tellPage(win.webContents, channel, 'true');
  };

  const product: Entry[] = [
    { label: fill(labels.about, [displayName]), role: 'about', ...macOnly },
    { label: labels.checkUpdate, click: tellMain('checkUpdate') },
    separator,
    { label: labels.settings, accelerator: 'CmdOrCtrl+,', click: tellMain('setting') },
    {
      label: labels.website,
      visible: productSite !== '',
      // A click handler has no use for the promise, hence void.
      click: () => void shell.openExternal(productSite),
    },
    { label: labels.services, role: 'services', submenu: [] },
    separator,
    { label: fill(labels.hide, [displayName]), role: 'hide', ...onMac('Command+H') },
    { label: labels.hideOthers, role: 'hideOthers', ...onMac('Command+Alt+H') },
    { label: labels.showAll, role: 'unhide' },
    separator,
    { label: labels.quit, ...onMac('Command+Q'), click: () => app.quit() },
  ];

  // On macOS the editing keys reach a page through these roles, so removing an entry also takes
  // its shortcut away from text fields.
  const edit: Entry[] = [
    { label: labels.undo, accelerator: 'CmdOrCtrl+Z', role: 'undo' },
    { label: labels.redo, accelerator: 'CmdOrCtrl+Y', role: 'redo' },
    separator,
    { label: labels.cut, accelerator: 'CmdOrCtrl+X', role: 'cut' },
    { label: labels.copy, accelerator: 'CmdOrCtrl+C', role: 'copy' },
    { label: labels.paste, accelerator: 'CmdOrCtrl+V', role: 'paste' },
    separator,
    { label: labels.selectAll, accelerator: 'CmdOrCtrl+A', role: 'selectAll' },
    separator,
    {
      label: labels.trayIcon,
      ...macOnly,
      // The picture is applied to the running tray icon only; the path isn't stored here. Without
      // a tray the choice has no effect.
      click: () => choosePicture((path) => main.tray?.setImage(nativeImage.createFromPath(path))),
    },
    {
      label: labels.dockIcon,
      ...macOnly,
      // Electron has a dock object only on macOS, hence the optional call.
      click: () => choosePicture((path) => app.dock?.setIcon(path)),
    },
  ];

  const view: Entry[] = [
    { label: labels.reload, accelerator: 'CmdOrCtrl+R', click: reloadWithoutCache },
    { label: labels.find, accelerator: 'CmdOrCtrl+F', click: tellMain('searchCommand') },
    separator,
    {
      label: labels.tools,
      accelerator: 'Alt+CmdOrCtrl+I',
      // Acts on whichever window has the focus, not just the main one, and does nothing if none
      // has.
      click: () => BrowserWindow.getFocusedWindow()?.webContents.toggleDevTools(),
    },
  ];

  // Makes one zoom entry. An entry holds a single accelerator, so zooming in needs several entries
  // with the same action: a visible one for Plus, a hidden one for "=", and on macOS another
  // hidden one with Shift.
  const zoom = (label: string, action: ZoomAction, accelerator: string): Entry => ({
    label,
    accelerator,
    click: () => {
      const win = BrowserWindow.getFocusedWindow();
      setContextZoomFactor(action, win);
      // Comes after the zoom has changed, because the window has to be fitted to the new factor,
      // not the old one.
      if (win && !win.isDestroyed()) fitToZoom(main, win.webContents);
    },
  });
  /** Keys only: "=" lies on the key of "+". */
  const hidden = { visible: false, acceleratorWorksWhenHidden: true };
  const window: Entry[] = [
    {
      label: labels.fullScreen,
      accelerator: system.isMac ? 'Control+Command+F' : 'Alt+Ctrl+F',
      role: 'togglefullscreen',
    },
    { label: labels.minimize, accelerator: 'CmdOrCtrl+M', role: 'minimize' },
    { label: labels.close, accelerator: 'CmdOrCtrl+W', role: 'close' },
    separator,
    zoom(labels.zoomIn, 'in', 'CmdOrCtrl+Plus'),
    { ...zoom(labels.zoomIn, 'in', 'CmdOrCtrl+='), ...hidden },
    ...(system.isMac ? [{ ...zoom(labels.zoomIn, 'in', 'Command+Shift+='), ...hidden }] : []),
    zoom(labels.zoomOut, 'out', 'CmdOrCtrl+-'),
    zoom(labels.actualSize, 'reset', 'CmdOrCtrl+0'),
    separator,
    { label: labels.zoomWindow, role: 'zoom', ...macOnly },
  ];

  // The order matters: macOS takes the first submenu as the application's own menu, so the product
  // entries have to lead.
  return [
    { label: displayName, submenu: product },
    { label: labels.edit, submenu: edit },
    { label: labels.view, submenu: view },
    { label: labels.window, role: 'window', submenu: window },
  ];
}

/**
 * The cache is emptied before the reload, or the page could come back from the old files. It
 * belongs to the session, so other windows that share the session lose it too. The window may
 * close during the wait, which is why it is checked again.
 */
async function reloadWithoutCache(): Promise<void> {
  const win = BrowserWindow.getFocusedWindow();
  if (!win) return;
  await win.webContents.session.clearCache();
  if (!win.isDestroyed()) win.reload();
}

/**
 * Passes on the path of one picture. A cancelled dialog gives an empty list, so the callback isn't
 * called and the present icon stays.
 */
async function choosePicture(use: (path: string) => void): Promise<void> {
  const { filePaths } = await dialog.showOpenDialog({
    properties: ['openFile'],
    filters: [{ name: 'Images', extensions: ['jpg', 'png', 'svg', 'ico'] }],
  });
  if (filePaths[0]) use(filePaths[0]);
}
