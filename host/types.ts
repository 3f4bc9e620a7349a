import type { BrowserWindow, DownloadItem, Tray, WebContents } from 'electron';
import type { AppSdk } from './component/app-sdk';
import type { Bridge } from './component/bridge';
import type { PowerManager } from './component/powermgr';
import type { LocalSetting } from './component/setting';

export type Page = WebContents;

/** A window of the window factory, with what the factory adds. */
export type HostWindow = BrowserWindow & {
  /** Shows the window in front and gives it the focus. */
  plCustomizedShow(forceFocus?: boolean): void;
  /** Hides the window and remembers full screen for the next show. */
  plCustomizedHide(): Promise<void>;
  /** What the window was made with; redirects don't change it. */
  _plInitialUrl: string;
  /** The application is quitting: closing really closes. */
  _forceQuit?: boolean;
  /** Hidden while in full screen. */
  _lfsed?: boolean;
};

/** The application object: one per process, through which the host's objects reach each other. */
export interface MainLogic {
  readonly localSetting: LocalSetting;
  readonly bridge: Bridge;
  readonly powerManager: PowerManager;
  readonly appSdk: AppSdk;
  /** Absent until the platform is ready, and for good when the system has no tray icon for us. */
  tray?: Tray;
  mainWindow?: HostWindow;
  picPreviewWin?: HostWindow;
  /** Running downloads by file id. */
  readonly downingItems: Map<string, DownloadItem>;
  /** The user whose main screen is shown. While it is null, no window size is remembered. */
  _currImUid: string | null;
  onLoginSuccess(): Promise<void>;
}
