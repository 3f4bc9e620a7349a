import { EventEmitter } from 'node:events';
import type { FrameMenu, FrameNews } from '../page/frame';
import { OUTBOX } from '../page/source';
import type { PageNews } from '../page/start';
import { type Connection, type Protocol, type Session, unlessGone } from './connection';
import { type Cookies, hearNetwork, listenForCookies } from './cookies';
import { isHeadless } from './flags';
import type { EngineName } from './name';
import { guardWorker, noteOutside } from './outside-workers';
import { Outsiders } from './outsiders';
import { Prints } from './prints';
import { redirects } from './redirects';
import { SavedFiles } from './saved-files';
import { makerOf, NOWHERE } from './site';
import { sockets } from './sockets';
import type { Tab } from './tab';

export type Paused = Protocol.Fetch.requestPausedPayload & { session: Session };
export type Chooser = Protocol.Page.fileChooserOpenedPayload & { session: Session };

/** An app's own frame in our page, which stands for a browser's tab. */
export interface AppTab {
  /** Whose page is in it, and whose may be by now. */
  pages: string[];
  /** Whose are in the frames of that page. */
  within: string[];
}

/** Who stands behind a request, by address. */
export interface Senders {
  /** Whose page may have sent it. */
  makers: string[];
  /** The pages outside that it comes from, or whose frames show what it brings. */
  strangers: string[];
}

type Patterns = Protocol.Fetch.RequestPattern[];

/** A frame, and the world in it where our watcher script runs. */
export interface WatchedFrame {
  session: Session;
  id: string;
  world: number;
}

export type News = Exclude<
  PageNews | FrameNews,
  ['menu', FrameMenu] | ['print'] | ['may-print', boolean]
>;

interface Events {
  news: [news: News];
  /** The user asks for a menu in a frame; the point counts in the page. */
  menu: [menu: FrameMenu, frame: WatchedFrame];
  /** A frame within our page wants the whole window for an address. The session is that of its app. */
  'wants-window': [url: string, app: Session];
  /** The page at this address wants no frame around it, and the engine has kept it from leaving ours. */
  'wants-out': [url: string, session: Session];
  request: [request: Paused];
  cookies: [cookies: Cookies];
  chooser: [chooser: Chooser];
}

/** What runs first in a frame: in its own world, and in one that its scripts can't reach. */
export interface StartScripts {
  own: string;
  watcher: string;
}

const WATCHERS = 'desktop-watcher';

export const addStartScripts = (session: Session, { own, watcher }: StartScripts) => [
  session.send('Page.addScriptToEvaluateOnNewDocument', { source: own }),
  session.send('Page.addScriptToEvaluateOnNewDocument', { source: watcher, worldName: WATCHERS }),
];

/**
 * The news that count if they come from a watcher script, which the page's scripts can't change.
 */
const FRAME_NEWS: Record<FrameNews[0], true> = {
  open: true,
  menu: true,
  keys: true,
  'menu-key': true,
  pinched: true,
  copied: true,
  print: true,
  'may-print': true,
};
/** The news that count if they come from the page's own world, where its scripts can forge them. */
const PAGE_NEWS: Record<PageNews[0], true> = {
  send: true,
  close: true,
  leaving: true,
  window: true,
};

/**
 * On Linux, the engine's own file chooser takes a double click and the Enter key for "Cancel", so
 * we show another.
 */
const showsChoosers = process.platform === 'linux' && !isHeadless;

/**
 * The most errors, console lines, documents and reports of a page within `COUNTED_FOR_MS`. The engine
 * reports each to us, and the user's keys wait meanwhile.
 */
const MOST_NEWS = 2000;
/** In so long. */
const COUNTED_FOR_MS = 1000;
/** After this many floods, the page is ended. */
const MOST_FLOODS = 5;
const FORGOTTEN_AFTER_MS = 10_000;

/**
 * Stops the scripts of pages that write to the console, fail, report or load documents without end.
 * Requests that aren't held here don't delay anybody.
 */
