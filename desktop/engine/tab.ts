import { EventEmitter } from 'node:events';
import { setTimeout as wait } from 'node:timers/promises';
import type { HostMessage } from '../page/start';
import { type Connection, type Protocol, type Session, unlessGone } from './connection';
import { addStartScripts, Frames, type StartScripts } from './frames';
import type { EngineName } from './name';

export type Dialog = Protocol.Page.javascriptDialogOpeningPayload;

interface Events {
  dialog: [dialog: Dialog];
  /** The page has tried to open a window past our scripts, for this request. */
  opened: [request: Protocol.Network.Request];
  /** The dialog has gone, whoever has answered it. */
  answered: [];
  'asked-to-move': [];
  navigating: [event: Protocol.Page.frameStartedNavigatingPayload];
  navigated: [frame: Protocol.Page.Frame];
  moved: [event: Protocol.Page.navigatedWithinDocumentPayload];
  stage: [name: string, loader: string];
  title: [title: string];
  /** The page has been asked something and has answered nothing for a while. */
  stuck: [];
  crashed: [];
  gone: [];
}

/** As long as browsers wait before they call a page hung. */
const ANSWER_PATIENCE_MS = 15_000;
/** A stranger's page that says nothing for so long when it has to go is ended. */
const LEAVING_PATIENCE_MS = 5000;

/** A frame whose question was closed for it has gone on within this time. */
const ANSWERED_MS = 1000;
/** If it asks on after so many more, it is ended. */
const MOST_QUESTIONS = 5;

/** The frames of a page may still tell one another of a click when it has been used up. */
const SAME_CLICK_MS = 200;

/**
 * Runs in a page, from its source text: uses up the user's last click, as the engine's pickers do, and tells whether
 * there was one. The picker of a field that is nowhere never shows.
 */
function useClick(): boolean {
  // Also in documents that are no HTML.
  const field = document.createElementNS('http://www.w3.org/1999/xhtml', 'input');
  if (!(field instanceof HTMLInputElement)) return false;
  field.type = 'date';
  try {
    field.showPicker();
    // Closes it again: what can't be seen would still take the next keys.
    field.type = 'text';
    return true;
  } catch {
    return false;
  }
}

/** One browser window with its page, as the debugging protocol shows them. */
export class Tab extends EventEmitter<Events> {
  readonly session: Session;
  readonly id: string;
  readonly #connection: Connection;
  readonly frames: Frames;
  #windowId?: Promise<number>;
  isClosing = false;
  /** The host has ended the page. */
  isLetGo = false;
  /** A dialog of the page's own is open, and the page waits for it. */
  #isAsking = false;
  isStuck = false;
  /** Runs while the page owes an answer. */
  #patience?: NodeJS.Timeout;
  /** Ends a stranger's page that has to go; runs until that says whether it objects. */
  #ending?: NodeJS.Timeout;
  #clickTakenAt = Number.NEGATIVE_INFINITY;
  /** Id of the window with the developer tools. */
  #tools = '';

  constructor(session: Session, id: string, connection: Connection, name: EngineName) {
    super();
    this.session = session;
    this.id = id;
    this.#connection = connection;
    this.frames = new Frames(this, connection, name);
  }

  /** Sends all preparations at once. The last one lets the page go on. */
  async prepare(): Promise<void> {
    const { session } = this;
    session.on('Page.frameRequestedNavigation', ({ frameId }) => {
      if (frameId === this.id) this.emit('asked-to-move');
    });
    session.on('Page.frameStartedNavigating', (event) => this.emit('navigating', event));
    session.on('Page.frameNavigated', ({ frame }) => this.emit('navigated', frame));
    session.on('Page.navigatedWithinDocument', (event) => this.emit('moved', event));
    session.on('Page.javascriptDialogOpening', (event) => {
      // Of a page that has to go, only its wish to stay is heard.
      if (event.type === 'beforeunload') {
        this.#stopEnding();
        this.isLetGo = false;
      } else if (this.#ending) return this.#dismiss();
      this.#isAsking = true;
      this.emit('dialog', event);
    });
    session.on('Page.javascriptDialogClosed', () => {
      this.#isAsking = false;
      this.emit('answered');
    });
    session.on('Inspector.targetCrashed', () => this.emit('crashed'));
    session.on('Page.lifecycleEvent', ({ name, frameId, loaderId }) => {
      if (frameId === this.id) this.emit('stage', name, loaderId);
    });
    await Promise.all([
      ...this.frames.watch(session),
      session.send('Page.setLifecycleEventsEnabled', { enabled: true }),
      session.send('Runtime.runIfWaitingForDebugger'),
    ]);
  }

  /** What runs before the page's own code from the next document on. */
  setStartScripts(scripts: StartScripts): void {
    Promise.all(addStartScripts(this.session, scripts)).catch(unlessGone);
  }

  post(inbox: string, message: HostMessage): void {
    const expression = `window[${JSON.stringify(inbox)}]?.(...${JSON.stringify(message)})`;
    this.#expect(this.session.send('Runtime.evaluate', { expression, silent: true })).catch(
      unlessGone,
    );
  }

