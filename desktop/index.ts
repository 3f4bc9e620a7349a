/// <reference types="electron" />
/**
 * The part of Electron's interface that the host uses, over Node and an installed Chromium. `engine`
 * drives the browser, `page` holds what runs inside its pages, and the files here are the interface
 * itself. What the browser can't show is state: `on-screen` draws it for users, `door` hands it to tests.
 */
export { app } from './app';
export { clipboard } from './clipboard';
export { crashReporter } from './crash-reporter';
export { desktopCapturer } from './desktop-capturer';
export { dialog } from './dialog';
export type { DownloadItem } from './download';
export { globalShortcut } from './global-shortcut';
export { ipcMain } from './ipc-main';
export { Menu, MenuItem } from './menu';
export { nativeImage } from './native-image';
export { nativeTheme } from './native-theme';
export { powerMonitor, powerSaveBlocker } from './power';
export { safeStorage } from './safe-storage';
export { screen } from './screen';
export { session } from './session';
export { shell } from './shell';
export { systemPreferences } from './system-preferences';
export { Tray } from './tray';
export { webContents } from './web-contents';
export { BrowserWindow } from './window';
