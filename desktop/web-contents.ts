import { pathToFileURL } from 'node:url';
import { tellOfCertificates } from './certificates';
import { clipboardWritten, copyPicture, takeCopied } from './clipboard-sync';
import { lostDownload } from './download';
import { Emitter } from './emitter';
import { browser } from './engine/browser';
import { type Session, unlessGone } from './engine/connection';
import { isHeadless } from './engine/flags';
import type { Frames, News, Paused, WatchedFrame } from './engine/frames';
import type { Tab } from './engine/tab';
import type { Like } from './like';
import { menuKeys } from './menu-keys';
import { type NativeImage, nativeImage } from './native-image';
import { nativeTheme } from './native-theme';
import type { FrameMenu } from './page/frame';
import { PageDialogs } from './page-dialogs';
import { PageLink } from './page-link';
import { PageLoads } from './page-loads';
import { crop, enlarge, readPicture } from './page-pictures';
import { PageZoom } from './page-zoom';
import { type Opened, readOpened } from './posted-form';
import { session } from './session';
import type { BrowserWindow } from './window';

/** The engine's own windows never open, whatever the handler answers. */
type OpenHandler = (details: Opened) => { action: 'deny' | 'allow' };

/** Requests for documents are held, so that the host is asked before a page goes elsewhere. */
const PAGES = { urlPattern: '*', resourceType: 'Document', requestStage: 'Request' } as const;

/** A number of unread messages before a title, up to "99+". */
const COUNT = /^\(\d+\+?\) /;

const all = new Map<number, WebContents>();
let nextId = 1;

