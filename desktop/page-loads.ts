import type { Protocol, Session } from './engine/connection';
import { unlessGone } from './engine/connection';
import { isHeadless } from './engine/flags';
import type { Paused } from './engine/frames';
import type { Tab } from './engine/tab';
import { ABORTED, type LoadFailure, readFailure } from './net-errors';
import { type Filter, sendForm } from './posted-form';
import type { WebContents } from './web-contents';

/** If a page objects to being left, it does so within this time. */
const OBJECTION_MS = 1000;
/** The engine acts on what a frame wants within this time, however busy the machine is. */
const WISH_MS = 5000;

/**
 * How long a loaded page may take for its first view, for instance while it logs in automatically.
 */
const CALM_MS = 1500;

/** Runs in the page, from its source text: resolves when nothing in it has been busy for some frames. */
async function becomeCalm(patience: number): Promise<void> {
  const end = Date.now() + patience;
  for (let frames = 0; frames < 3 && Date.now() < end; frames += 1) {
    // Hidden windows may get no animation frames, so a timer goes on without them.
    await new Promise((resolve) => {
      requestAnimationFrame(resolve);
      setTimeout(resolve, 50);
    });
    if (document.querySelector('[aria-busy="true"]')) frames = -1;
  }
}

/** What a page loads: its address, how far it has come, and where it has been. */
export class PageLoads {
  readonly #page: WebContents;
  url = '';
  isLoading = false;
  /** Names the load whose stages count. */
  #loader = '';
  /** How it stood before the newest load began. */
  #before = { loader: '', isLoading: false };
  #askedAt = 0;
  /** What the host's next address is asked for with. */
  #form?: Electron.LoadURLOptions;
  /** An app has asked for the whole window. */
  #wish?: { url: string; app: Session; at: number };
  #past: Protocol.Page.getNavigationHistoryReturnValue = { currentIndex: 0, entries: [] };

  constructor(page: WebContents) {
    this.#page = page;
  }

