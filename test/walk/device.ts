import type { Browser, Locator, Page } from 'playwright-core';
import { type RunningServer, SAMPLE } from '../../server/index';
import { hurry } from '../tools/hurry';
import { showPasswordView, typePassword, untilListed, untilLoggedIn } from '../tools/login-screen';
import { SlowLine } from './line';

declare global {
  interface Window {
    /** What was typed here into messages, key by key. */
    strokes: string[];
    /**
     * The name of the conversation that the user believes he is typing in: the last that he has
     * chosen.
     */
    reader?: string;
    /** Counts the timers that the page has had time to run. */
    beats: number;
    /** What the user was told to have failed. */
    failures: string[];
  }
}

/** How long the user looks for something before he gives up. */
const PATIENCE_MS = 3000;
const START_MS = 60_000;
const BEAT_MS = 100;
/**
 * After this many beats without traffic, the client has nothing left to do: its longest pause is 2
 * s.
 */
const CALM_BEATS = 3000 / BEAT_MS;

const KEY = 'k';

/** Messages that devices must agree on. */
const COMPARED = 10;

interface Shown {
  head: string;
  members: string[];
  messages: { id: string; text: string }[];
}

export interface Row {
  id: string;
  text: string;
  /** Of its last message, in seconds. */
  time: number;
  /** Nobody has written there yet, and the server knows nothing of it. */
  isLocal: boolean;
}

interface Written {
  place: string;
  text: string;
  /** It takes the place of what was sent before. */
  isEdit: boolean;
}

/**
 * Runs in the page: replaces each typed key by a unique text with the name of the conversation that
 * the user means.
 */
function signStrokes({ key, device }: { key: string; device: string }): void {
  window.strokes = [];
  const sign = (event: InputEvent) => {
    const isWritten = event.target instanceof Element && event.target.closest('.msg-rich-text');
    if (event.data !== key || !isWritten) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    const stroke = `〔${window.reader}·${device}${window.strokes.length + 1}〕`;
    window.strokes.push(stroke);
    document.execCommand('insertText', false, stroke);
  };
  const choose = ({ target, button }: MouseEvent) => {
    const row = target instanceof Element && button === 0 && target.closest('[data-sid]');
    // The list may move between the press and the click. The user means the row that he pressed.
    if (row) window.reader = row.querySelector('.ses-title')?.textContent ?? '';
  };
  addEventListener('beforeinput', sign, { capture: true });
  addEventListener('mousedown', choose, { capture: true });
}

/**
 * Runs in the page. Counts by a timer, so that a busy machine gets more time, as the client's own
 * timers do.
 */
function beat(every: number): void {
  window.beats = 0;
  setInterval(() => {
    window.beats += 1;
  }, every);
}

/** Runs in the page: messages about failures are gone after some seconds. */
function noteFailures(): void {
  window.failures = [];
  const watch = new MutationObserver((changes) => {
    for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
      const notices = node.parentElement?.querySelectorAll(
        '.message-notice-error, .message-notice-warning',
      );
      for (const notice of notices ?? []) {
        if (node.contains(notice)) window.failures.push(notice.textContent ?? '');
      }
    }
  });
  watch.observe(document, { childList: true, subtree: true });
}

/** The server allows one device of each kind. With the same id, these devices count as one. */
function shareId(): void {
  localStorage.setItem(`${location.pathname}bridge_umid`, '"walk"');
}

/** The sample user at one of his devices. */
export class Device {
  readonly errors: Error[] = [];
  #told = 0;
  #hasTime = false;
  /** What had passed over the line when it was last heard, and at which beat that was. */
  #heard: { passed?: number; beat: number } = { beat: 0 };

  private constructor(
    readonly name: string,
    readonly page: Page,
    readonly line: SlowLine,
  ) {
    page.on('pageerror', (error) => this.errors.push(error));
  }

