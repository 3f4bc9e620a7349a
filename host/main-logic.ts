import { resolve } from 'node:path';
import { app, crashReporter, type DownloadItem, type Tray } from 'electron';
import { AppSdk } from './component/app-sdk';
import { type Bridge, createBridge } from './component/bridge';
import { serveRequests } from './component/bridge/dispatch';
import { recallLanguage } from './component/bridge/language';
import { initMenus } from './component/menus';
import { PowerManager } from './component/powermgr';
import { initZelvoxProtocol } from './component/protocol';
import { LocalSetting } from './component/setting';
import { fields, text } from './component/util/read';
import { refuseDrawings } from './component/window/drawings';
import { displayName } from './config';
import { onLanguageChange } from './language';
import { makeMainWindow } from './main-window';
import { makeTray } from './tray';
import type { HostWindow } from './types';

/**
 * The picture viewer's window is made this long after the start, when the main window has loaded,
 * so that the first picture opens quickly.
 */
const PIC_PREVIEW_DELAY_MS = 15_000;

/**
 * The application object: one per process, through which the host's objects reach each other. In a
 * second instance it stays empty, and the process ends.
 */
export class MainLogic {
  localSetting!: LocalSetting;
  bridge!: Bridge;
  powerManager!: PowerManager;
  appSdk!: AppSdk;
  /** Absent until the platform is ready, and for good where there is no image for it. */
  tray?: Tray;
  mainWindow?: HostWindow;
  picPreviewWin?: HostWindow;
  /** Running downloads by file id. */
  readonly downingItems = new Map<string, DownloadItem>();
  /** Folders that the host named to the main page: its downloads may go there unasked. */
  readonly savingFolders = new Set<string>();
  /** The user whose main screen is shown. While it is null, no window size is remembered. */
  _currImUid: string | null = null;

  constructor() {
    if (!initZelvoxProtocol(this)) {
      app.quit();
      return;
    }
    crashReporter.start({ uploadToServer: false });
    this.localSetting = new LocalSetting();
    recallLanguage(this.localSetting);
    this.bridge = createBridge(this);
    serveRequests(this);
    setTimeout(() => this.bridge.openPicPreview({ preload: true }), PIC_PREVIEW_DELAY_MS);
    void this.bridge._initHotkeys();
    void this.bridge.isArm();
    // Web servers know the client by this word.
    app.userAgentFallback += ' zelvox';
    app.commandLine.appendSwitch('no-proxy-server');
    // As on macOS, scroll bars lie over the content and fade: lists keep their whole width.
    app.commandLine.appendSwitch('enable-features', 'OverlayScrollbar');
    // Lets pages forbid a frame, by its `allow`, to take the focus by itself, as web apps out of
    // sight would.
    app.commandLine.appendSwitch('enable-blink-features', 'BlockingFocusWithoutUserActivation');
    this.bridge.automatableGpu();
    this.powerManager = new PowerManager();
    this.appSdk = new AppSdk(this);
    void this.initTray();
    initMenus(this);
    onLanguageChange(() => initMenus(this));
    void app.whenReady().then(() => refuseDrawings(this));
    void this.initMainWindow();
    app.on('quit', () => this.appSdk.emit('appQuit'));
    app.on('window-all-closed', () => app.quit());
    app.on('activate', () => void this.initMainWindow());
  }

  async initTray(): Promise<void> {
    await app.whenReady();
    this.tray = makeTray(this);
    if (this.tray) this.bridge._initMsgBox();
  }

  async initMainWindow(): Promise<void> {
    await app.whenReady();
    this.mainWindow ??= makeMainWindow(this);
  }

  /** Brings the main window to the front, and back when a quit that was called off has closed it. */
  showMainWindow(): void {
    if (this.mainWindow) this.mainWindow.plCustomizedShow();
    else void this.initMainWindow();
  }

  allowSavingTo(folder: string): void {
    this.savingFolders.add(resolve(folder));
  }

  /** Puts the user's name where the system shows it. */
  async onLoginSuccess(): Promise<void> {
    const { data } = await this.appSdk.commonParams();
    const name = text(fields(data).name);
    if (!name) return;
    this.tray?.setToolTip(`${displayName} - ${name}`);
    crashReporter.addExtraParameter('username', name);
  }
}