  follow(tab: Tab): void {
    tab.on('asked-to-move', () => {
      this.#askedAt = Date.now();
    });
    tab.frames.on('wants-window', (url, app) => {
      this.#wish = { url, app, at: Date.now() };
    });
    tab.on('navigating', (event) => this.#navigating(tab, event));
    tab.on('navigated', (frame) => this.#navigated(tab, frame));
    tab.on('moved', ({ frameId, url }) => {
      if (frameId !== tab.id) return;
      this.url = url;
      this.#page.emit('did-navigate-in-page', {}, url, true);
    });
    tab.on('stage', (name, loader) => {
      if (loader === this.#loader && this.isLoading) this.#reached(tab, name);
    });
  }

  /** Resolves when the page has loaded, or has gone meanwhile. */
  async load(tab: Tab, url: string, form?: Electron.LoadURLOptions): Promise<void> {
    const ended = this.#ended();
    this.#form = form?.postData && form;
    this.#askedAt = Date.now();
    const { errorText } = await tab.session.send('Page.navigate', { url });
    const stopped = errorText ? readFailure(errorText) : undefined;
    if (stopped?.code === ABORTED) this.#failed(stopped);
    const failure = await ended;
    if (!failure) return;
    const { code, description } = failure;
    const reason = new Error(`${description} (${code}) loading '${url}'`);
    throw Object.assign(reason, { errno: code, code: description, url });
  }

  async reload(tab: Tab, ignoreCache = false): Promise<void> {
    this.#askedAt = Date.now();
    await tab.session.send('Page.reload', { ignoreCache });
  }

  /** Someone has just asked for another address, or the same anew: the page may still object. */
  get isAsked(): boolean {
    return Date.now() - this.#askedAt < OBJECTION_MS;
  }

  /** Whether this request is for what the window shows next. */
  isNewPage(tab: Tab, { frameId, resourceType, ...answer }: Paused): boolean {
    const isAnswer = answer.responseStatusCode !== undefined || !!answer.responseErrorReason;
    return frameId === tab.id && resourceType === 'Document' && !isAnswer;
  }

  /**
   * Whether this request would lead the page elsewhere by its own wish, and the host forbids it.
   */
  isCalledOff(tab: Tab, paused: Paused): boolean {
    const { request } = paused;
    if (!this.isNewPage(tab, paused) || request.url === this.url.split('#')[0]) return false;
    const address = request.url + (request.urlFragment ?? '');
    if (!this.leadsApp() && !this.#page.ask('will-navigate', address)) return false;
    this.#loader = this.#before.loader;
    this.isLoading = this.#before.isLoading;
    return true;
  }

  /** An app wants the whole window. */
  get isWanted(): boolean {
    return this.#wish !== undefined && Date.now() - this.#wish.at < WISH_MS;
  }

  /** Whether the window is left for an app that wants all of it. The app's own frame is led to the address instead. */
  leadsApp(): boolean {
    const wish = this.isWanted && this.#wish;
    this.#wish = undefined;
    if (!wish) return false;
    if (/^https?:/.test(wish.url)) this.#lead(wish.app, wish.url).catch(unlessGone);
    return true;
  }

  async #lead(app: Session, url: string): Promise<void> {
    const place = JSON.stringify(url);
    const expression = `location.href === ${place} || (location.href = ${place}, false)`;
    const { result } = await app.send('Runtime.evaluate', { expression });
    // It is there already, and wants no frame around it.
    if (result.value === true) await this.#page.wantsOut(url, app);
  }

  /** Sends the form that the host opens its address with, if there is one. */
  postForm(paused: Paused, filter: Filter): Promise<void> | undefined {
    const form = this.#form;
    this.#form = undefined;
    return form && sendForm(paused, form, filter);
  }

  canGo(steps: number): boolean {
    return this.#past.entries[this.#past.currentIndex + steps] !== undefined;
  }

  async go(tab: Tab, steps: number): Promise<void> {
    const entry = this.#past.entries[this.#past.currentIndex + steps];
    if (!entry) return;
    this.#askedAt = Date.now();
    await tab.session.send('Page.navigateToHistoryEntry', { entryId: entry.id });
  }

  #navigating(tab: Tab, event: Protocol.Page.frameStartedNavigatingPayload): void {
    const isSameDocument = /samedocument$/i.test(event.navigationType);
    const isMainFrame = event.frameId === tab.id;
    if (isMainFrame && !isSameDocument) {
      this.#before = { loader: this.#loader, isLoading: this.isLoading };
      this.isLoading = true;
      this.#loader = event.loaderId;
    }
    const details = { url: event.url, isSameDocument, isMainFrame, defaultPrevented: false };
    this.#page.emit('did-start-navigation', details, event.url, isSameDocument, isMainFrame);
  }

  #navigated(tab: Tab, frame: Protocol.Page.Frame): void {
    if (frame.parentId) return;
    this.url = frame.unreachableUrl ?? frame.url + (frame.urlFragment ?? '');
    this.#refreshPast(tab).catch(unlessGone);
    if (frame.unreachableUrl) {
      this.isLoading = false;
      this.#showFailure(tab).catch(unlessGone);
    } else this.#page.emit('did-navigate', {}, this.url, 200, 'OK');
  }

  async #refreshPast(tab: Tab): Promise<void> {
    this.#past = await tab.session.send('Page.getNavigationHistory');
  }

  /** The engine shows an error page. It is emptied, since the host writes its own text there. */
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
    this.isLoading = false;
    this.#page.emit('did-fail-load', {}, code, description, this.url, true);
    this.#page.window.noteDrawn();
  }

  #reached(tab: Tab, stage: string): void {
    const { window } = this.#page;
    if (stage === 'DOMContentLoaded') this.#page.emit('dom-ready', {});
    if (stage === 'firstPaint') {
      // Our own pages are complete soon after the first paint, so their windows wait for that.
      // Others may take long, and are shown at once.
      if (this.url.startsWith('file:')) window.notePainted();
      else window.noteDrawn();
    }
    if (stage !== 'load') return;
    this.isLoading = false;
    this.#page.emit('did-finish-load');
    this.#page.emit('did-stop-loading');
    if (isHeadless) window.noteDrawn();
    else this.#becomeCalm(tab);
  }

  async #becomeCalm(tab: Tab): Promise<void> {
    const calm = () => tab.evaluate(`(${becomeCalm})(${CALM_MS})`).catch(unlessGone);
    // Only then may the page ask before it closes, and the host keep the window.
    await tab.touch().catch(unlessGone);
    await calm();
    // The page may have changed the window's size with its first view, as the main page does after
    // a login.
    await this.#page.window.inPlace();
    await calm();
    this.#page.window.noteDrawn();
  }

  #ended(): Promise<LoadFailure | undefined> {
    const page = this.#page;
    return new Promise((resolve) => {
      const loaded = () => done();
      const failed = (_event: object, code: number, description: string) =>
        done({ code, description });
      const done = (failure?: LoadFailure) => {
        page.off('did-finish-load', loaded);
        page.off('did-fail-load', failed);
        page.off('destroyed', loaded);
        resolve(failure);
      };
      page.on('did-finish-load', loaded);
      page.on('did-fail-load', failed);
      page.on('destroyed', loaded);
    });
  }
}