function stopFloods(session: Session, isOurs: () => boolean): void {
  let news = 0;
  let begin = 0;
  let floods = 0;
  let lastFlood = 0;
  const count = (): void => {
    const now = performance.now();
    if (now - begin > COUNTED_FOR_MS) [begin, news] = [now, 0];
    news += 1;
    if (news < MOST_NEWS || isOurs()) return;
    news = 0;
    if (now - lastFlood > FORGOTTEN_AFTER_MS) floods = 0;
    floods += 1;
    // The page has been ended, but its earlier messages still arrive.
    if (floods > MOST_FLOODS) return;
    lastFlood = now;
    const order = floods < MOST_FLOODS ? 'Runtime.terminateExecution' : 'Page.crash';
    session.send(order).catch(unlessGone);
  };
  session.on('Runtime.consoleAPICalled', count);
  session.on('Runtime.exceptionThrown', count);
  session.on('Fetch.requestPaused', count);
  session.on('Log.entryAdded', count);
  // The messages of apps are many, and cost little.
  session.on('Runtime.bindingCalled', ({ payload }) => !payload.startsWith('["send"') && count());
}

/** All answers with pages, those with redirects among them. */
const ANSWERED_DOCUMENTS: Protocol.Fetch.RequestPattern = {
  urlPattern: '*',
  resourceType: 'Document',
  requestStage: 'Response',
};

/**
 * Whether a server redirects to something other than a page. If a frame is redirected to another
 * program's address, the engine crashes with all windows.
 */
function leadsOut({
  request,
  responseHeaders,
  responseStatusCode = 0,
}: Protocol.Fetch.requestPausedPayload) {
  if (responseStatusCode < 300 || responseStatusCode >= 400) return false;
  const place = responseHeaders?.find(({ name }) => name.toLowerCase() === 'location')?.value;
  if (!place || !URL.canParse(place, request.url)) return false;
  return !/^https?:$/.test(new URL(place, request.url).protocol);
}

/** Whether a server keeps its page apart from its own site. */
const isBoxed = ({ responseHeaders = [] }: Protocol.Fetch.requestPausedPayload) =>
  responseHeaders
    .filter(({ name }) => name.toLowerCase() === 'content-security-policy')
    .flatMap(({ value }) => value.split(/[,;]/))
    .some((part) => /^\s*sandbox\b(?!.*\ballow-same-origin\b)/i.test(part));

const hold = (session: Session, patterns: Patterns) =>
  session.send('Fetch.enable', { patterns: [...patterns, ANSWERED_DOCUMENTS] });

/** What the engine writes to the console of a frame that asks for the whole window without a click. */
const KEPT_IN = /^Unsafe attempt to initiate navigation .* from frame with URL '(https?:[^']+)'/;

/** The error that such a frame gets at once, unless its script has caught it. */
const KEPT_FROM = /navigate the target frame to '([^']+)'/;
const ERROR_MS = 300;

const ALL: Protocol.Fetch.RequestPattern = { urlPattern: 'http*://*', requestStage: 'Request' };

/** How long the first answer to a frame of ours may take. */
const OPENING_MS = 60_000;

/**
 * Runs on an app's frame in our page, from its source text: resolves when the user sees it, and writes nowhere else. The
 * frame itself needn't have the keys.
 */
async function becomeUsed(this: Element): Promise<void> {
  const seen = { visibilityProperty: true, opacityProperty: true };
  while (this.isConnected) {
    const { activeElement: current } = document;
    const writes =
      current !== this && current?.matches('input, textarea, [contenteditable], iframe');
    if (document.hasFocus() && this.checkVisibility(seen) && !writes) return;
    await new Promise((resolve) => setTimeout(resolve, 200));
  }
}

/**
 * The frames of a page, the main one among them. A frame of another site has a process, and so a session,
 * of its own; what holds for one session holds for all.
 */
