import { EventEmitter } from 'node:events';
import type { FrameNews } from '../page/frame';
import { OUTBOX } from '../page/source';
import type { HostMessage, PageNews } from '../page/start';
import { type Connection, GoneError, type Protocol, type Session } from './connection';
import { SavedFiles } from './saved-files';

export type Paused = Protocol.Fetch.requestPausedPayload & { session: Session };
export type Dialog = Protocol.Page.javascriptDialogOpeningPayload;

interface Events {
  news: [news: PageNews | FrameNews];
  request: [request: Paused];
  dialog: [dialog: Dialog];
  'asked-to-move': [];
  navigating: [event: Protocol.Page.frameStartedNavigatingPayload];
  navigated: [frame: Protocol.Page.Frame];
  moved: [event: Protocol.Page.navigatedWithinDocumentPayload];
  stage: [name: string, loader: string];
  title: [title: string];
  /** The page has taken a message and done nothing since. */
  stuck: [];
  crashed: [];
  gone: [];
}

const ANSWER_PATIENCE_MS = 30_000;

/** Those of our requests that only fail because the page has gone meanwhile. */
export function unlessGone(error: unknown): void {
  if (!(error instanceof GoneError)) console.warn(error instanceof Error ? error.message : error);
}

/** All that the host hears from frames: they may hold anybody's page, whatever it does to our scripts. */
const FRAME_NEWS: Record<FrameNews[0], true> = { open: true, menu: true, keys: true, copied: true };

const KEEP_NO_BODIES = { maxTotalBufferSize: 0, maxResourceBufferSize: 0 };

/** A held answer, with the cookies that the engine tells of apart from its other headers. */
function withCookies(
  event: Protocol.Fetch.requestPausedPayload,
  cookies: Map<string, string[]>,
): Protocol.Fetch.requestPausedPayload {
  const { networkId = '', responseHeaders } = event;
  const own = cookies.get(networkId)?.map((value) => ({ name: 'Set-Cookie', value }));
  cookies.delete(networkId);
  return own && responseHeaders
    ? { ...event, responseHeaders: [...responseHeaders, ...own] }
    : event;
}

/** One browser window with its page, as the debugging protocol shows them. */
export class Tab extends EventEmitter<Events> {
  readonly session: Session;
  readonly id: string;
  readonly #connection: Connection;
  /** Ids of the page's frames, the main one among them. */
  readonly frames: Set<string>;
  /** What runs first in frames that have a process of their own. */
  frameScript = '';
  readonly #ownProcesses = new Set<Session>();
  #patterns: Protocol.Fetch.RequestPattern[] = [];
  #windowId?: Promise<number>;
  #startScript?: Promise<string>;
  /** Files that the page has us save. */
  readonly savedFiles = new SavedFiles(this);
  /** The script world of the page itself, by the engine's number. */
  #mainWorld?: number;
  isClosing = false;
  /** A dialog of the page's own is open, and the page waits for it. */
  #isAsking = false;

  constructor(session: Session, id: string, connection: Connection) {
    super();
    this.session = session;
    this.id = id;
    this.#connection = connection;
    this.frames = new Set([id]);
  }

  /** Everything goes out at once; the page runs on after the last of it. */
  async prepare(): Promise<void> {
    const { session } = this;
    session.on('Page.frameRequestedNavigation', ({ frameId }) => {
      if (frameId === this.id) this.emit('asked-to-move');
    });
    session.on('Page.frameStartedNavigating', (event) => this.emit('navigating', event));
    session.on('Page.frameNavigated', ({ frame }) => this.emit('navigated', frame));
    session.on('Page.navigatedWithinDocument', (event) => this.emit('moved', event));
    session.on('Page.javascriptDialogOpening', (event) => {
      this.#isAsking = true;
      this.emit('dialog', event);
    });
    session.on('Page.javascriptDialogClosed', () => {
      this.#isAsking = false;
    });
    session.on('Inspector.targetCrashed', () => this.emit('crashed'));
    session.on('Page.lifecycleEvent', ({ name, frameId, loaderId }) => {
      if (frameId === this.id) this.emit('stage', name, loaderId);
    });
    await Promise.all([
      ...this.#watch(session),
      session.send('Page.setLifecycleEventsEnabled', { enabled: true }),
      session.send('Runtime.runIfWaitingForDebugger'),
    ]);
  }

