/*
 * Runs organisations' small programs, each in its own window with its own `Site` for the pages.
 * The constructor checks the names, sets up the folders and calls `startMiniapp`, which brings an
 * open window forward or goes on to `createWindow` and `onReadyToShow`. Download and window load
 * side by side; `#greet` then tells the shell page the outcome. The set `running` is shared by all
 * starts: it finds apps that are already open, and a download gives up once its app has left it.
 * `end` has to come before a new start of the same app.
 */
import { once } from 'node:events';
import { join } from 'node:path';
import { fill } from '../../../words/fill';
import { pages as hostPages } from '../../config';
import { words } from '../../language';
import { system } from '../../system';
import type { HostWindow } from '../../types';
import type { AppSdk } from '../app-sdk';
import { fields, idText, text } from '../util/read';
import { tell } from '../util/show-dialog';
import { findReadable } from './api/allowed-paths';
import { asking, outside } from './api/turns';
import type { AppInfo, AppManifest, ShellConfig, ShellOrders } from './channels';
import { MiniAppError } from './error';
import { Folders, isPlainName } from './folders';
import { downloadAsync } from './http';
import { emptyLog, logWithCaller } from './log';
import { onPostMessage } from './messages';
import { DEV_SERVER, downloadByFid, downloadMiniapp, downloadMiniappDevmode } from './packages';
import { Site } from './page-server';
import type { AuthParams, DialogResolvers, MiniAppStartParams, RunningMiniApp } from './running';
import { serveShell } from './serve-shell';
import { Storage } from './storage';
import { makeTxid } from './txid';
import { fitTo, openWindow } from './window';

/** From their starts until their windows close; one for each app. */
const running = new Set<MiniApp>();

/**
 * One call of `serveShell` is enough: the function it gets searches `running` anew each time, so
 * it finds windows opened later, too.
 */
let isServing = false;

/** An organisation's small program in a window of its own. Creating one starts it. */
export class MiniApp implements RunningMiniApp {
  readonly appSdk: AppSdk;
  readonly startParams: MiniAppStartParams;
  /** Whether the app's pages come from its developer's own server. */
  readonly devServerMode: boolean;
  readonly folders: Folders;
  readonly html_dir: string;
  readonly app_cache_dir: string;
  readonly app_log_file: string;
  readonly sessionStorage = new Map<string, unknown>();
  readonly handedPaths = new Set<string>();
  /** Absent if the app was already open: its window then serves this start, too. */
  win?: HostWindow;
  appInfo?: AppInfo;
  appJson?: ShellConfig;
  _currPageUrl = '';
  closeAlert: DialogResolvers['closeAlert'];
  closePrompt: DialogResolvers['closePrompt'];
  closeActionSheet: DialogResolvers['closeActionSheet'];
  closeImgModal: DialogResolvers['closeImgModal'];
  /**
   * Field initialisers run before the constructor's body, when `folders` isn't set yet; hence a
   * function instead of the path.
   */
  readonly #storage = new Storage(() => this.folders.getStorageDir());
  #site?: Site;
  _is_destroy = false;
  /** Tells the shell page what to show, again after each reload. */
  #greet?: () => void;

  constructor(appSdk: AppSdk, startParams: MiniAppStartParams, devServerMode = false) {
    const { uid, app_id, version_type } = startParams;
    // These names become folders, and any link can contain them.
    if (![uid, app_id, version_type].every(isPlainName)) throw new Error(words().miniApp.badStart);
    this.appSdk = appSdk;
    this.startParams = startParams;
    this.devServerMode = devServerMode;
    this.folders = new Folders(startParams, () =>
      this.sendToWeb('showErrPanel', words().miniApp.folderError),
    );
    // In developer mode this is a server's address and no folder; `Site` tells them apart by
    // `isWebAddress`.
    this.html_dir = devServerMode ? DEV_SERVER : this.folders.html_dir;
    this.app_cache_dir = this.folders.app_cache_dir;
    this.app_log_file = this.folders.getLogPath();
    this.startMiniapp();
  }

  get pageDir(): string {
    return this.devServerMode ? '' : this.html_dir;
  }