/** The page of a window. Its browser window opens with the first address. */
export class WebContents
  extends Emitter
  implements
    Like<
      WebContents,
      Electron.WebContents,
      'session' | 'navigationHistory' | 'capturePage' | 'setWindowOpenHandler'
    >
{
  readonly id = nextId++;
  readonly hostWebContents = null;
  readonly session = session.defaultSession;
  readonly window: BrowserWindow;
  readonly navigationHistory = {
    canGoBack: () => this.#loads.canGo(-1),
    canGoForward: () => this.#loads.canGo(1),
    goBack: () => this.#run((tab) => this.#loads.go(tab, -1)),
    goForward: () => this.#run((tab) => this.#loads.go(tab, 1)),
  };
  /** The file that was last dragged out of the page. */
  dragged?: Electron.Item;

  /** Addresses of empty pages that want the whole window, until their user is there. */
  readonly #waiting = new Set<string>();
  readonly #loads = new PageLoads(this);
  readonly #link = new PageLink(this);
  readonly #dialogs = new PageDialogs(this, this.#loads);
  readonly #zoom = new PageZoom();
  #tab?: Promise<Tab>;
  #frames?: Frames;
  #opensWindow: OpenHandler = () => ({ action: 'deny' });
  #menu?: FrameMenu & { frame: WatchedFrame };
  #title = '';
  #isDestroyed = false;

  constructor(window: BrowserWindow) {
    super();
    this.window = window;
    all.set(this.id, this);
  }

  async loadURL(url: string, post?: Electron.LoadURLOptions): Promise<void> {
    this.#loads.url = url;
    this.#loads.isLoading = true;
    this.#zoom.goTo(url);
    await this.window.wanted();
    await this.#loads.load(await this.#open(), url, post);
  }

  loadFile(path: string, { query, search, hash }: Electron.LoadFileOptions = {}): Promise<void> {
    const url = pathToFileURL(path);
    if (query) url.search = new URLSearchParams(query).toString();
    if (search) url.search = search;
    if (hash) url.hash = hash;
    return this.loadURL(url.href);
  }

  getURL(): string {
    return this.#loads.url;
  }

  getTitle(): string {
    return this.#title;
  }

  showTitle(title: string): void {
    if (!title || title === this.#title) return;
    this.#run((tab) => tab.runAside(`document.title = ${JSON.stringify(title)}`));
  }

  /** Puts a number before whatever the title is by then, or takes the last one away. */
  showCount(count: string): void {
    const before = JSON.stringify(count && `(${count}) `);
    this.#run((tab) =>
      tab.runAside(`document.title = ${before} + document.title.replace(${COUNT}, '')`),
    );
  }

  showIcon(icon: NativeImage): void {
    const link = `{ rel: 'icon', href: ${JSON.stringify(icon.toDataURL())} }`;
    this.#run((tab) =>
      tab.runAside(`document.querySelector('link[rel=icon]')?.remove();
        document.head.append(Object.assign(document.createElement('link'), ${link}))`),
    );
  }

  getType(): 'window' {
    return 'window';
  }

  isLoading(): boolean {
    return this.#loads.isLoading;
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  send(channel: string, ...values: unknown[]): void {
    if (!this.#isDestroyed) this.#link.send(channel, values);
  }

  reload(): void {
    this.#run((tab) => this.#loads.reload(tab));
  }

  reloadIgnoringCache(): void {
    this.#run((tab) => this.#loads.reload(tab, true));
  }

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    const tab = await this.#open();
    return tab.evaluate(code, userGesture);
  }

  getZoomFactor(): number {
    return this.#zoom.factor;
  }

  setZoomFactor(factor: number): void {
    this.#zoom.factor = factor;
    // Other windows may show pages of the same place.
    for (const page of all.values()) page.#applyZoom();
  }

  undo = () => this.#edit('undo');
  redo = () => this.#edit('redo');
  cut = () => this.#edit('cut');
  copy = () => this.#edit('copy');
  paste = () => this.#edit('paste');
  pasteAndMatchStyle = () => this.#edit('pasteAndMatchStyle');
  delete = () => this.#edit('delete');
  selectAll = () => this.#edit('selectAll');

  /** The picture that was last clicked there. */
  copyImageAt(x: number, y: number): void {
    const menu = this.#menu;
    if (menu?.x !== x || menu.y !== y || !menu.srcURL) return;
    this.#run(async () => copyPicture(await readPicture(menu.frame, menu.srcURL)));
  }

  downloadURL(url: string): void {
    this.#run(async (tab) => {
      // Blobs and data can only be read by the page that made them, and our frames can't load
      // files.
      if (/^(blob|data|file):/.test(url))
        await tab.evaluate(`(${saveOwn})(${JSON.stringify(url)})`);
      else if (!(await tab.frames.savedFiles.load(url))) lostDownload(url, this);
    });
  }

  async capturePage(area?: Electron.Rectangle): Promise<NativeImage> {
    const tab = await this.#open();
    const { width, height } = this.window.getBounds();
    const { factor } = this.#zoom;
    const clip = area && crop(area, { width: width / factor, height: height / factor });
    if (clip && (clip.width <= 0 || clip.height <= 0)) return nativeImage.createEmpty();
    const { data } = await tab.session.send('Page.captureScreenshot', {
      format: 'png',
      ...(clip && { clip: enlarge(clip, factor) }),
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
    if (!isHeadless) this.#run((tab) => tab.openDevTools());
  }

  toggleDevTools(): void {
    if (!isHeadless) this.#run((tab) => tab.toggleDevTools());
  }

  setWindowOpenHandler(handler: OpenHandler): void {
    this.#opensWindow = handler;
  }

  /** Where the user last asked for a menu. */
  get lastClick(): (Electron.Point & { frame: WatchedFrame }) | undefined {
    return this.#menu;
  }

  currentTab(): Promise<Tab> | undefined {
    return this.#tab;
  }

  /**
   * Whether a file that is saved through this frame counts as saved by the page itself. Other
   * frames in the page may show strangers' pages.
   */
  savesThrough(frameId: string): boolean {
    return this.#frames?.isOwn(frameId) ?? false;
  }

  /** A page in one of our frames asks for the whole window, and stays where it is. Many show themselves all the same. */
  async wantsOut(url: string, session: Session): Promise<void> {
    // The engine repeats to each frame what it has said of others of the same server.
    const isEmpty = async (patience: number) => {
      const look = { expression: `(${findEmpty})(${patience})`, awaitPromise: true };
      return (await session.send('Runtime.evaluate', look)).result.value === url;
    };
    if (!(await isEmpty(1000)) || this.#waiting.has(url)) return;
    this.#waiting.add(url);
    try {
      await this.#frames?.untilUsed(session);
      if (!(await isEmpty(0))) return;
    } finally {
      this.#waiting.delete(url);
    }
    const frame = this.#frames?.appFrame(session);
    const initiator = { url, frameTreeNodeId: Number.parseInt(frame?.slice(0, 12) ?? '', 16) };
    this.emit('will-frame-navigate', { url, isMainFrame: true, initiator });
  }

  /** Ends the page unless it objects; the window goes with it. */
  close(): void {
    this.#dialogs.isLeaving = true;
    this.#link.announceEnd();
    if (this.#tab) this.#run((tab) => tab.leave(browser.trusts(this.getURL())));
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
    this.#tab ??= this.#openTab();
    return this.#tab;
  }

  async #openTab(): Promise<Tab> {
    if (!isHeadless) await this.window.curtain.draw();
    return this.#settle(await browser.openTab());
  }

  /** Runs something on the page. If the page isn't there, or goes meanwhile, nothing happens. */
  #run(act: (tab: Tab) => Promise<unknown>): void {
    if (!this.#isDestroyed) this.#tab?.then(act).catch(unlessGone);
  }

  #applyZoom(): void {
    this.#run((tab) => this.#zoom.apply(tab));
  }

  #edit(command: string): void {
    // Waits until the browser has what the host has just copied.
    this.#run((tab) => clipboardWritten().then(() => tab.edit(command)));
  }

  async #settle(tab: Tab): Promise<Tab> {
    this.#frames = tab.frames;
    this.#loads.follow(tab);
    tab.frames.on('news', (news) => this.#hear(news));
    tab.frames.on('menu', (menu, frame) => {
      this.#menu = { ...menu, frame };
      this.ask('context-menu', { ...menu, pageURL: this.getURL() });
    });
    tab.frames.on('request', (paused) => this.#answer(tab, paused)?.catch(unlessGone));
    tab.frames.on('wants-out', (...wish) => this.wantsOut(...wish).catch(unlessGone));
    tab.frames.on('cookies', (news) => this.session.webRequest.hear(news, tab.frames));
    tab.frames.on('chooser', (chooser) => this.#dialogs.choose(chooser).catch(unlessGone));
    tab.on('navigated', ({ parentId }) => {
      if (parentId) return;
      this.#zoom.goTo(this.getURL());
      this.#applyZoom();
    });
    // The engine may have told of the page before its window had it.
    tab.on('stage', (name) => name === 'DOMContentLoaded' && this.#applyZoom());
    tab.on('title', (title) => this.#named(title));
    tab.on('opened', (request) => this.#opensWindow(readOpened(request)));
    tab.on('dialog', (dialog) => this.#dialogs.answer(tab, dialog));
    tab.on('answered', () => this.#dialogs.forget());
    tab.on('dialog', () => this.#link.noteQuestion(true));
    tab.on('answered', () => this.#link.noteQuestion(false));
    tab.on('navigated', ({ parentId }) => !parentId && this.#dialogs.forget());
    tab.on('crashed', () =>
      this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 }),
    );
    tab.on('stuck', () => this.window.noteStuck());
    tab.on('gone', () => this.#lose(tab));
    this.#keepInStep(tab);
    tellOfCertificates(tab);
    await this.#link.follow(tab);
    this.window.appear(tab);
    return tab;
  }

  /**
   * Asks nobody: while a frame shows a dialog, the engine closes its window at the first click on the button. A window that
   * the host only hides then gets its page back.
   */
  #lose(tab: Tab): void {
    if (this.#isDestroyed) return;
    if (isHeadless || tab.isLetGo || !this.window.ask('close')) {
      this.window.destroy();
      return;
    }
    this.#tab = undefined;
    // A failure shows in the page itself.
    this.loadURL(this.getURL()).catch(() => undefined);
  }

  /** Follows settings that hold for all pages, such as the colour scheme. */
  #keepInStep(tab: Tab): void {
    const { webRequest } = this.session;
    const hooks = () => {
      const always = [PageLink.pattern, PAGES];
      const isOurs = this.getURL().startsWith('file:');
      const others = [...always, ...webRequest.patterns];
      const own = [...always, ...webRequest.ownPatterns];
      tab.frames.intercept(isOurs ? own : others, others);
      if (webRequest.isHooked || !isOurs) tab.frames.hearCookies();
    };
    const colours = () => tab.setColourScheme(nativeTheme.themeSource).catch(unlessGone);
    hooks();
    colours();
    this.session.on('hooks-changed', hooks);
    nativeTheme.on('updated', colours);
    tab.once('gone', () => {
      this.session.off('hooks-changed', hooks);
      nativeTheme.off('updated', colours);
    });
  }

  #answer(tab: Tab, paused: Paused): Promise<void> | undefined {
    if (tab.frames.savedFiles.take(paused)) return undefined;
    if (this.#link.isOurs(paused)) return this.#link.answer(paused);
    if (this.#loads.isCalledOff(tab, paused)) {
      const { session, requestId } = paused;
      return session
        .send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
        .then(() => {});
    }
    const { webRequest } = this.session;
    if (paused.resourceType === 'Image' && paused.responseStatusCode) {
      return webRequest.answerPicture(paused, this.id);
    }
    const answer = () => webRequest.answer(paused, tab.frames);
    if (!this.#loads.isNewPage(tab, paused)) return answer();
    const filter = (posted: Paused) => webRequest.headersFor(posted, tab.frames);
    const begin = () => this.#loads.postForm(paused, filter) ?? answer();
    return this.session.admit(paused.request.url).then(begin);
  }

  #hear(news: News): void {
    switch (news[0]) {
      case 'close':
        this.window.close();
        break;
      case 'leaving':
        this.#dialogs.noteLeaving(news[1]);
        break;
      case 'window':
        this.window.look(news[1]).catch(unlessGone);
        break;
      case 'keys':
        menuKeys().get(news[1])?.click(this.window);
        break;
      case 'menu-key':
        this.#run((tab) => tab.runAside(`globalThis.pressInMenu?.(${JSON.stringify(news[1])})`));
        break;
      case 'pinched':
        this.#run((tab) =>
          tab.session.send('Emulation.setPageScaleFactor', { pageScaleFactor: 1 }),
        );
        break;
      case 'copied':
        takeCopied();
        break;
      case 'open':
        this.#openFor(news[1], news[2]);
        break;
      default:
        this.#link.hear(news);
    }
  }

  #openFor(url: string, needsClick: boolean): void {
    if (!needsClick) this.#opensWindow({ url });
    else this.#run(async (tab) => (await tab.takeClick()) && this.#opensWindow({ url }));
  }

  #named(title: string): void {
    if (title === this.#title) return;
    this.#title = title;
    this.emit('page-title-updated', {}, title, true);
    this.window.noteTitle(title);
  }
}

/** Runs in a frame, from its source text: the page's address if it shows nothing so long after it has loaded. */
async function findEmpty(patience: number): Promise<string | undefined> {
  if (document.readyState !== 'complete') {
    await new Promise((resolve) => window.addEventListener('load', resolve));
  }
  await new Promise((resolve) => setTimeout(resolve, patience));
  const seen = { visibilityProperty: true, opacityProperty: true };
  const isSeen = [...document.body.children].some((element) => element.checkVisibility(seen));
  return isSeen ? undefined : location.href;
}

/** Runs in the page, from its source text. */
function saveOwn(url: string): void {
  Object.assign(document.createElement('a'), { href: url, download: '' }).click();
}

export const webContents = {
  getAllWebContents: (): WebContents[] => [...all.values()],
  savingThrough: (frameId: string): WebContents | undefined =>
    [...all.values()].find((contents) => contents.savesThrough(frameId)),
};