  /** What every frame's own session needs, that of the main frame among them. */
  #watch(session: Session): Promise<unknown>[] {
    session.on('Runtime.executionContextCreated', ({ context: { id, auxData } }) => {
      if (auxData?.isDefault && auxData.frameId === this.id) this.#mainWorld = id;
    });
    session.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
      const news: PageNews | FrameNews = JSON.parse(payload);
      const isMainFrame = session === this.session && executionContextId === this.#mainWorld;
      if (isMainFrame || Object.hasOwn(FRAME_NEWS, news[0])) this.emit('news', news);
    });
    const cookies = new Map<string, string[]>();
    session.on('Network.responseReceivedExtraInfo', ({ requestId, headers }) => {
      const text = headers['Set-Cookie'];
      if (text) cookies.set(requestId, text.split('\n'));
    });
    session.on('Fetch.requestPaused', (event) => {
      this.emit('request', { ...withCookies(event, cookies), session });
    });
    session.on('Page.windowOpen', ({ url }) => {
      // Our own windows open empty. The others came past our scripts, as a form's does.
      if (url !== 'about:blank') this.emit('news', ['open', url]);
    });
    session.on('Page.frameAttached', ({ frameId }) => this.frames.add(frameId));
    session.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      if (targetInfo.type === 'iframe') this.#joinFrame(sessionId);
      else
        this.#connection
          .session(sessionId)
          .send('Runtime.runIfWaitingForDebugger')
          .catch(unlessGone);
    });
    return [
      session.send('Page.enable'),
      session.send('Runtime.enable'),
      session.send('Runtime.addBinding', { name: OUTBOX }),
      session.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        // Workers wait at their start too, also when they are left out here.
        filter: [{ type: 'iframe' }, { type: 'worker' }],
      }),
    ];
  }

  /** A frame of another site has a process, and so a session, of its own. */
  #joinFrame(sessionId: string): void {
    const session = this.#connection.session(sessionId);
    this.#ownProcesses.add(session);
    Promise.all([
      ...this.#watch(session),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: this.frameScript }),
      session.send('Fetch.enable', { patterns: this.#patterns }),
      session.send('Runtime.runIfWaitingForDebugger'),
    ]).catch(unlessGone);
  }

  /** The script that runs before the page's own code from the next document on. */
  setStartScript(source: string): void {
    const { session } = this;
    this.#startScript?.then((identifier) =>
      session.send('Page.removeScriptToEvaluateOnNewDocument', { identifier }),
    );
    this.#startScript = session
      .send('Page.addScriptToEvaluateOnNewDocument', { source })
      .then(({ identifier }) => identifier);
    this.#startScript.catch(unlessGone);
  }

  /** Which requests wait for the host. */
  intercept(patterns = this.#patterns): void {
    this.#patterns = patterns;
    const all = [...patterns, ...this.savedFiles.patterns];
    const seesAnswers = patterns.some(({ requestStage }) => requestStage === 'Response');
    for (const session of [this.session, ...this.#ownProcesses]) {
      // Only there does an answer's `Set-Cookie` show.
      if (seesAnswers) session.send('Network.enable', KEEP_NO_BODIES).catch(unlessGone);
      session.send('Fetch.enable', { patterns: all }).catch(unlessGone);
    }
  }

  post(inbox: string, message: HostMessage): void {
    const expression = `window[${JSON.stringify(inbox)}]?.(...${JSON.stringify(message)})`;
    const timer = setTimeout(() => this.#isAsking || this.emit('stuck'), ANSWER_PATIENCE_MS);
    this.session
      .send('Runtime.evaluate', { expression, silent: true })
      .catch(unlessGone)
      .finally(() => clearTimeout(timer));
  }

  async openDevTools(): Promise<void> {
    await this.#connection.session().send('Target.openDevTools', { targetId: this.id });
  }

  async evaluate(expression: string, userGesture = false): Promise<unknown> {
    const { result, exceptionDetails } = await this.session.send('Runtime.evaluate', {
      expression,
      userGesture,
      awaitPromise: true,
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error(result.description ?? exceptionDetails.text);
    return result.value;
  }

  /** Bounds and state can't be set together. */
  async setBounds(bounds: Protocol.Browser.Bounds): Promise<void> {
    const browser = this.#connection.session();
    this.#windowId ??= browser
      .send('Browser.getWindowForTarget', { targetId: this.id })
      .then(({ windowId }) => windowId);
    const windowId = await this.#windowId;
    await browser.send('Browser.setWindowBounds', { windowId, bounds });
  }

  async readBounds(): Promise<Protocol.Browser.Bounds> {
    const browser = this.#connection.session();
    return (await browser.send('Browser.getWindowForTarget', { targetId: this.id })).bounds;
  }

  /** Runs an edit command, as "selectAll", in the frame that has the focus. */
  async edit(command: string): Promise<void> {
    const { session } = this;
    await session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] });
    await session.send('Input.dispatchKeyEvent', { type: 'keyUp' });
  }

  /** Resolves when the page's current load has come that far. */
  async reached(stage: string): Promise<void> {
    await new Promise<void>((resolve) => {
      const listen = (name: string) => {
        if (name !== stage) return;
        this.off('stage', listen);
        resolve();
      };
      this.on('stage', listen);
    });
  }

  /** Without a screen, pages learn from us which of them has the focus. */
  async emulateFocus(enabled: boolean): Promise<void> {
    await this.session.send('Emulation.setFocusEmulationEnabled', { enabled });
  }

  async setColourScheme(source: 'system' | 'light' | 'dark'): Promise<void> {
    const value = source === 'system' ? '' : source;
    const features = [{ name: 'prefers-color-scheme', value }];
    await this.session.send('Emulation.setEmulatedMedia', { features });
  }

  /** Runs a function of ours, from its source text, where the page's scripts can't reach it. */
  async runAside(script: string): Promise<Protocol.Runtime.RemoteObject> {
    const { result, exceptionDetails } = await this.session.send('Runtime.evaluate', {
      expression: script,
      contextId: await this.#ownWorld(),
      userGesture: true,
      awaitPromise: true,
    });
    if (exceptionDetails) throw new Error(result.description ?? exceptionDetails.text);
    return result;
  }

  async #ownWorld(): Promise<number> {
    const { executionContextId } = await this.session.send('Page.createIsolatedWorld', {
      frameId: this.id,
      worldName: 'desktop',
    });
    return executionContextId;
  }

  /** Opens an empty window beside this one. */
  async openWindow(): Promise<void> {
    const open = () => this.runAside(`void window.open('about:blank', '_blank', 'popup,noopener')`);
    // A page that was just being replaced took our world along.
    await open().catch(open);
  }

  /** Ends the page unless it objects, which comes as a dialog. */
  async leave(): Promise<void> {
    // A page that nobody has touched may not object.
    await this.session.send('Runtime.evaluate', { expression: '0', userGesture: true });
    await this.session.send('Page.close');
  }

  /** Ends the page without asking it. */
  close(): void {
    if (this.isClosing) return;
    this.isClosing = true;
    this.#connection.session().send('Target.closeTarget', { targetId: this.id }).catch(unlessGone);
  }

  noteGone(): void {
    this.isClosing = true;
    this.emit('gone');
  }
}
