import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import { dialog } from './dialog';
import { lostDownload } from './download';
import { Emitter } from './emitter';
import { browser } from './engine/browser';
import type { Protocol } from './engine/connection';
import { isHeadless } from './engine/flags';
import { type Dialog, type Paused, type Tab, unlessGone } from './engine/tab';
import { ipcMain } from './ipc-main';
import { type NativeImage, nativeImage } from './native-image';
import { nativeTheme } from './native-theme';
import { ABORTED, type LoadFailure, readFailure } from './net-errors';
import type { FrameMenu, FrameNews } from './page/frame';
import { pageSource } from './page/source';
import type { HostNews, PageNews } from './page/start';
import { codec } from './page-codec';
import { copyPicture, crop, readPicture } from './page-pictures';
import { session } from './session';
import { type BrowserWindow, windows } from './window';

type Members = Pick<
  Electron.WebContents,
  | 'loadURL'
  | 'loadFile'
  | 'getURL'
  | 'getTitle'
  | 'getType'
  | 'isLoading'
  | 'isDestroyed'
  | 'send'
  | 'reload'
  | 'reloadIgnoringCache'
  | 'getZoomFactor'
  | 'setZoomFactor'
  | 'executeJavaScript'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'pasteAndMatchStyle'
  | 'delete'
  | 'selectAll'
  | 'copyImageAt'
  | 'downloadURL'
  | 'printToPDF'
  | 'startDrag'
  | 'openDevTools'
  | 'closeDevTools'
  | 'toggleDevTools'
  | 'isDevToolsOpened'
>;

type OpenHandler = (details: {
  url: string;
  frameName: string;
  features: string;
  disposition: 'new-window';
  referrer: { url: string; policy: 'default' };
}) => { action: 'deny' | 'allow' };

/** The name of no server: requests to it end in the host and carry the page's blocking calls. */
const SYNC_ADDRESS = 'https://desktop.invalid/';

const all = new Map<number, WebContents>();
let nextId = 1;

/** The page of a window. Its browser window opens with the first address. */
export class WebContents extends Emitter implements Members {
  readonly id = nextId++;
  readonly hostWebContents = null;
  readonly session = session.defaultSession;
  readonly window: BrowserWindow;
  readonly navigationHistory = {
    canGoBack: () => this.#past.currentIndex > 0,
    canGoForward: () => this.#past.currentIndex < this.#past.entries.length - 1,
    goBack: () => this.#go(-1),
    goForward: () => this.#go(1),
  };
  /** The file that was last dragged out of the page. */
  dragged?: Electron.Item;

  readonly #secret = randomBytes(16).toString('hex');
  readonly #inbox = `__desktopInbox${randomBytes(8).toString('hex')}`;
  #tab?: Promise<Tab>;
  #opensWindow: OpenHandler = () => ({ action: 'deny' });
  #past: Protocol.Page.getNavigationHistoryReturnValue = { currentIndex: 0, entries: [] };
  #zoom = 1;
  #isZoomed = false;
  #url = '';
  #title = '';
  #isLoading = false;
  /** Names the load whose stages count. */
  #loader = '';
  #hasDevTools = false;
  #isDestroyed = false;
  #menu?: FrameMenu;
  #frames: ReadonlySet<string> = new Set();

  constructor(window: BrowserWindow) {
    super();
    this.window = window;
    all.set(this.id, this);
  }

  async loadURL(url: string): Promise<void> {
    this.#url = url;
    this.#isLoading = true;
    const tab = await this.#open();
    const loaded = this.#settled();
    const { errorText } = await tab.session.send('Page.navigate', { url });
    if (errorText && readFailure(errorText).code === ABORTED) this.#failed(readFailure(errorText));
    const failure = await loaded;
    if (!failure) return;
    const { code, description } = failure;
    const reason = new Error(`${description} (${code}) loading '${url}'`);
    throw Object.assign(reason, { errno: code, code: description, url });
  }

  loadFile(path: string, { query, search, hash }: Electron.LoadFileOptions = {}): Promise<void> {
    const url = pathToFileURL(path);
    if (query) url.search = new URLSearchParams(query).toString();
    if (search) url.search = search;
    if (hash) url.hash = hash;
    return this.loadURL(url.href);
  }

  getURL(): string {
    return this.#url;
  }

  getTitle(): string {
    return this.#title;
  }

  getType(): 'window' {
    return 'window';
  }

