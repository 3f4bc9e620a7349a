import { type ChildProcess, spawn } from 'node:child_process';
import { EventEmitter, once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import { findBrowser } from '../../scripts/browser';
import { folderOf } from '../folders';
import { Connection, type Protocol, type Session, unlessGone } from './connection';
import { browserFlags } from './flags';
import { withUnicode } from './letters';
import { nameFor } from './name';
import { writePreferences } from './preferences';
import { layOutProfile, removeLeftover } from './profile';
import { Tab } from './tab';

/** The engine shows this page for a moment, so it has the background of our own pages. */
const EMPTY_PAGE = `<!doctype html><title>Pellin</title>
<style>:root { color-scheme: light dark; background: light-dark(#f1f3f6, #1a1a1a); }</style>`;

/** What pages may use without asking the user, if the host allows it. */
const GRANTED: Protocol.Browser.PermissionType[] = [
  ...(['notifications', 'audioCapture', 'videoCapture', 'displayCapture'] as const),
  ...(['clipboardReadWrite', 'clipboardSanitizedWrite', 'geolocation', 'idleDetection'] as const),
];

/** The client's own pages. */
const FILES = 'file://';

/**
 * What these use: the same, without notices. The engine would let frames of others show them too, which our pages
 * hold; its preferences allow them to our pages alone.
 */
const OWN = [
  ...['microphone', 'camera', 'display-capture', 'clipboard-read', 'clipboard-write'],
  ...['geolocation', 'idle-detection'],
];

/** A placeholder for the engine's own user agent, which is only known once it runs. */
const OWN_WORDS = '{engine}';

/** Workers that belong to no page. */
const WORKERS = ['service_worker', 'shared_worker'];

const QUIT_PATIENCE_MS = 3000;
/** A window that isn't wanted says within this time what it was to load. */
const REFUSAL_MS = 1000;
const START_TRIES = 10;
const RETRY_MS = 300;

interface Events {
  download: [event: Protocol.Browser.downloadWillBeginPayload];
  'download-progress': [event: Protocol.Browser.downloadProgressPayload];
  /** One that belongs to no page. It begins to run after this. */
  worker: [worker: Session, url: string];
  /** The process ended without being asked to. */
  crashed: [];
}

/** The one browser process behind all windows. */
class Browser extends EventEmitter<Events> {
  /** Start switches; they count until the browser starts. */
  switches: string[] = [];
  version = '';
  /** The user agent of its pages. A change only affects windows that open later. */
  agent = OWN_WORDS;
  readonly #tabs = new Map<string, Tab>();
  #process?: ChildProcess;
  #connection?: Connection;
  #session?: Promise<Session>;
  /** Takes the next window's tab. */
  #expect?: (tab: Promise<Tab>) => void;
  #opening: Promise<unknown> = Promise.resolve();
  #firstTab?: Promise<Tab>;
  readonly #helpers = new Map<string, Promise<Session>>();
  #isQuitting = false;
  /**
   * The origins whose pages may use what `GRANTED` lists. On all others, the engine asks the user.
   */
  readonly #origins = new Set([FILES]);
  /** A folder that must be removed after this run. */
  #run = '';

  get downloadFolder(): string {
    return join(folderOf('userData'), 'Downloading');
  }

  get emptyPage(): string {
    return join(folderOf('userData'), 'Pellin.html');
  }

  get isRunning(): boolean {
    return this.#tabs.size > 0;
  }

  /** Starts the process unless it runs. It comes with one window, which the first page gets. */
  start(): Promise<Session> {
    this.#session ??= this.#start();
    return this.#session;
  }

  /** A new window with an empty page. */
  async openTab(): Promise<Tab> {
    await this.start();
    const first = await this.#takeFirst();
    // The user may have closed it before it had a page.
    return first && !first.isClosing ? first : this.#open();
  }

  #takeFirst(): Promise<Tab> | undefined {
    const first = this.#firstTab;
    this.#firstTab = undefined;
    return first;
  }

  /** A page that has no window, for work that only a page can do: one of our own, or one of the engine's. */
  helper(url = pathToFileURL(this.emptyPage).href): Promise<Session> {
    const helper =
      this.#helpers.get(url) ??
      this.#openHelper(url).catch((error) => {
        this.#helpers.delete(url);
        throw error;
      });
    this.#helpers.set(url, helper);
    return helper;
  }

  async #openHelper(url: string): Promise<Session> {
    const browser = await this.start();
    const hidden = { url: 'about:blank', hidden: true };
    const { targetId } = await browser.send('Target.createTarget', hidden);
    const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true });
    const page = (this.#connection as Connection).session(sessionId);
    // A huge picture can be too much for it.
    page.on('Inspector.targetCrashed', () => {
      this.#helpers.delete(url);
      browser.send('Target.closeTarget', { targetId }).catch(unlessGone);
    });
    await page.send('Page.navigate', { url });
    // The engine keeps its clipboard from pages without the focus.
    await page.send('Emulation.setFocusEmulationEnabled', { enabled: true });
    return page;
  }

  async grant(origin: string, isGranted: boolean): Promise<void> {
    if (this.#origins.has(origin) === isGranted) return;
    const session = await this.start();
    if (isGranted) {
      this.#origins.add(origin);
      await this.#grantTo(session, origin);
      return;
    }
    this.#origins.delete(origin);
    // The engine can only take back all permissions at once, so the others are granted again.
    await session.send('Browser.resetPermissions');
    await Promise.all([...this.#origins].map((one) => this.#grantTo(session, one)));
  }

  #grantTo(session: Session, origin: string): Promise<unknown> {
    if (origin === FILES) {
      const grant = (name: string) =>
        session.send('Browser.setPermission', { permission: { name }, setting: 'granted', origin });
      return Promise.all(OWN.map(grant));
    }
    // Refused to pages without https, which open all the same.
    const grant = { permissions: GRANTED, origin };
    return session.send('Browser.grantPermissions', grant).catch(unlessGone);
  }

  /** Whether a page is our own, or of somebody who has what our own have. */
  trusts(url: string): boolean {
    return url.startsWith(FILES) || (URL.canParse(url) && this.#origins.has(new URL(url).origin));
  }

  /** Of any window: for what the engine tells pages alone, though it concerns all. */
  get pageSession(): Session | undefined {
    const [tab] = this.#tabs.values();
    return tab?.session;
  }

  async clearCache(): Promise<void> {
    await this.pageSession?.send('Network.clearBrowserCache');
  }

  async clearCookies(): Promise<void> {
    await this.#connection?.session().send('Storage.clearCookies');
  }

  /** Deletes what pages of an origin have stored. */
  async clearOrigin(origin: string, storageTypes: 'all' | 'indexeddb'): Promise<void> {
    await this.pageSession?.send('Storage.clearDataForOrigin', { origin, storageTypes });
  }

  async quit(): Promise<void> {
    const child = this.#process;
    if (!child?.pid || child.exitCode !== null || child.signalCode !== null) return;
    this.#isQuitting = true;
    const ended = new Promise((resolve) => child.once('exit', resolve));
    this.#connection?.session().send('Browser.close').catch(unlessGone);
    const timer = setTimeout(() => child.kill('SIGKILL'), QUIT_PATIENCE_MS);
    await ended;
    clearTimeout(timer);
    removeLeftover(this.#run);
  }

  async #start(): Promise<Session> {
    this.#prepareFolder();
    const session = await this.#connect();
    session.on('Target.attachedToTarget', (event) => this.#attached(event));
    session.on('Target.detachedFromTarget', ({ targetId = '' }) => this.#detached(targetId));
    session.on('Target.targetInfoChanged', ({ targetInfo }) =>
      this.#tabs.get(targetInfo.targetId)?.emit('title', targetInfo.title),
    );
    session.on('Browser.downloadWillBegin', (event) => this.emit('download', event));
    session.on('Browser.downloadProgress', (event) => this.emit('download-progress', event));
    this.#firstTab = this.#nextTab();
    await Promise.all([
      session.send('Target.setDiscoverTargets', { discover: true, filter: [{ type: 'page' }] }),
      session.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: ['page', ...WORKERS].map((type) => ({ type })),
      }),
      session.send('Browser.setDownloadBehavior', {
        behavior: 'allowAndName',
        downloadPath: this.downloadFolder,
        eventsEnabled: true,
      }),
      ...[...this.#origins].map((origin) => this.#grantTo(session, origin)),
    ]);
    return session;
  }

  #prepareFolder(): void {
    try {
      this.#run = layOutProfile();
      // Downloads that an earlier run didn't finish are removed.
      removeLeftover(this.downloadFolder);
      mkdirSync(this.downloadFolder, { recursive: true });
      writeFileSync(this.emptyPage, EMPTY_PAGE);
      writePreferences();
    } catch (error) {
      // The windows open without these files, too, for instance if the disk is full.
      console.warn('Could not write the browser’s files:', (error as Error).message);
    }
  }

  async #connect(): Promise<Session> {
    for (let tries = 1; ; tries++) {
      const session = await this.#spawn(tries === START_TRIES ? 'inherit' : 'ignore');
      try {
        const { product, userAgent } = await session.send('Browser.getVersion');
        this.agent = this.agent.replace(OWN_WORDS, userAgent);
        this.version = product.split('/')[1] ?? '';
        return session;
      } catch (error) {
        if (tries === START_TRIES) throw error;
        // The process of an earlier run may hold the profile for a moment, and ours then ends at once.
        await wait(RETRY_MS);
      }
    }
  }

  /**
   * `words` is "inherit" at the last try, so that the browser's own error shows on the terminal.
   */
  async #spawn(words: 'inherit' | 'ignore'): Promise<Session> {
    const child = spawn(findBrowser(), ['--remote-debugging-pipe', ...this.#flags()], {
      stdio: ['ignore', 'ignore', words, 'pipe', 'pipe'],
      env: withUnicode(process.env),
    });
    // If the program can't be started, further tries are no use.
    if (!child.pid) throw (await once(child, 'error'))[0];
    child.once('exit', () => this.#ended());
    this.#process = child;
    const [, , , output, input] = child.stdio;
    this.#connection = new Connection(output as Writable, input as Readable);
    return this.#connection.session();
  }

  #nextTab(): Promise<Tab> {
    return new Promise((resolve) => {
      this.#expect = resolve;
    });
  }

  /** Windows open one after the other, so that each finds its own page. */
  #open(): Promise<Tab> {
    const opened = this.#opening.then(async () => {
      if (!this.#openTabs().length) await this.#restart();
      const first = this.#takeFirst();
      if (first) return first;
      const tab = this.#nextTab();
      const opener = this.#openTabs().find(({ isStuck }) => !isStuck);
      if (opener) await opener.openWindow();
      else this.#openFromOutside();
      return tab;
    });
    this.#opening = opened.catch(() => {});
    return opened;
  }

  #openTabs(): Tab[] {
    return [...this.#tabs.values()].filter((tab) => !tab.isClosing);
  }

  /** Started once more, the program has the running one open a window, and ends. */
  #openFromOutside(): void {
    const child = spawn(findBrowser(), this.#flags(), { stdio: 'ignore' });
    child.on('error', (error) => console.warn(error.message));
  }

  #flags(): string[] {
    // An app window has no browser's frame around its page, nor have the windows that it opens.
    return [...browserFlags(this.switches), `--app=${pathToFileURL(this.emptyPage)}`];
  }

  /** Windows are opened by other windows. If none is left, only a new process brings one. */
  async #restart(): Promise<void> {
    await this.quit();
    this.#isQuitting = false;
    this.#session = undefined;
    await this.start();
  }

  #attached({ sessionId, targetInfo }: Protocol.Target.attachedToTargetPayload): void {
    const connection = this.#connection;
    if (!connection) return;
    const session = connection.session(sessionId);
    if (WORKERS.includes(targetInfo.type)) {
      this.emit('worker', session, targetInfo.url);
      session.send('Emulation.setUserAgentOverride', nameFor(this)).catch(unlessGone);
      session.send('Runtime.runIfWaitingForDebugger').catch(unlessGone);
      return;
    }
    // The helpers are attached to by ourselves.
    if (targetInfo.type !== 'page') return;
    if (targetInfo.url.startsWith('devtools:')) {
      session.send('Runtime.runIfWaitingForDebugger').catch(unlessGone);
      return;
    }
    const expect = this.#expect;
    if (!expect) {
      this.#refuse(session, targetInfo);
      return;
    }
    this.#expect = undefined;
    const tab = new Tab(session, targetInfo.targetId, connection, nameFor(this));
    this.#tabs.set(tab.id, tab);
    expect(tab.prepare().then(() => tab));
  }

  /**
   * A window that a page opened past our scripts, for instance by a form, ends before it has asked a server for anything.
   * Its page hears what for.
   */
  #refuse(session: Session, { targetId, openerFrameId = '' }: Protocol.Target.TargetInfo): void {
    const browser = this.#connection?.session();
    const close = () => {
      clearTimeout(timer);
      browser?.send('Target.closeTarget', { targetId }).catch(unlessGone);
    };
    const timer = setTimeout(close, REFUSAL_MS);
    const opener = [...this.#tabs.values()].find((tab) => tab.frames.prints.knows(openerFrameId));
    session.on('Fetch.requestPaused', ({ request }) => {
      opener?.emit('opened', request);
      close();
    });
    session.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }).catch(unlessGone);
    session.send('Runtime.runIfWaitingForDebugger').catch(unlessGone);
  }

  #detached(targetId: string): void {
    const tab = this.#tabs.get(targetId);
    this.#tabs.delete(targetId);
    tab?.noteGone();
  }

  #ended(): void {
    const tabs = [...this.#tabs.values()];
    this.#tabs.clear();
    this.#helpers.clear();
    if (tabs.length > 0 && !this.#isQuitting) this.emit('crashed');
    for (const tab of tabs) tab.noteGone();
  }
}

export const browser = new Browser();