  /** Emits `stuck` as often as the page has answered nothing for so long. */
  async #expect<Answer>(answer: Promise<Answer>): Promise<Answer> {
    this.#patience ??= setInterval(() => this.#missAnswer().catch(unlessGone), ANSWER_PATIENCE_MS);
    try {
      return await answer;
    } finally {
      clearInterval(this.#patience);
      this.#patience = undefined;
      this.isStuck = false;
    }
  }

  async #missAnswer(): Promise<void> {
    // Whoever debugs a page may have stopped it.
    if (this.#isAsking || this.#tools) return;
    const { targetInfos } = await this.#connection.session().send('Target.getTargets');
    // While the user looks at what is printed, the page waits.
    if (!this.#patience || targetInfos.some(({ url }) => url.startsWith('chrome://print'))) return;
    this.isStuck = true;
    this.emit('stuck');
  }

  /** Asks for any answer, unless the page owes one already. */
  greet(): void {
    if (!this.#patience) this.#expect(this.evaluate('0')).catch(unlessGone);
  }

  async openDevTools(): Promise<void> {
    const browser = this.#connection.session();
    this.#tools = (await browser.send('Target.openDevTools', { targetId: this.id })).targetId;
  }

  async toggleDevTools(): Promise<void> {
    const browser = this.#connection.session();
    // Closing fails if the user has closed the tools already: then they open again.
    const isClosed =
      this.#tools !== '' &&
      (await browser.send('Target.closeTarget', { targetId: this.#tools }).then(
        () => true,
        () => false,
      ));
    this.#tools = '';
    if (!isClosed) await this.openDevTools();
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

  /** The engine's number for the window around the page. */
  windowId(): Promise<number> {
    this.#windowId ??= this.#connection
      .session()
      .send('Browser.getWindowForTarget', { targetId: this.id })
      .then(({ windowId }) => windowId);
    return this.#windowId;
  }

  /** Bounds and state can't be set together. */
  async setBounds(bounds: Protocol.Browser.Bounds): Promise<void> {
    const windowId = await this.windowId();
    await this.#connection.session().send('Browser.setWindowBounds', { windowId, bounds });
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

  /**
   * Runs a function of ours, from its source text, where the page's scripts can't reach it. With a gesture, it counts as
   * a click for the page, too: such a script has to use that up.
   */
  async runAside(script: string, userGesture = false): Promise<Protocol.Runtime.RemoteObject> {
    const { result, exceptionDetails } = await this.session.send('Runtime.evaluate', {
      expression: script,
      contextId: await this.#ownWorld(),
      userGesture,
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
    const open = () =>
      this.runAside(`void window.open('about:blank', '_blank', 'popup,noopener')`, true);
    // The first call fails if the page is just being replaced.
    await open().catch(open);
  }

  /** Whether the user has just clicked in the page, in whichever of its frames. Each click counts once. */
  async takeClick(): Promise<boolean> {
    const { value: isActive } = await this.runAside(`(${useClick})()`);
    const now = performance.now();
    if (!isActive || now - this.#clickTakenAt < SAME_CLICK_MS) return false;
    this.#clickTakenAt = now;
    return true;
  }

  /** The engine only lets a page object to its end that the user has touched. From now on, this one may. */
  async touch(): Promise<void> {
    const { value: isTouched } = await this.runAside('navigator.userActivation.hasBeenActive');
    if (!isTouched) await this.runAside(`(${useClick})()`, true);
  }

  /** Ends the page unless it objects, which comes as a dialog. Our own pages have time for that, a stranger's little. */
  async leave(isTrusted: boolean): Promise<void> {
    this.isLetGo = true;
    if (!isTrusted && !this.#ending) {
      this.#ending = setTimeout(() => this.close(), LEAVING_PATIENCE_MS);
      this.#dismiss();
    }
    await this.#expect(this.touch());
    await this.session.send('Page.close');
  }

  #stopEnding(): void {
    clearTimeout(this.#ending);
    this.#ending = undefined;
  }

  /**
   * Closes what frames ask, and waits until they have taken the answer: after a "no", many say something, and some repeat
   * their question without end.
   */
  async endQuestions(): Promise<void> {
    if (!this.#isAsking) return;
    let times = 0;
    const refuse = ({ frameId }: Dialog) => {
      times += 1;
      if (times > MOST_QUESTIONS) this.frames.end(frameId);
      this.#dismiss();
    };
    this.on('dialog', refuse);
    this.#dismiss();
    await Promise.race([this.frames.idle(), wait(ANSWERED_MS)]);
    this.off('dialog', refuse);
  }

  /** Closes the dialog that the page has open, if any. */
  #dismiss(): void {
    this.session.send('Page.handleJavaScriptDialog', { accept: false }).catch(unlessGone);
  }

  /** Ends the page without asking it. */
  close(): void {
    if (this.isClosing) return;
    this.isClosing = true;
    this.isLetGo = true;
    this.#connection.session().send('Target.closeTarget', { targetId: this.id }).catch(unlessGone);
  }

  noteGone(): void {
    this.isClosing = true;
    this.#stopEnding();
    this.emit('gone');
  }
}