export class Frames extends EventEmitter<Events> {
  /** The start scripts for frames that have a process of their own. */
  scripts: StartScripts = { own: '', watcher: '' };
  /** Files that the page has us save. */
  readonly savedFiles: SavedFiles;
  readonly #tab: Tab;
  readonly #connection: Connection;
  readonly #name: EngineName;
  /** The sessions of frames that have a process of their own, by frame id. */
  readonly #sessions = new Map<string, Session>();
  /** For those sessions: their outermost frame, and the session of the frame around it. */
  readonly #holders = new Map<Session, { id: string; holder: Session }>();
  readonly prints = new Prints(WATCHERS);
  #patterns: Patterns = [];
  #hearsCookies = false;
  #opening?: NodeJS.Timeout;
  /** Where each frame is, and which one holds it. */
  readonly #places = new Map<string, { url: string; holder?: string }>();
  /** Whether the frames in our page may know the user. */
  readonly #lent = new Map<string, Promise<boolean>>();
  /** The frames whose servers keep their pages apart from their own site, as they do with what users have sent them. */
  readonly #boxed = new Set<string>();
  readonly #outsiders = new Outsiders();
  /** The script world of the page itself, by the engine's number. */
  #mainWorld?: number;
  /** Whether the page itself is one of our files. */
  #isOurs = false;

  constructor(tab: Tab, connection: Connection, name: EngineName) {
    super();
    this.#tab = tab;
    this.#connection = connection;
    this.#name = name;
    this.savedFiles = new SavedFiles(tab);
  }

  /** The main frame, and those in which we save files for it. */
  isOwn(frameId: string): boolean {
    return frameId === this.#tab.id || this.savedFiles.hasMade(frameId);
  }

  /** What every session needs, that of the main frame among them. */
  watch(session: Session): Promise<unknown>[] {
    this.#hearNews(session);
    this.#holdRequests(session);
    listenForCookies(session, (cookies) => this.emit('cookies', cookies));
    this.#followPlaces(session);
    stopFloods(session, () => session === this.#tab.session && this.#isOurs);
    session.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const joined = this.#connection.session(sessionId);
      if (targetInfo.type === 'iframe') {
        this.#holders.set(joined, { id: targetInfo.targetId, holder: session });
        this.#join(sessionId, joined);
      } else {
        const strangers = this.#strangersOf(session);
        if (strangers.length > 0) this.#guardNested(joined, strangers);
        joined.send('Runtime.runIfWaitingForDebugger').catch(unlessGone);
      }
    });
    session.on('Page.frameRequestedNavigation', ({ frameId, url }) => {
      const isOutside = frameId === this.#tab.id && session !== this.#tab.session;
      if (isOutside && this.#isOurs) this.emit('wants-window', url, this.#appAround(session));
    });
    let keptIn = '';
    let ledOnAt = 0;
    session.on('Log.entryAdded', ({ entry }) => {
      const [, url] = KEPT_IN.exec(entry.text) ?? [];
      if (!url || !this.#isOurs) return;
      keptIn = url;
      // A page that goes on elsewhere, to its login for instance, does so in its frame.
      const wasLedOn = () => Date.now() - ledOnAt < 2 * ERROR_MS;
      setTimeout(() => wasLedOn() || this.emit('wants-out', url, session), ERROR_MS);
    });
    session.on('Runtime.exceptionThrown', ({ exceptionDetails: { exception } }) => {
      const [, place] = KEPT_FROM.exec(exception?.description ?? '') ?? [];
      if (place && place !== keptIn) ledOnAt = Date.now();
    });
    session.on('Page.fileChooserOpened', (event) => this.emit('chooser', { ...event, session }));
    session.on('Target.detachedFromTarget', ({ sessionId }) => {
      const gone = this.#sessions.get(sessionId);
      if (gone) this.#holders.delete(gone);
      this.#sessions.delete(sessionId);
    });
    return [
      session.send('Page.enable'),
      session.send('Runtime.enable'),
      session.send('Emulation.setUserAgentOverride', this.#name),
      ...(showsChoosers
        ? [session.send('Page.setInterceptFileChooserDialog', { enabled: true, mode: 'handle' })]
        : []),
      // Nobody reads stack traces here, and each error or timer of a page would be slowed down by
      // one.
      session.send('Runtime.setMaxCallStackSizeToCapture', { size: 0 }),
      session.send('Runtime.addBinding', { name: OUTBOX }),
      session.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        // Workers wait for us at their start even if they aren't listed here.
        filter: [{ type: 'iframe' }, { type: 'worker' }],
      }),
    ];
  }