  /** Starts a client, which waits for its user. */
  static async start(browser: Browser, name: string, server: RunningServer): Promise<Device> {
    const line = await new SlowLine(server).open();
    // High enough for the whole list.
    const viewport = { width: 900, height: 1250 };
    const context = await browser.newContext({ viewport, reducedMotion: 'reduce' });
    await context.addInitScript(shareId);
    await context.addInitScript(signStrokes, { key: KEY, device: name });
    await context.addInitScript(beat, BEAT_MS);
    await context.addInitScript(noteFailures);
    await context.addInitScript(hurry);
    const device = new Device(name, await context.newPage(), line);
    device.page.setDefaultTimeout(START_MS);
    await device.page.goto(line.address);
    await device.page.locator('#app-main > *').first().waitFor();
    await showPasswordView(device.page);
    return device;
  }

  async logIn(): Promise<this> {
    const { page } = this;
    await typePassword(page, SAMPLE.account);
    await untilLoggedIn(page);
    await untilListed(page);
    page.setDefaultTimeout(PATIENCE_MS);
    return this;
  }

  /** Waits anew for calm, since the user has just done something here. */
  stir(): void {
    this.#heard = { beat: 0 };
  }

  /** Whether there was time for all that the client does by itself, and nothing to do. */
  async isCalm(): Promise<boolean> {
    const { beats, isLoggedOn } = await this.page.evaluate(() => ({
      beats: window.beats,
      isLoggedOn: globalThis.__mainIo__?.login.isLoggedOn === true,
    }));
    const { passed } = this.line;
    const isQuiet = isLoggedOn && passed !== undefined && passed === this.#heard.passed;
    if (!isQuiet) this.#heard = { passed, beat: beats };
    return beats - this.#heard.beat > CALM_BEATS;
  }

  row(id: string): Locator {
    return this.page.locator(`.im-session-list [data-sid="${id}"]`);
  }

  isOpen(id: string): Promise<boolean> {
    return this.page.evaluate(
      (place) => globalThis.__zxImStore__?.state.session.current === place,
      id,
    );
  }

  async canWrite(id: string): Promise<void> {
    await this.page.waitForFunction(
      (place) =>
        globalThis.__zxImStore__?.state.session.current === place &&
        window._msgInputCom?.sessionId === place &&
        window._msgInputCom.hasFocus(),
      id,
    );
  }

  /** Waits until a message stands in the open conversation, also behind another panel. */
  hear(message: unknown): Promise<void> {
    const place = this.page.locator(`.im-content-list-item[data-id="${message}"]`);
    return place.waitFor({ state: 'attached', timeout: START_MS });
  }

  get editor(): Locator {
    return this.page.getByRole('textbox', { name: '消息输入框' });
  }

  get messages(): Locator {
    return this.page.locator('.im-content-list-item');
  }

  message(hasText: string): Locator {
    return this.messages.filter({ hasText });
  }

  strokes(): Promise<string[]> {
    return this.page.evaluate(() => window.strokes);
  }

  /** Waits until the client has noticed that its line is broken. */
  async untilOffline(): Promise<void> {
    await this.page.waitForFunction(() => globalThis.__mainIo__?.login.isLoggedOn === false);
  }

  /** Waits until he is told that something has failed. */
  async nextFailure(): Promise<void> {
    for (;;) {
      const failures = await this.newFailures();
      if (failures.length > 0) return;
      await this.page.waitForFunction(() => window.failures.length > 0);
    }
  }

  /** Error messages since the last call, except those about the lost connection. */
  async newFailures(): Promise<string[]> {
    const failures = await this.page.evaluate(() => window.failures.splice(0));
    return failures.filter((text) => !text.includes('服务器'));
  }

  async lastStroke(): Promise<string> {
    return (await this.strokes()).at(-1) ?? '';
  }

