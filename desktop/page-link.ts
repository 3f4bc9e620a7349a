import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { browser } from './engine/browser';
import { isHeadless } from './engine/flags';
import type { Paused, Tab } from './engine/tab';
import { ipcMain } from './ipc-main';
import { menuKeys } from './menu-keys';
import { frameSource, pageSource } from './page/source';
import type { HostNews, PageNews } from './page/start';
import { codec } from './page-codec';
import { leaveParcel, openParcels } from './parcels';
import { screen } from './screen';
import type { WebContents } from './web-contents';

/** The name of no server: requests to it end in the host and carry the page's blocking calls. */
const SYNC_ADDRESS = 'https://desktop.invalid/';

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
    const keys = [...menuKeys().keys()];
    tab.frameScript = frameSource(keys);
    tab.setStartScript(this.#startScript(keys, parcelAddress));
  }

  send(channel: string, values: unknown[]): void {
    this.#post(values, (text) => ['message', channel, text]);
  }

  hear(news: PageNews): void {
    if (news[0] === 'send') ipcMain.receive(this.#page, news[1], news[2]);
    if (news[0] === 'invoke') this.#invoked(news[1], news[2], news[3]);
  }

  isOurs({ request }: Paused): boolean {
    return request.url.startsWith(SYNC_ADDRESS);
  }

  /** Answers a blocking call; whoever doesn't know the secret isn't the start script. */
  async answer({ requestId, request, session }: Paused): Promise<void> {
    const [secret, channel = '', ...values] = (request.postData ?? '').split('\n');
    const isKnown = secret === this.#secret;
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

  #post(value: unknown, wrap: (text: string) => HostNews): void {
    // Only pages of our own may fetch from this machine.
    const parts: Uint8Array[] = [];
    const isOwn = this.#page.getURL().startsWith('file:');
    const text = codec.encode(value, isOwn ? parts : undefined);
    this.#tab?.post(this.#inbox, parts.length ? leaveParcel(parts) : null, ...wrap(text));
  }

  async #invoked(id: number, channel: string, values: string): Promise<void> {
    try {
      const value = await ipcMain.invoke(this.#page, channel, values);
      this.#post(value, (text) => ['answer', id, text]);
    } catch (error) {
      const reason = `Error invoking remote method '${channel}': ${error}`;
      this.#tab?.post(this.#inbox, null, 'failure', id, reason);
    }
  }

  #startScript(keys: string[], parcelAddress: string): string {
    const { webPreferences = {} } = this.#page.window.options;
    const { preload, additionalArguments = [], nodeIntegration, contextIsolation } = webPreferences;
    const { node, v8 } = process.versions;
    const facts = {
      secret: this.#secret,
      syncAddress: SYNC_ADDRESS,
      parcelAddress,
      inbox: this.#inbox,
      pixelRatio: screen.getPrimaryDisplay().scaleFactor,
      argv: [process.execPath, ...additionalArguments],
      platform: process.platform,
      versions: { node, v8, chrome: browser.version },
      isOpen: nodeIntegration === true && contextIsolation === false,
      isOnScreen: !isHeadless,
      preloadPath: preload ?? '',
    };
    return pageSource(facts, keys, preload && readFileSync(preload, 'utf8'));
  }
}
