import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { browser } from './engine/browser';
import { isHeadless } from './engine/flags';
import type { Paused } from './engine/frames';
import type { Tab } from './engine/tab';
import { ipcMain } from './ipc-main';
import { menuKeys } from './menu-keys';
import { frameSource, pageSource, watcherSource } from './page/source';
import type { PageNews } from './page/start';
import { codec } from './page-codec';
import { leaveParcel, openParcels } from './parcels';
import { screen } from './screen';
import type { WebContents } from './web-contents';

/** The name of no server: requests to it end in the host and carry the page's blocking calls. */
const SYNC_ADDRESS = 'https://desktop.invalid/';

const END_CHANNEL = 'desktop-end';
const FRAME_END_CHANNEL = 'desktop-frame-end';
const QUESTION_CHANNEL = 'desktop-question';

/** The message channel to one page. */
export class PageLink {
  static readonly pattern = { urlPattern: `${SYNC_ADDRESS}*` };

  readonly #page: WebContents;
  readonly #secret = randomBytes(16).toString('hex');
  readonly #inbox = `__desktopInbox${randomBytes(8).toString('hex')}`;
  #tab?: Tab;

  constructor(page: WebContents) {
    this.#page = page;
  }

  async follow(tab: Tab): Promise<void> {
    this.#tab = tab;
    const parcelAddress = await openParcels();
    const watcher = watcherSource([...menuKeys().keys()], tab.frames.prints.secret);
    tab.frames.scripts = { own: frameSource, watcher };
    tab.setStartScripts({ own: this.#startScript(parcelAddress), watcher });
  }

  send(channel: string, values: unknown[]): void {
    // Large bytes are fetched from a port of this machine, which only our own pages may do.
    const isOwn = this.#page.getURL().startsWith('file:');
    const parts: Uint8Array[] = [];
    const text = codec.encode(values, isOwn ? parts : undefined);
    const parcel = parts.length ? leaveParcel(parts) : undefined;
    this.#tab?.post(this.#inbox, [channel, text, parcel]);
  }

  /** Says that the host ends the page, before it does. */
  announceEnd(): void {
    this.send(END_CHANNEL, []);
  }

  /** Says whether the engine asks something for the page or a frame in it. */
  noteQuestion(isOpen: boolean): void {
    this.send(QUESTION_CHANNEL, [isOpen]);
  }

  hear(news: PageNews): void {
    if (news[0] === 'send') ipcMain.receive(this.#page, news[1], news[2]);
  }

  isOurs({ request }: Paused): boolean {
    return request.url.startsWith(SYNC_ADDRESS);
  }

  /**
   * Answers a blocking call. Only the start script knows the secret; other scripts get an error.
   */
  async answer({ requestId, request, session }: Paused): Promise<void> {
    const [secret, channel = '', ...values] = (request.postData ?? '').split('\n');
    const isKnown = secret === this.#secret;
    if (isKnown && channel === FRAME_END_CHANNEL) await this.#tab?.endQuestions();
    const answer = isKnown
      ? await ipcMain.receiveSync(this.#page, channel, values.join('\n'))
      : null;
    await session.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: isKnown ? 200 : 403,
      responseHeaders: [{ name: 'Access-Control-Allow-Origin', value: '*' }],
      body: Buffer.from(codec.encode(answer)).toString('base64'),
    });
  }

  #startScript(parcelAddress: string): string {
    const { webPreferences = {} } = this.#page.window.options;
    const { preload, additionalArguments = [] } = webPreferences;
    const { node, v8 } = process.versions;
    const facts = {
      secret: this.#secret,
      syncAddress: SYNC_ADDRESS,
      parcelAddress,
      inbox: this.#inbox,
      endChannel: END_CHANNEL,
      frameEndChannel: FRAME_END_CHANNEL,
      questionChannel: QUESTION_CHANNEL,
      pixelRatio: screen.getPrimaryDisplay().scaleFactor,
      argv: [process.execPath, ...additionalArguments],
      platform: process.platform,
      versions: { node, v8, chrome: browser.version },
      isOnScreen: !isHeadless,
      preloadPath: preload ?? '',
    };
    return pageSource(facts, preload && readFileSync(preload, 'utf8'));
  }
}
