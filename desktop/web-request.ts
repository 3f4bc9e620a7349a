import type { Protocol } from './engine/connection';
import { unlessGone } from './engine/connection';
import type { Paused } from './engine/frames';

type Headers = Record<string, string | string[]>;
type Details = { url: string; responseHeaders: Record<string, string[]> };
type Answer = { cancel?: boolean; responseHeaders?: Headers };
type Listener = (details: Details, callback: (answer: Answer) => void) => void;

type Entry = Protocol.Fetch.HeaderEntry;

const WEB = 'http*://*';

const toEntries = (headers: Headers): Entry[] =>
  Object.entries(headers).flatMap(([name, value]) =>
    [value].flat().map((item) => ({ name, value: item })),
  );

function toLists(entries: Entry[]): Record<string, string[]> {
  const lists: Record<string, string[]> = {};
  for (const { name, value } of entries) lists[name] = [...(lists[name] ?? []), value];
  return lists;
}

/** What can bring cookies to a page of ours: all but what it fetches, which comes and goes without them. */
const WITH_COOKIES: Protocol.Network.ResourceType[] = [
  ...(['Document', 'Stylesheet', 'Script', 'Image', 'Media', 'Font', 'Ping', 'Other'] as const),
];

/** A hook on the headers of answers, for what they say of cookies. */
export class WebRequest {
  #onReceive?: Listener;
  readonly #changed: () => void;

  constructor(changed: () => void) {
    this.#changed = changed;
  }

  onHeadersReceived(listener: Listener | null): void {
    this.#onReceive = listener ?? undefined;
    this.#changed();
  }

  /**
   * Which answers are held for the host. As few as possible: an upload takes ten times as long if
   * its requests are held.
   */
  patternsFor(isOurs: boolean): Protocol.Fetch.RequestPattern[] {
    if (!this.#onReceive) return [];
    const answers = { urlPattern: WEB, requestStage: 'Response' } as const;
    return isOurs ? WITH_COOKIES.map((resourceType) => ({ ...answers, resourceType })) : [answers];
  }

  async answer(paused: Paused): Promise<void> {
    if (paused.responseStatusCode !== undefined) return this.#received(paused);
    // Failed requests simply go on: the engine reports their reason better than we could.
    const { session, requestId } = paused;
    await session.send('Fetch.continueRequest', { requestId });
  }

  async #received(paused: Paused): Promise<void> {
    const { requestId, request, responseStatusCode: responseCode, session } = paused;
    const before = paused.responseHeaders ?? [];
    const details = { url: request.url, responseHeaders: toLists(before) };
    const answer = await this.#ask(details);
    if (answer.cancel) {
      await session.send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
      return;
    }
    const after = answer.responseHeaders && toEntries(answer.responseHeaders);
    if (after) await keepChangedCookies(paused, before, after);
    const change = after && { responseCode, responseHeaders: after };
    await session.send('Fetch.continueResponse', { requestId, ...change });
  }

  #ask(details: Details): Promise<Answer> {
    const listener = this.#onReceive;
    return new Promise((resolve) => (listener ? listener(details, resolve) : resolve({})));
  }
}

const cookiesOf = (entries: Entry[]) =>
  entries.filter(({ name }) => name.toLowerCase() === 'set-cookie').map(({ value }) => value);

/** The engine has stored an answer's cookies before it asks us, so changed ones are set once more. */
async function keepChangedCookies(paused: Paused, before: Entry[], after: Entry[]): Promise<void> {
  const known = new Set(cookiesOf(before));
  for (const text of cookiesOf(after).filter((cookie) => !known.has(cookie))) {
    const cookie = readCookie(text, paused.request.url);
    // The answer goes on without a cookie that the engine doesn't take.
    await paused.session.send('Network.setCookie', cookie).catch(unlessGone);
  }
}

const SAME_SITE: Record<string, Protocol.Network.CookieSameSite> = {
  none: 'None',
  lax: 'Lax',
  strict: 'Strict',
};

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
    sameSite: SAME_SITE[attributes.get('samesite')?.toLowerCase() ?? ''],
    ...(Number.isNaN(expires) ? {} : { expires: expires / 1000 }),
  };
}
