import { browser } from './engine/browser';
import { type Protocol, type Session, unlessGone } from './engine/connection';
import { type Cookies, hearNetwork, listenForCookies } from './engine/cookies';
import type { Frames, Paused } from './engine/frames';
import { guardShared } from './engine/outside-workers';
import { makerOf, NOWHERE, siteOf } from './engine/site';
import { sockets } from './engine/sockets';
import { ForeignRequests } from './foreign-requests';
import { liftBan } from './frame-bans';
import { missingCookies } from './tab-cookies';

type Headers = Record<string, string | string[]>;
type Details = Pick<
  Electron.OnHeadersReceivedListenerDetails,
  'url' | 'responseHeaders' | 'resourceType' | 'webContentsId'
>;
type Answer = { responseHeaders?: Headers; cancel?: boolean };
type Listener = (details: Details, callback: (answer: Answer) => void) => void;
type Filter = Pick<Electron.WebRequestFilter, 'types'>;

const WEB = 'http*://*';

const listHeaders = (headers: Record<string, string>) =>
  Object.entries(headers).map(([name, value]) => ({ name, value }));

const PICTURES: Protocol.Fetch.RequestPattern = {
  urlPattern: WEB,
  resourceType: 'Image',
  requestStage: 'Response',
};

/**
 * Where pages log in by a request of their scripts. The next request may follow at once, so the answer waits for its
 * cookies; of all others' cookies, the engine learns a moment later. An upload takes four times as long if it is held.
 */
const LOGINS = [
  ...['*og?n*', '*og?in*', '*ign?n*', '*ign?in*'],
  ...['*/auth*', '*/oauth*', '*/session*', '*/token*', '*/sso*'],
];

const heldLogins: Protocol.Fetch.RequestPattern[] = LOGINS.flatMap((urlPattern) =>
  (['XHR', 'Fetch'] as const).map((resourceType) => ({
    urlPattern,
    resourceType,
    requestStage: 'Response',
  })),
);

/** A hook on the cookies that answers bring, and on the pictures of our pages. */
export class WebRequest {
  #onReceive?: Listener;
  #hearsCookies = false;
  readonly #changed: () => void;
  readonly #isApp: (url: string) => boolean;
  readonly #foreign = new ForeignRequests();
  /** Changed cookies on their way to the engine. */
  readonly #stored = new Set<Promise<unknown>>();

  /** `isApp` tells whether an address is that of an app of the user's. */
  constructor(changed: () => void, isApp: (url: string) => boolean) {
    this.#changed = changed;
    this.#isApp = isApp;
  }

  /** A filter may name the type "image"; without one, the listener hears of cookies, too. */
  onHeadersReceived(filter: Filter, listener: Listener | null): void {
    this.#onReceive = listener ?? undefined;
    this.#hearsCookies = listener !== null && !filter.types;
    this.#changed();
  }

  get isHooked(): boolean {
    return this.#hearsCookies;
  }

  /** Which answers to a page of ours are held for the hook. */
  get ownPatterns(): Protocol.Fetch.RequestPattern[] {
    return this.#onReceive ? [PICTURES] : [];
  }

  /** Which answers to pages of others are held for the hook. */
  get patterns(): Protocol.Fetch.RequestPattern[] {
    return this.isHooked ? heldLogins : [];
  }