  /** Which requests wait for the host: those of the page itself, and those of frames with a process of their own. */
  intercept(own: Patterns, others: Patterns): void {
    this.#patterns = others;
    const sessions = [...this.#sessions.values()];
    Promise.all([
      hold(this.#tab.session, own),
      ...sessions.map((session) => this.#hold(session)),
    ]).catch(unlessGone);
  }

  /**
   * Tells of the cookies that answers bring. Each message of our own page's socket would be copied for that, so the page
   * is heard only while frames open in it: from their first answer on, they speak for themselves.
   */
  hearCookies(): void {
    const { session } = this.#tab;
    this.#hearsCookies = true;
    Promise.all([session, ...this.#sessions.values()].map(hearNetwork)).catch(unlessGone);
    clearTimeout(this.#opening);
    this.#opening = setTimeout(() => {
      if (this.#isOurs) session.send('Network.disable').catch(unlessGone);
    }, OPENING_MS).unref();
  }

  /** All that a page outside sends waits, since it may go to an app of the user's. */
  #hold(session: Session): Promise<unknown> {
    const strangers = this.#strangersOf(session);
    sockets.guard(session, strangers);
    const root = this.#holders.get(session)?.id ?? '';
    const isHeld =
      strangers.length > 0 || [...this.#boxed].some((id) => this.#chain(id).includes(root));
    return hold(session, isHeld ? [...this.#patterns, ALL] : this.#patterns);
  }

  /** Hears of the pages of frames before these run, except of those that a worker of theirs answers with. */
  #noteRequest(session: Session, event: Protocol.Fetch.requestPausedPayload): void {
    const { frameId, resourceType, request, responseStatusCode: status } = event;
    if (resourceType !== 'Document') return;
    const hasArrived = status !== undefined && (status < 300 || status >= 400);
    if (hasArrived && isBoxed(event)) this.#boxed.add(frameId);
    else if (hasArrived) this.#boxed.delete(frameId);
    this.#noteOutsider(session, frameId, request.url, hasArrived);
  }

  #noteOutsider(session: Session, frameId: string, url: string, hasArrived: boolean): void {
    if (!this.#isOurs || frameId === this.#tab.id || !/^https?:/.test(url)) return;
    const before = this.#outsiders.placeOf(frameId);
    const page = this.#boxed.has(frameId) ? NOWHERE : url;
    const isHome = this.#outsiders.note(frameId, this.outermost(frameId), page, hasArrived);
    if (!isHome) noteOutside(page);
    const root = this.#holders.get(session)?.id;
    // A frame within, if it is of the same server, stays in the session around it.
    const isHere = root === frameId || (root && this.#boxed.has(frameId));
    if (isHere && this.#outsiders.placeOf(frameId) !== before)
      this.#hold(session).catch(unlessGone);
  }

  /** The frame directly in our page that has this one in it. */
  outermost(frameId: string): string {
    const holder = this.#places.get(frameId)?.holder;
    return holder && holder !== this.#tab.id ? this.outermost(holder) : frameId;
  }

  /** Leads a frame directly in our page to an empty one. */
  empty(frameId: string): void {
    for (const [session, { id }] of this.#holders) {
      if (id === frameId) session.send('Page.navigate', { url: 'about:blank' }).catch(unlessGone);
    }
  }

  /** Ends the process of a frame, whatever that is doing. */
  end(frameId: string): void {
    this.#sessionOf(frameId)?.send('Page.crash').catch(unlessGone);
  }

  /** Resolves when all frames have done what they are at, apart from our page itself. */
  async idle(): Promise<void> {
    const look = (session: Session) => session.send('Runtime.evaluate', { expression: '0' });
    await Promise.all([...this.#sessions.values()].map(look)).catch(unlessGone);
  }

  /** Undefined for frames in the process of the page itself. */
  #sessionOf(frameId?: string): Session | undefined {
    if (!frameId) return undefined;
    for (const [session, { id }] of this.#holders) if (id === frameId) return session;
    return this.#sessionOf(this.#places.get(frameId)?.holder);
  }

  #join(id: string, session: Session): void {
    this.#sessions.set(id, session);
    Promise.all([
      ...this.watch(session),
      ...addStartScripts(session, this.scripts),
      this.#hold(session),
      session.send('Log.enable'),
      ...(this.#hearsCookies ? [hearNetwork(session)] : []),
      session.send('Runtime.runIfWaitingForDebugger'),
    ]).catch(unlessGone);
  }

  #hearNews(session: Session): void {
    const watchers = new Map<number, string>();
    session.on('Runtime.executionContextCreated', ({ context: { id, name, origin, auxData } }) => {
      if (auxData?.isDefault && auxData.frameId === this.#tab.id) {
        this.#mainWorld = id;
        this.#isOurs = origin.startsWith('file:');
      }
      if (auxData?.type !== 'isolated' || name !== WATCHERS) return;
      watchers.set(id, auxData.frameId ?? '');
      this.prints.watch({ session, id: auxData.frameId ?? '', world: id });
    });
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) =>
      watchers.delete(executionContextId),
    );
    session.on('Runtime.bindingCalled', ({ payload, executionContextId: world }) => {
      const news: PageNews | FrameNews = JSON.parse(payload);
      const isMainFrame = session === this.#tab.session && world === this.#mainWorld;
      const heard = isMainFrame ? PAGE_NEWS : watchers.has(world) && FRAME_NEWS;
      if (!heard || !Object.hasOwn(heard, news[0])) return;
      const frame = { session, id: watchers.get(world) ?? '', world };
      if (news[0] === 'print') {
        this.prints.printFor(frame, this.#around(session)).catch(unlessGone);
        return;
      }
      if (news[0] === 'may-print') {
        this.prints.note(session, news[1]);
        return;
      }
      if (news[0] !== 'menu') {
        this.emit('news', news);
        return;
      }
      const menu = news[1];
      this.#placeOf(session, frame.id).then(
        ({ x, y }) => this.emit('menu', { ...menu, x: menu.x + x, y: menu.y + y }, frame),
        unlessGone,
      );
    });
  }

  /** The frame directly in our page that this session belongs to: it stays the same from page to page. */
  appFrame = (session: Session): string | undefined =>
    this.#holders.get(this.#appAround(session))?.id;

  /** Resolves when the user is at the app that this session belongs to. */
  async untilUsed(session: Session): Promise<void> {
    const page = this.#tab.session;
    const frameId = this.appFrame(session);
    if (!frameId) return;
    const { backendNodeId } = await page.send('DOM.getFrameOwner', { frameId });
    const { object } = await page.send('DOM.resolveNode', { backendNodeId });
    await page.send('Runtime.callFunctionOn', {
      objectId: object.objectId,
      functionDeclaration: String(becomeUsed),
      awaitPromise: true,
    });
  }

  /** The outermost of the sessions around one that isn't the page's own. */
  #appAround(session: Session): Session {
    const holder = this.#holders.get(session)?.holder;
    return holder && holder !== this.#tab.session ? this.#appAround(holder) : session;
  }

  /** The outermost frames of a session and of those around it, as far as they aren't ours. */
  #around(session: Session): string[] {
    const root = this.#holders.get(session);
    if (root) return [root.id, ...this.#around(root.holder)];
    return this.#isOurs ? [] : [this.#tab.id];
  }

  /** Where a frame lies in the page: only what is around it knows that. */
  async #placeOf(session: Session, id: string): Promise<Electron.Point> {
    if (id === this.#tab.id) return { x: 0, y: 0 };
    const root = this.#holders.get(session);
    const holder = root?.id === id ? root.holder : session;
    const { backendNodeId } = await holder.send('DOM.getFrameOwner', { frameId: id });
    const { model } = await holder.send('DOM.getBoxModel', { backendNodeId });
    const [x = 0, y = 0] = model.content.map(Math.round);
    // The engine counts from the outermost frame of a session.
    const outer = await this.#placeOf(holder, this.#holders.get(holder)?.id ?? this.#tab.id);
    return { x: x + outer.x, y: y + outer.y };
  }

  /** A frame and those around it, from the inside out. */
  #chain(frameId?: string): string[] {
    return frameId ? [frameId, ...this.#chain(this.#places.get(frameId)?.holder)] : [];
  }

  /** Where the pages outside are, among those in a frame and around it. */
  #strangersAround(frameId?: string): string[] {
    return this.#chain(frameId).flatMap((id) => this.#outsiders.placeOf(id) ?? []);
  }

  #strangersOf(session: Session): string[] {
    return this.#strangersAround(this.#holders.get(session)?.id);
  }

  /** The workers that a worker starts. */
  #guardNested(worker: Session, strangers: readonly string[]): void {
    worker.on('Target.attachedToTarget', ({ sessionId }) => {
      const nested = this.#connection.session(sessionId);
      guardWorker(nested, strangers);
      this.#guardNested(nested, strangers);
      nested.send('Runtime.runIfWaitingForDebugger').catch(unlessGone);
    });
    const order = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true };
    worker.send('Target.setAutoAttach', order).catch(unlessGone);
  }

  /** Whose pages are in a frame and around it, from the inside out. */
  #makersAround(frameId?: string): string[] {
    const makers = this.#chain(frameId).flatMap((id) =>
      this.#boxed.has(id) ? NOWHERE : (makerOf(this.#places.get(id)?.url ?? '') ?? []),
    );
    return makers.length > 0 || this.#isOurs ? makers : [NOWHERE];
  }

