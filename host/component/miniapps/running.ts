import type { BrowserWindow } from 'electron';
import type { AppSdk } from '../app-sdk';
import type { AppInfo, ShellConfig, ShellNews, ShellOrders } from './channels';

/** What a mini-app is started with. */
export interface MiniAppStartParams {
  uid: string;
  cid: string;
  access_token: string;
  dev_type: string;
  client_ver: string;
  /** Where the messaging server answers, and where the server for apps does. */
  web_client: string;
  web_open: string;
  clientUmid: string;
  app_id: string;
  version_type: string;
  /** The page wanted first, with its query. */
  url: string;
  cachePath: string;
}

/** A server expects these with every request; a new record each time. */
export interface AuthParams {
  uid: string;
  cid: string;
  dev_type: string;
  client_ver: string;
  access_token: string;
  appid: string;
  client_umid: string;
  trans_id: string;
}

type Closer = Extract<keyof ShellNews, `close${string}`>;

/**
 * Answers the pending dialog of a kind with whatever the page sent; without values it fails the call that
 * waits for it.
 */
export type DialogResolvers = { [Kind in Closer]?: (...values: unknown[]) => void };

/** A running mini-app as the handlers of its API see it. */
export interface RunningMiniApp extends DialogResolvers {
  readonly appSdk: AppSdk;
  /** The system's own dialogs belong to it. */
  readonly win?: BrowserWindow;
  readonly startParams: MiniAppStartParams;
  readonly appJson?: ShellConfig;
  readonly appInfo?: AppInfo;
  readonly sessionStorage: Map<string, unknown>;
  /** The files that the user handed to the app in this run. */
  readonly handedPaths: Set<string>;
  /** The app's own folder of this user, absolute. */
  readonly app_cache_dir: string;
  /** The unpacked pages on the disk, absolute; empty while a development server has them. */
  readonly pageDir: string;
  /** The page now shown, with its query. */
  readonly _currPageUrl: string;

  log(...values: unknown[]): void;
  getStorage(key: string): string | undefined;
  setStorage(key: string, value: string): true;
  removeStorage(key: string): true;
  getTempFilePath(name: string): string;
  authParams(): Promise<AuthParams>;
  sendToWeb<Order extends keyof ShellOrders>(order: Order, ...values: ShellOrders[Order]): void;
  /** The window's upper part below its title bar, as a PNG; nothing once the window is gone. */
  capture(): Promise<Buffer | undefined>;
  /** Brings the window back to the front. */
  show(): void;
  /** What the app's pages mean by the address of a picture, for windows that can't read them. */
  addressOutside(address: string): Promise<string>;
  startOtherMiniApp(appId: string, versionType?: string, pagePath?: string): void;
}