  isLoading(): boolean {
    return this.#isLoading;
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  send(channel: string, ...values: unknown[]): void {
    this.#post('message', channel, codec.encode(values));
  }

  reload(): void {
    this.#run((tab) => tab.session.send('Page.reload'));
  }

  reloadIgnoringCache(): void {
    this.#run((tab) => tab.session.send('Page.reload', { ignoreCache: true }));
  }

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    const tab = await this.#open();
    return tab.evaluate(code, userGesture);
  }

  getZoomFactor(): number {
    return this.#zoom;
  }

  setZoomFactor(factor: number): void {
    this.#zoom = factor;
    this.fitZoom();
  }

  /** The engine has no word for zoom: the page gets a smaller screen of larger pixels. */
  fitZoom(): void {
    if (!this.#tab || (this.#zoom === 1 && !this.#isZoomed)) return;
    this.#isZoomed = this.#zoom !== 1;
    const { width, height } = this.window.getBounds();
    const size = {
      width: Math.round(width / this.#zoom),
      height: Math.round(height / this.#zoom),
      deviceScaleFactor: this.#zoom,
      mobile: false,
    };
    this.#run((tab) =>
      this.#isZoomed
        ? tab.session.send('Emulation.setDeviceMetricsOverride', size)
        : tab.session.send('Emulation.clearDeviceMetricsOverride'),
    );
  }

  undo = () => this.#edit('undo');
  redo = () => this.#edit('redo');
  cut = () => this.#edit('cut');
  copy = () => this.#edit('copy');
  paste = () => this.#edit('paste');
  pasteAndMatchStyle = () => this.#edit('pasteAndMatchStyle');
  delete = () => this.#edit('delete');
  selectAll = () => this.#edit('selectAll');

  /** The picture that was last clicked, or the one that lies at the point. */
  copyImageAt(x: number, y: number): void {
    this.#run(async (tab) => {
      const isClicked = this.#menu?.x === x && this.#menu.y === y;
      const source = isClicked ? this.#menu?.srcURL : undefined;
      const url =
        source || (await tab.evaluate(`document.elementFromPoint(${x}, ${y})?.currentSrc`));
      if (typeof url !== 'string' || !url) return;
      await copyPicture(await readPicture(tab, url));
    });
  }