  /** Those since the last call. */
  async newStrokes(): Promise<string> {
    const strokes = await this.strokes();
    const news = strokes.slice(this.#told);
    this.#told = strokes.length;
    return news.join('');
  }

  /** The contacts, with his groups. */
  async showContacts(): Promise<void> {
    await this.press(this.page.getByTitle('通讯录', { exact: true }));
    const groups = this.page.locator('.collapse-title[title="我的群聊"]');
    await groups.waitFor();
    if ((await groups.getAttribute('aria-expanded')) === 'false') await this.press(groups);
  }

  showChats(): Promise<void> {
    return this.press(this.page.getByTitle('聊天', { exact: true }));
  }

  /**
   * From now on, the user waits as long as needed. Before that, he gives up after `PATIENCE_MS`.
   */
  takeTime(): void {
    this.#hasTime = true;
    this.page.setDefaultTimeout(START_MS);
  }

  /** Goes to a quiet conversation, and has time. */
  async rest(id: string): Promise<void> {
    this.takeTime();
    await this.showChats();
    const close = this.page.locator('.train-head').getByTitle('关闭');
    await this.row(id).or(close).first().waitFor();
    if (await close.isVisible()) await this.press(close);
    await this.row(id).click();
  }

  /**
   * Sets the conversation that the user means from now on. Without a name, it is the one in the
   * head of the window.
   */
  turnTo(reader?: string): Promise<void> {
    return this.page.evaluate((name) => {
      window.reader = name;
    }, reader);
  }

  /** The user decides to write in the open conversation. */
  async stay(): Promise<void> {
    await this.turnTo();
    await this.#findReader();
  }

  #findReader(): Promise<void> {
    return this.page.evaluate(() => {
      const head = document.querySelector('.im-content-head .uname-line > .one-line');
      window.reader ??= head?.textContent ?? '';
    });
  }

  /** Types this many keys without looking at the screen. */
  async type(count: number): Promise<void> {
    await this.#findReader();
    for (let at = 0; at < count; at += 1) await this.page.keyboard.press(KEY);
  }

  /** Presses where something stands now: a hurried hand waits for nothing to come to rest. */
  async press(on: Locator, button: 'left' | 'right' = 'left'): Promise<void> {
    const said = on.locator('.msg-info');
    const place = (await said.isVisible()) ? said : on;
    if (this.#hasTime) return place.click({ button });
    const box = (await place.isVisible()) && (await place.boundingBox());
    if (!box) throw new Error(`${on} isn’t there`);
    await this.page.mouse.click(box.x + box.width / 2, box.y + box.height / 2, { button });
  }

  /** Lets go of a file over the window, and sends it. */
  async drop(file: string): Promise<void> {
    const session = await this.page.context().newCDPSession(this.page);
    const data = { items: [], files: [file], dragOperationsMask: 1 };
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      await session.send('Input.dispatchDragEvent', { type, x: 600, y: 300, data });
    }
    await session.detach();
    await this.page.getByRole('button', { name: '发送(Enter)' }).click();
  }

  /** Chooses the first of these entries that the menu there offers. */
  async choose(on: Locator, ...entries: string[]): Promise<void> {
    await this.press(on, 'right');
    await this.page.getByRole('menuitem').first().waitFor();
    for (const name of entries) {
      const entry = this.page.getByRole('menuitem', { name, exact: true });
      if (await entry.isVisible()) return this.press(entry);
    }
    await this.page.keyboard.press('Escape');
    throw new Error(`The menu lacks ${entries.join(' and ')}`);
  }

  /** What was written in each conversation and not sent. */
  drafts(): Promise<Written[]> {
    return this.page.evaluate(() => {
      const { state, action } = globalThis.__zxImStore__ ?? {};
      // The editor hands them over after a pause.
      action?.session.takeLastWords();
      return [...(state?.session.drafts ?? [])].map(([place, { txt, modifyInfo, aside }]) => ({
        place,
        // During an edit, the earlier draft is kept in `aside`.
        text: `${txt}${aside?.txt ?? ''}`,
        isEdit: Boolean(modifyInfo),
      }));
    });
  }

  async draftOf(id: string): Promise<string> {
    return (await this.drafts()).find(({ place }) => place === id)?.text ?? '';
  }