  /**
   * The engine has taken an answer's cookies before it tells us, but refused those for their own site alone. What the hook
   * makes of these is set anew. What it leaves is taken where a browser would.
   */
  hear(news: Cookies, frames?: Frames): void {
    const { session, url, cookies } = news;
    this.#foreign.note(news);
    // Apps know their user within the pages of others, too.
    if (this.#isApp(url)) sockets.noteVisit(url);
    const refused = cookies.filter(
      (cookie) => /; *samesite=(lax|strict)/i.test(cookie) && isAllowed(readCookie(cookie, url)),
    );
    if (refused.length === 0) return;
    const details = {
      url,
      resourceType: 'other',
      responseHeaders: { 'Set-Cookie': refused },
    } as const;
    this.#onReceive?.(details, ({ responseHeaders }) => {
      if (!responseHeaders) this.#store(takeInTab({ ...news, cookies: refused }, frames));
      const after = [responseHeaders?.['Set-Cookie'] ?? []].flat();
      for (const text of after.filter((cookie) => !refused.includes(cookie)))
        this.#store(session.send('Network.setCookie', readCookie(text, url)));
    });
  }

  #store(storing: Promise<unknown>): void {
    // The answer goes on without a cookie that the engine doesn't take.
    const stored = storing.catch(unlessGone);
    this.#stored.add(stored);
    stored.then(() => this.#stored.delete(stored));
  }

  /** An app's own worker can stand between its pages and the server, and then answers for these. */
  serve(worker: Session, url: string): void {
    const maker = makerOf(url) ?? NOWHERE;
    // Another app may have led to this one.
    if (!this.#isApp(maker)) guardShared(worker, maker);
    listenForCookies(worker, (cookies) => this.hear(cookies));
    worker.on('Fetch.requestPaused', (paused) => {
      this.#answerWorker({ ...paused, session: worker }, maker).catch(unlessGone);
    });
    const stages = ['Request', 'Response'] as const;
    const patterns = stages.map((requestStage) => ({ urlPattern: WEB, requestStage }));
    Promise.all([hearNetwork(worker), worker.send('Fetch.enable', { patterns })]).catch(unlessGone);
  }

  async #answerWorker(paused: Paused, maker: string): Promise<void> {
    await Promise.all(this.#stored);
    const { session, requestId, request, responseStatusCode, responseErrorReason } = paused;
    const isPage = 'Upgrade-Insecure-Requests' in request.headers;
    if (isPage && responseStatusCode && (await liftBan(paused, []))) return;
    const isAnswer = responseStatusCode !== undefined || responseErrorReason !== undefined;
    // The engine tells such a worker of no cookies.
    const asked = { ...paused, session: browser.pageSession ?? session };
    const headers = isAnswer
      ? undefined
      : await this.#foreign.headersFor(asked, { makers: [maker], strangers: [] });
    await session.send('Fetch.continueRequest', { requestId, headers });
  }

  /** A picture comes unless the hook says no. */
  async answerPicture(paused: Paused, webContentsId: number): Promise<void> {
    const { session, requestId, request, responseHeaders = [] } = paused;
    const headers = responseHeaders.map(({ name, value }) => [name, [value]]);
    const details = {
      url: request.url,
      resourceType: 'image',
      webContentsId,
      responseHeaders: Object.fromEntries(headers),
    } as const;
    const listener = this.#onReceive;
    const { cancel } = await new Promise<Answer>((resolve) =>
      listener ? listener(details, resolve) : resolve({}),
    );
    const refusal = { requestId, errorReason: 'BlockedByClient' } as const;
    if (cancel) await session.send('Fetch.failRequest', refusal);
    else await session.send('Fetch.continueResponse', { requestId });
  }

  /** What a request is to carry in place of its headers, if anything. */
  async headersFor(paused: Paused, frames: Frames) {
    const [tab, allowed] = await Promise.all([
      frames.tabAt(paused.frameId),
      this.#foreign.headersFor(paused, frames.sendersOf(paused)),
    ]);
    const { frameId, resourceType, request } = paused;
    const isVisit = resourceType === 'Document' && (tab || frames.isOwn(frameId));
    if (isVisit && /^http/.test(request.url)) sockets.noteVisit(request.url);
    const missing = tab ? await missingCookies(paused, tab) : [];
    if (missing.length === 0) return allowed;
    const headers = allowed ?? listHeaders(paused.request.headers);
    const isCookie = ({ name }: Protocol.Fetch.HeaderEntry) => name === 'Cookie';
    const sent = headers.filter(isCookie).map(({ value }) => value);
    const value = [...sent, ...missing].filter(Boolean).join('; ');
    return [...headers.filter((header) => !isCookie(header)), { name: 'Cookie', value }];
  }

  /** Lets a request or its answer go on. */
  async answer(paused: Paused, frames: Frames): Promise<void> {
    await Promise.all(this.#stored);
    const { session, requestId, frameId, responseStatusCode, responseErrorReason } = paused;
    // Failed requests simply go on: the engine reports their reason better than we could.
    if (responseErrorReason) await session.send('Fetch.continueRequest', { requestId });
    else if (responseStatusCode) {
      const holders = paused.resourceType === 'Document' && frames.holdersOf(frameId);
      if (holders && (await liftBan(paused, holders))) return;
      await session.send('Fetch.continueResponse', { requestId });
    } else {
      const headers = await this.headersFor(paused, frames);
      await session.send('Fetch.continueRequest', { requestId, headers });
    }
  }
}

/** An app's own frame stands for a browser's tab, where the engine would have taken these. */
async function takeInTab(news: Cookies, frames?: Frames): Promise<void> {
  const { session, url, frameId, isPage, cookies } = news;
  const tab = await frames?.tabAt(frameId);
  const isOwn = isPage || tab?.pages.every((page) => siteOf(page) === siteOf(url));
  if (!tab || !isOwn) return;
  const take = (text: string) => {
    const sameSite = /; *samesite=lax/i.test(text) ? 'Lax' : 'Strict';
    return session.send('Network.setCookie', { ...readCookie(text, url), sameSite });
  };
  await Promise.all(cookies.map(take));
}

/** The engine stores what we set for any server. A server may set cookies for itself and for all of its domain. */
function isAllowed({ url = '', domain }: Protocol.Network.setCookieParameters): boolean {
  const { hostname } = new URL(url);
  return !domain || `.${hostname}`.endsWith(`.${domain.replace(/^\./, '').toLowerCase()}`);
}

/**
 * Without a word on other sites, which the engine takes for leave to go everywhere: it is told so at its start, and wants
 * no https for it.
 */
function readCookie(text: string, url: string): Protocol.Network.setCookieParameters {
  const [pair = '', ...rest] = text.split(';');
  const split = pair.indexOf('=');
  const attributes = new Map(
    rest.map((item) => {
      const [name = '', ...value] = item.split('=');
      return [name.trim().toLowerCase(), value.join('=').trim()] as const;
    }),
  );
  const age = attributes.get('max-age');
  const expires = age
    ? Date.now() + Number(age) * 1000
    : Date.parse(attributes.get('expires') ?? '');
  const isSecure = attributes.has('secure');
  return {
    // A server on this machine may set secure cookies without being one.
    url: isSecure ? url.replace(/^http:/, 'https:') : url,
    name: pair.slice(0, split).trim(),
    value: pair.slice(split + 1).trim(),
    path: attributes.get('path'),
    domain: attributes.get('domain'),
    secure: isSecure,
    httpOnly: attributes.has('httponly'),
    ...(Number.isNaN(expires) ? {} : { expires: expires / 1000 }),
  };
}