  startMiniapp(): void {
    emptyLog(this.app_log_file);
    this.log('startParams', this.startParams);
    this.log('html_dir ', this.html_dir);
    if (!isServing) serveShell((page) => [...running].find(({ win }) => win?.webContents === page));
    isServing = true;

    const { app_id, uid } = this.startParams;
    // Only the app and the user count, not the version. If user 1 has the app open, his next start
    // shows that window, while a start by user 2 ends it and opens a new one.
    const open = [...running].find(({ startParams }) => startParams.app_id === app_id);
    if (open?.startParams.uid === uid) {
      open.show();
      return;
    }
    // An app that another user has opened is closed: it would go on in his name.
    open?.end();
    running.add(this);
    this.createWindow().catch((error: unknown) => {
      this.log(error);
      this.end();
      void tell(fill(words().miniApp.notOpened, [String(error)]));
    });
  }

  async createWindow(): Promise<void> {
    // Not awaited here, so that the window loads meanwhile. Both downloads return their errors as
    // results, so leaving early below can't cause an unhandled rejection.
    const fetched = this.devServerMode ? downloadMiniappDevmode(this) : downloadMiniapp(this);
    const site = await Site.open(this.html_dir, (path) => findReadable(path, this));
    // If `end` was called during the wait, it found no site to close, so this one has to be closed
    // here.
    if (this.isDestroyed()) return site.close();
    this.#site = site;
    const shell = site.lend('mini-app.html', join(hostPages, 'mini-app.html'));
    const win = openWindow(this.appSdk, shell, () => this.reopen());
    this.win = win;
    win.once('closed', () => this.#closed());
    win.webContents.on('did-finish-load', () => this.#greet?.());
    // Either event lets the start go on, so a shell page that fails to load doesn't hold it up.
    await Promise.race([once(win, 'ready-to-show'), once(win.webContents, 'did-fail-load')]);
    await this.onReadyToShow(fetched);
  }

  async onReadyToShow(fetched: Promise<AppManifest | MiniAppError>): Promise<void> {
    this.log('wait download ...');
    const result = await fetched;
    const win = this.#live;
    // A window that the user closed leaves `isDestroyed()` false, so the window itself has to be
    // checked as well.
    if (this.isDestroyed() || !win) return;
    this.log(result);
    const { url, app_id, version_type } = this.startParams;
    if (result instanceof MiniAppError) {
      this.#greet = () => {
        this.sendToWeb('setConfig', { url, app_id, version_type });
        this.sendToWeb('showErrPanel', result.errShow);
      };
    } else {
      // The manifest comes first, so that its fields can't replace those of the start: an `app_id`
      // in app.json is overwritten by the one that was started.
      const config = { ...result, url, app_id, version_type, appInfo: this.appInfo };
      this.appJson = config;
      fitTo(config, win);
      // Not awaited, so the picture doesn't delay the window; `updateTaskbar` catches its own
      // errors.
      void this.updateTaskbar();
      this.setTitle(this.#name || words().miniApp.name);
      this.#greet = () => this.sendToWeb('setConfig', config, this.#site?.address);
    }
    // If the shell page has loaded before the download ended, its `did-finish-load` passed while
    // `#greet` was still unset, so the greeting is sent now. Otherwise that event will send it.
    if (!win.webContents.isLoading()) this.#greet();
    this.show();
    this.log('done');
  }

  /** Shows the app's own picture on the task bar. */
  async updateTaskbar(): Promise<void> {
    const path = this.folders.getTempFilePath('taskbar_tmp.png');
    try {
      await downloadByFid(this, text(this.appInfo?.datas?.logo_media_id), path);
      if (!this.isDestroyed()) this.setIcon(path);
    } catch (error) {
      this.log(error);
    }
  }

  async getFeedbackAndShow(): Promise<void> {
    let path = this.folders.getTempFilePath('feedback_tmp.png');
    try {
      await asking(this, () => downloadAsync(text(this.appJson?.feedback?.pic), {}, path));
    } catch {
      path = join(hostPages, 'feedback_default.png');
    }
    if (this.isDestroyed() || !this.#site) return;
    // The time makes the address new: the page may have cached the last picture.
    const address = `${this.#site.lend('feedback', path)}?${Date.now()}`;
    this.sendToWeb('showFeedback', address, this.#name);
  }

  onPostMessage(message: string): unknown {
    return onPostMessage(message, this);
  }

  log(...values: unknown[]): void {
    logWithCaller(this.app_log_file, 4, ...values);
  }

  getStorage(key: string): string | undefined {
    return this.#storage.get(key);
  }

  setStorage(key: string, value: string): true {
    return this.#storage.set(key, value);
  }

  removeStorage(key: string): true {
    return this.#storage.remove(key);
  }

  getTempFilePath(name: string): string {
    return this.folders.getTempFilePath(name);
  }

  async authParams(): Promise<AuthParams> {
    const { uid, cid, dev_type, client_ver, app_id, clientUmid } = this.startParams;
    return {
      uid,
      cid,
      dev_type,
      client_ver,
      access_token: await this.#presentToken(),
      appid: app_id,
      client_umid: clientUmid,
      trans_id: makeTxid(),
    };
  }

  /** The main page renews the token every few hours. If another user has logged in there, his isn't taken. */
  async #presentToken(): Promise<string> {
    const { uid, access_token } = this.startParams;
    const { data } = await this.appSdk.commonParams();
    const user = fields(data);
    // If this app was started by user 7 and the main page now belongs to user 8, the token of the
    // start is used. The same happens if the main page has no token.
    return (idText(user.uid) === uid && text(user.accessToken)) || access_token;
  }

  startOtherMiniApp(appId: string, versionType = '', pagePath = ''): void {
    // The other app starts for the same user, but at its own page and never from the developer's
    // server, as `devServerMode` keeps its default. An `appId` that is no plain name makes the
    // constructor throw.
    new MiniApp(this.appSdk, {
      ...this.startParams,
      app_id: appId,
      version_type: versionType || 'release',
      url: pagePath,
    });
  }

  async addressOutside(address: string): Promise<string> {
    // The `??` sees a promise, not its value: the address comes back unchanged only if there is no
    // site yet. An empty result from the site stays empty.
    return this.#site?.addressOutside(address) ?? address;
  }

  async viewImage(image: string): Promise<void> {
    const images = [await this.addressOutside(image)];
    await outside(this, () => this.appSdk.previewImage({ images }));
  }

  pageRoute2Main(pagePath: string): void {
    this._currPageUrl = pagePath;
  }

  /**
   * Without a live window the order is dropped, and it isn't repeated after a reload; what must
   * survive one belongs in `#greet`.
   */
  sendToWeb<Order extends keyof ShellOrders>(order: Order, ...values: ShellOrders[Order]): void {
    this.#live?.webContents.send(order, ...values);
  }

  async capture(): Promise<Buffer | undefined> {
    const win = this.#live;
    if (!win) return undefined;
    const [width = 0] = win.getSize();
    // Five to four across the whole width: a window 414 wide gives a height of 331, as 331.2 is
    // rounded down.
    const area = { x: 0, y: 45, width, height: Math.floor((width * 4) / 5) };
    return (await win.webContents.capturePage(area)).toPNG();
  }

  show(): void {
    this.#live?.plCustomizedShow();
  }

  minimize(): void {
    this.#live?.minimize();
  }

  setTitle(title: string): void {
    this.#live?.setTitle(title);
  }

  setIcon(path: string): void {
    // On macOS, the dock has icons for programs, not for windows.
    if (!system.isMac) this.#live?.setIcon(path);
  }

  openDevTools(): void {
    this.#live?.webContents.openDevTools();
  }

  /** Starts it anew, without anything that it has kept for this user. */
  restart(devServerMode = false): void {
    // This has to come first: while the old start is in `running`, a new one would only show its
    // window. Clearing the cache later could also take files of the new start.
    this.destroy();
    new MiniApp(this.appSdk, this.startParams, devServerMode);
  }

  reopen(): void {
    this.end();
    new MiniApp(this.appSdk, this.startParams, this.devServerMode);
  }

  openDevServer(): void {
    this.restart(true);
  }

  isRunning(): boolean {
    return running.has(this);
  }

  /**
   * Only `end` makes this true. `isRunning` also turns false when the user closes the window.
   */
  isDestroyed(): boolean {
    return this._is_destroy;
  }

  destroy(): void {
    this.end();
    this.clearAllData();
    this.log('destroyed');
  }

  clearAllData(): void {
    this.folders.remove(this.app_cache_dir);
  }

  /** Closes the window; what the app keeps stays. */
  end(): void {
    this._is_destroy = true;
    this.#live?.destroy();
    // Before there is a window, no `closed` event will do this. With one it runs twice, which is
    // harmless: both the set and the site ignore a second removal.
    this.#closed();
  }

  #closed(): void {
    running.delete(this);
    this.#site?.close();
  }

  get #live(): HostWindow | undefined {
    // Absent before the window is created and after it is destroyed, when Electron would throw on
    // most calls.
    return this.win?.isDestroyed() ? undefined : this.win;
  }

  get #name(): string {
    return text(this.appInfo?.datas?.name);
  }
}