  sendersOf({ frameId, resourceType }: Paused): Senders {
    const isPage = resourceType === 'Document';
    const makers = this.#makersAround(frameId);
    return {
      makers: isPage ? makers : makers.slice(0, 1),
      strangers: this.#strangersAround(isPage ? this.#places.get(frameId)?.holder : frameId),
    };
  }

  /** What is in an app's own frame, if this is one. */
  async tabAt(frameId = ''): Promise<AppTab | undefined> {
    const place = this.#places.get(frameId);
    if (!this.#isOurs || !place || place.holder !== this.#tab.id) return undefined;
    const lent = this.#lent.get(frameId) ?? this.#isLent(frameId).catch(() => false);
    this.#lent.set(frameId, lent);
    const frames = [...this.#places].filter(([id]) => this.outermost(id) === frameId);
    const tab = {
      // The next page may be there already.
      pages: [makerOf(place.url) ?? NOWHERE, ...this.#strangersAround(frameId)],
      within: frames.flatMap(([, { url }]) => makerOf(url) ?? []),
    };
    return (await lent) ? tab : undefined;
  }

  /** Frames for strangers' pages are `credentialless`. */
  async #isLent(frameId: string): Promise<boolean> {
    const { session } = this.#tab;
    const { backendNodeId } = await session.send('DOM.getFrameOwner', { frameId });
    const { node } = await session.send('DOM.describeNode', { backendNodeId });
    return !node.attributes?.includes('credentialless');
  }

  /** The web pages around a frame of our own page; undefined for any other. */
  holdersOf(frameId: string): string[] | undefined {
    const holder = this.#isOurs && this.#places.get(frameId)?.holder;
    return holder ? this.#makersAround(holder) : undefined;
  }

  #followPlaces(session: Session): void {
    session.on('Page.frameAttached', ({ frameId, parentFrameId }) =>
      this.#places.set(frameId, { url: '', holder: parentFrameId }),
    );
    session.on('Page.frameStartedNavigating', ({ frameId, url }) =>
      this.#noteOutsider(session, frameId, url, false),
    );
    session.on('Page.frameNavigated', ({ frame: { id, url, parentId } }) => {
      const holder = parentId ?? this.#places.get(id)?.holder;
      this.#places.set(id, { url: this.#boxed.has(id) ? NOWHERE : url, holder });
      this.#noteOutsider(session, id, url, true);
    });
    session.on('Page.frameDetached', ({ frameId, reason }) => {
      // A frame that goes on in another process is still there.
      if (reason !== 'remove') return;
      this.#places.delete(frameId);
      this.#lent.delete(frameId);
      this.#boxed.delete(frameId);
      this.#outsiders.forget(frameId);
    });
  }

  #holdRequests(session: Session): void {
    session.on('Fetch.requestPaused', (event) => {
      redirects.note(event);
      if (leadsOut(event)) {
        const { requestId } = event;
        session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }).catch(unlessGone);
        return;
      }
      this.#noteRequest(session, event);
      this.emit('request', { ...event, session });
    });
  }
}