  downloadURL(url: string): void {
    this.#run(async (tab) => {
      // Only the page itself can read what it made.
      if (/^(blob|data):/.test(url))
        await tab.evaluate(`(${saveOwn})(${JSON.stringify(url)})`, true);
      else if (!(await tab.download(url))) lostDownload(url, this);
    });
  }

  async capturePage(area?: Electron.Rectangle): Promise<NativeImage> {
    const tab = await this.#open();
    const { width, height } = this.window.getBounds();
    const clip = area && crop(area, { width: width / this.#zoom, height: height / this.#zoom });
    if (clip && (clip.width <= 0 || clip.height <= 0)) return nativeImage.createEmpty();
    const { data } = await tab.session.send('Page.captureScreenshot', {
      format: 'png',
      ...(clip && { clip: { ...clip, scale: 1 } }),
    });
    return nativeImage.createFromBuffer(Buffer.from(data, 'base64'));
  }

  async printToPDF(options: Electron.PrintToPDFOptions): Promise<Buffer> {
    const tab = await this.#open();
    const { landscape, printBackground } = options;
    const settings = { landscape, printBackground };
    const { data } = await tab.session.send('Page.printToPDF', settings);
    return Buffer.from(data, 'base64');
  }

  startDrag(item: Electron.Item): void {
    this.dragged = item;
  }

  openDevTools(): void {
    this.#hasDevTools = true;
    this.emit('devtools-opened');
  }

  closeDevTools(): void {
    this.#hasDevTools = false;
    this.emit('devtools-closed');
  }

  toggleDevTools(): void {
    if (this.#hasDevTools) this.closeDevTools();
    else this.openDevTools();
  }

  isDevToolsOpened(): boolean {
    return this.#hasDevTools;
  }

  setWindowOpenHandler(handler: OpenHandler): void {
    this.#opensWindow = handler;
  }

  hasFrame(frameId: string): boolean {
    return this.#frames.has(frameId);
  }

  /** Ends the page unless it objects; the window goes with it. */
  close(): void {
    if (this.#tab) this.#run((tab) => tab.leave());
    else this.window.destroy();
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    all.delete(this.id);
    this.#tab?.then((tab) => tab.close(), unlessGone);
    this.emit('destroyed');
  }

  #open(): Promise<Tab> {
    if (this.#isDestroyed) return Promise.reject(new Error('Object has been destroyed'));
    this.#tab ??= browser.openTab().then((tab) => this.#settle(tab));
    return this.#tab;
  }

  /** Requests to a page that isn't there, or not any more, are nobody's fault. */
  #run(act: (tab: Tab) => Promise<unknown>): void {
    if (!this.#isDestroyed) this.#open().then(act).catch(unlessGone);
  }

  #edit(command: string): void {
    this.#run((tab) => tab.edit(command));
  }

  #post(...news: HostNews): void {
    if (this.#tab && !this.#isDestroyed) this.#run(async (tab) => tab.post(this.#inbox, ...news));
  }

  #settle(tab: Tab): Tab {
    this.#frames = tab.frames;
    tab.on('news', (news) => this.#hear(news));
    tab.on('request', (paused) => {
      if (!tab.saves(paused)) this.#answer(paused).catch(unlessGone);
    });
    tab.on('navigating', (event) => this.#navigating(tab, event));
    tab.on('navigated', (frame) => this.#navigated(tab, frame));
    tab.on('moved', ({ frameId, url }) => {
      if (frameId !== tab.id) return;
      this.#url = url;
      this.emit('did-navigate-in-page', {}, url, true);
    });
    tab.on('stage', (name, loader) => {
      if (loader === this.#loader) this.#reached(name);
    });
    tab.on('title', (title) => this.#named(title));
    tab.on('dialog', (dialog) => this.#asked(tab, dialog));
    tab.on('crashed', () =>
      this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 }),
    );
    tab.on('gone', () => this.window.destroy());

    tab.setStartScript(this.#startScript());
    const follow = () => this.#intercept(tab);
    const colour = () => tab.setColourScheme(nativeTheme.themeSource);
    follow();
    colour();
    this.session.on('hooks-changed', follow);
    nativeTheme.on('updated', colour);
    this.once('destroyed', () => {
      this.session.off('hooks-changed', follow);
      nativeTheme.off('updated', colour);
    });
    this.window.appear(tab);
    return tab;
  }

  #startScript(): string {
    const { webPreferences = {} } = this.window.options;
    const { preload, additionalArguments = [], nodeIntegration, contextIsolation } = webPreferences;
    const { node, v8 } = process.versions;
    const facts = {
      secret: this.#secret,
      syncAddress: SYNC_ADDRESS,
      inbox: this.#inbox,
      pixelRatio: 1,
      argv: [process.execPath, ...additionalArguments],
      platform: process.platform,
      versions: { node, v8, chrome: browser.version, electron: '0.0.0' },
      isOpen: nodeIntegration === true && contextIsolation === false,
      preloadPath: preload ?? '',
    };
    return pageSource(facts, preload && readFileSync(preload, 'utf8'));
  }

  #intercept(tab: Tab): void {
    tab.intercept([{ urlPattern: `${SYNC_ADDRESS}*` }, ...this.session.webRequest.patterns]);
  }

  #hear(news: PageNews | FrameNews): void {
    switch (news[0]) {
      case 'send':
        ipcMain.receive(this, news[1], news[2]);
        break;
      case 'invoke':
        this.#invoked(news[1], news[2], news[3]);
        break;
      case 'zoom':
        this.setZoomFactor(news[1]);
        break;
      case 'close':
        this.window.close();
        break;
      case 'menu':
        this.#menu = news[1];
        this.ask('context-menu', { ...news[1], pageURL: this.#url });
        break;
      case 'open':
        this.#opensWindow({
          ...news[1],
          disposition: 'new-window',
          referrer: { url: this.#url, policy: 'default' },
        });
    }
  }

  async #invoked(id: number, channel: string, values: string): Promise<void> {
    try {
      const value = await ipcMain.invoke(this, channel, values);
      this.#post('answer', id, codec.encode(value));
    } catch (error) {
      this.#post('failure', id, `Error invoking remote method '${channel}': ${error}`);
    }
  }

  async #answer(paused: Paused): Promise<void> {
    if (!paused.request.url.startsWith(SYNC_ADDRESS)) {
      return this.session.webRequest.answer(this, paused);
    }
    const { requestId, request, session: frame } = paused;
    const [secret, channel = '', ...values] = (request.postData ?? '').split('\n');
    const isOurs = secret === this.#secret;
    const answer = isOurs ? await ipcMain.receiveSync(this, channel, values.join('\n')) : null;
    await frame.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: isOurs ? 200 : 403,
      responseHeaders: [{ name: 'Access-Control-Allow-Origin', value: '*' }],
      body: Buffer.from(codec.encode(answer)).toString('base64'),
    });
  }

  #navigating(tab: Tab, event: Protocol.Page.frameStartedNavigatingPayload): void {
    const isSameDocument = event.navigationType.endsWith('ameDocument');
    const isMainFrame = event.frameId === tab.id;
    if (isMainFrame && !isSameDocument) {
      this.#isLoading = true;
      this.#loader = event.loaderId;
    }
    const details = { url: event.url, isSameDocument, isMainFrame, defaultPrevented: false };
    this.emit('did-start-navigation', details, event.url, isSameDocument, isMainFrame);
  }

  #navigated(tab: Tab, frame: Protocol.Page.Frame): void {
    if (frame.parentId) return;
    this.#url = frame.unreachableUrl ?? frame.url + (frame.urlFragment ?? '');
    this.#refreshPast(tab);
    if (frame.unreachableUrl) {
      this.#isLoading = false;
      this.#showFailure(tab).catch(unlessGone);
    } else this.emit('did-navigate', {}, this.#url, 200, 'OK');
  }

  #refreshPast(tab: Tab): void {
    tab.session
      .send('Page.getNavigationHistory')
      .then((past) => {
        this.#past = past;
      })
      .catch(unlessGone);
  }

  #go(steps: number): void {
    const entry = this.#past.entries[this.#past.currentIndex + steps];
    if (!entry) return;
    this.#run((tab) => tab.session.send('Page.navigateToHistoryEntry', { entryId: entry.id }));
  }

  /** The engine shows a page of its own; the host expects an empty one to write into. */
  async #showFailure(tab: Tab): Promise<void> {
    await tab.reached('DOMContentLoaded');
    const text = await tab.evaluate(`(() => {
      const text = document.querySelector('.error-code, #error-code')?.textContent;
      document.head.replaceChildren();
      document.body.replaceChildren();
      return text ?? 'ERR_FAILED';
    })()`);
    this.#failed(readFailure(String(text)));
  }

  #failed({ code, description }: LoadFailure): void {
    this.#isLoading = false;
    this.emit('did-fail-load', {}, code, description, this.#url, true);
    this.window.notePainted();
  }

  #settled(): Promise<LoadFailure | undefined> {
    return new Promise((resolve) => {
      const loaded = () => done();
      const failed = (_event: object, code: number, description: string) =>
        done({ code, description });
      const done = (failure?: LoadFailure) => {
        this.off('did-finish-load', loaded);
        this.off('did-fail-load', failed);
        this.off('destroyed', loaded);
        resolve(failure);
      };
      this.on('did-finish-load', loaded);
      this.on('did-fail-load', failed);
      this.on('destroyed', loaded);
    });
  }

  #named(title: string): void {
    if (title === this.#title) return;
    this.#title = title;
    this.emit('page-title-updated', {}, title, true);
    this.window.noteTitle(title);
  }

  #asked(tab: Tab, { type, message }: Dialog): void {
    const answer = (accept: boolean) =>
      tab.session.send('Page.handleJavaScriptDialog', { accept }).catch(unlessGone);
    if (type === 'beforeunload') {
      const mayGo = this.ask('will-prevent-unload');
      answer(mayGo);
      if (!mayGo) windows.emit('stays');
    } else if (isHeadless) {
      const buttons = type === 'alert' ? ['OK'] : ['OK', 'Cancel'];
      dialog
        .showMessageBox(this.window, { message, buttons, cancelId: buttons.length - 1 })
        .then(({ response }) => answer(response === 0));
    }
  }

  #reached(stage: string): void {
    if (!this.#isLoading) return;
    if (stage === 'DOMContentLoaded') this.emit('dom-ready', {});
    if (stage === 'firstPaint') this.window.notePainted();
    if (stage !== 'load') return;
    this.#isLoading = false;
    this.emit('did-finish-load');
    this.emit('did-stop-loading');
    this.window.notePainted();
  }
}

/** Runs in the page, from its source text. */
function saveOwn(url: string): void {
  Object.assign(document.createElement('a'), { href: url, download: '' }).click();
}

export const webContents = {
  getAllWebContents: (): WebContents[] => [...all.values()],
  fromId: (id: number): WebContents | undefined => all.get(id),
  ofFrame: (frameId: string): WebContents | undefined =>
    [...all.values()].find((contents) => contents.hasFrame(frameId)),
};