  /** The text of an edit that is open in the composer; empty if there is none. */
  correction(): Promise<string> {
    return this.page.evaluate(() => {
      const { modifyInfo, txt = '' } = window._msgInputCom?.richValue ?? {};
      return modifyInfo ? txt : '';
    });
  }

  /** What the server hasn't got yet, or has refused. */
  async unsent(): Promise<Written[]> {
    const messages = await this.page.evaluate(() => {
      const { messageInfo, messageList } = globalThis.__zxImStore__?.state.message ?? {};
      return [...(messageList ?? [])].flatMap(([place, entries]) =>
        entries.flatMap(({ id }) => {
          const { sendError, sendLoading, msg } = messageInfo?.get(id) ?? {};
          const isUnsent = sendError || sendLoading;
          return isUnsent ? [{ place, text: JSON.stringify(msg), isEdit: false }] : [];
        }),
      );
    });
    return [...messages, ...(await this.corrections())];
  }

  /** The corrections that lie with their messages. */
  corrections(): Promise<Written[]> {
    return this.page.evaluate(() => {
      const { edits } = globalThis.__zxImStore__?.state.message ?? {};
      return [...(edits?.values() ?? [])].map(({ sessionId: place, msg }) => ({
        place,
        text: JSON.stringify(msg),
        isEdit: true,
      }));
    });
  }

  /** The rows of the list as the user sees them, without his own drafts. */
  rows(): Promise<Row[]> {
    return this.page.locator('.im-session-list [data-sid]').evaluateAll((items) =>
      items.map((item) => {
        const id = item.getAttribute('data-sid') ?? '';
        const record = globalThis.__zxImStore__?.state.session.sessionInfo.get(id);
        const parts = [
          item.querySelector('.ses-title')?.textContent,
          item.querySelector('.mark')?.getAttribute('title'),
          item.querySelector('.ses-sum > .one-line')?.getAttribute('title'),
          item.querySelector('.ses-sum .svg-iconmiandarao') && 'muted',
          item.classList.contains('is-top') && 'pinned',
        ];
        const text = parts.filter(Boolean).join(' | ');
        return { id, text, time: Number(record?.updateTime), isLocal: Boolean(record?.isLocalSes) };
      }),
    );
  }

  async rowText(of: string): Promise<string> {
    return (await this.rows()).find(({ id }) => id === of)?.text ?? '';
  }

  /** The groups that the contacts show. */
  async groups(): Promise<string[]> {
    await this.showContacts();
    const classes = this.page.locator('.collapse-item-active [role=treeitem][aria-expanded]');
    await classes.first().waitFor();
    for (const one of await classes.all()) {
      if ((await one.getAttribute('aria-expanded')) === 'false') await one.click();
    }
    const rows = this.page.locator('.collapse-item-active [role=treeitem]');
    return (await rows.allTextContents()).toSorted();
  }

  /** How much is unread in each conversation. */
  unread(): Promise<string[]> {
    return this.page.evaluate(() => {
      const { sessionInfo } = globalThis.__zxImStore__?.state.session ?? {};
      return [...(sessionInfo ?? [])].map(([id, { mark }]) => `${id}: ${mark}`).toSorted();
    });
  }

  /** The end of the open conversation, and who takes part in it. */
  conversation(): Promise<Shown> {
    return this.page.evaluate((count) => {
      const { session, group } = globalThis.__zxImStore__?.state ?? {};
      const members = group?.groupMembers.get(session?.current ?? '');
      const items = [...document.querySelectorAll('.im-content-list-item')];
      return {
        head: document.querySelector('.im-content-head .uname-line')?.textContent ?? '',
        members: Array.isArray(members) ? members.map(({ uid }) => String(uid)).toSorted() : [],
        messages: items.slice(-count).map((item) => ({
          id: item.getAttribute('data-id') ?? '',
          text: item.querySelector('.msg-bubble-box, .center-tips')?.textContent ?? '',
        })),
      };
    }, COMPARED);
  }
}
