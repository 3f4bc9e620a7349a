import type { Protocol } from './engine/connection';
import { unlessGone } from './engine/connection';
import type { Paused } from './engine/frames';

type Listener<Headers, Answer> = (
  details: Headers & { url: string },
  callback: (answer: Answer) => void,
) => void;

type RequestHeaders = { requestHeaders: Record<string, string> };
type ResponseHeaders = { responseHeaders: Record<string, string[]> };
type RequestAnswer = { cancel?: boolean; requestHeaders?: Record<string, string | string[]> };
type ResponseAnswer = { cancel?: boolean; responseHeaders?: Record<string, string | string[]> };

type Entry = Protocol.Fetch.HeaderEntry;

const WEB = 'http*://*';

const toEntries = (headers: Record<string, string | string[]>): Entry[] =>
  Object.entries(headers).flatMap(([name, value]) =>
    [value].flat().map((item) => ({ name, value: item })),
  );

function toLists(entries: Entry[]): Record<string, string[]> {
  const lists: Record<string, string[]> = {};
  for (const { name, value } of entries) lists[name] = [...(lists[name] ?? []), value];
  return lists;
}

/** Hooks on the headers of every page's requests and answers. */
export class WebRequest {
  #onSend?: Listener<RequestHeaders, RequestAnswer>;
  #onReceive?: Listener<ResponseHeaders, ResponseAnswer>;
  readonly #changed: () => void;

  constructor(changed: () => void) {
    this.#changed = changed;
  }

  onBeforeSendHeaders(listener: Listener<RequestHeaders, RequestAnswer> | null): void {
    this.#onSend = listener ?? undefined;
    this.#changed();
  }

  onHeadersReceived(listener: Listener<ResponseHeaders, ResponseAnswer> | null): void {
    this.#onReceive = listener ?? undefined;
    this.#changed();
  }

  /** The engine holds only what a hook wants to see. */
  get patterns(): Protocol.Fetch.RequestPattern[] {
    return [
      ...(this.#onSend ? [{ urlPattern: WEB, requestStage: 'Request' } as const] : []),
      ...(this.#onReceive ? [{ urlPattern: WEB, requestStage: 'Response' } as const] : []),
    ];
  }

  async answer(paused: Paused): Promise<void> {
    const isResponse = paused.responseStatusCode !== undefined;
    if (paused.responseErrorReason) {
      // It fails as it would have by itself: we only know few of the reasons.
      const { session, requestId } = paused;
      await session.send('Fetch.continueRequest', { requestId }).catch(unlessGone);
      return;
    }
    return isResponse ? this.#received(paused) : this.#sending(paused);
  }

  async #sending(paused: Paused): Promise<void> {
    const { requestId, request, session } = paused;
    const details = { url: request.url, requestHeaders: { ...request.headers } };
    const answer = await ask(this.#onSend, details);
    if (answer.cancel) return fail(paused, 'BlockedByClient');
    const headers = answer.requestHeaders && toEntries(answer.requestHeaders);
    await session.send('Fetch.continueRequest', { requestId, headers });
  }

  async #received(paused: Paused): Promise<void> {
    const { requestId, request, responseStatusCode: responseCode, session } = paused;
    const before = paused.responseHeaders ?? [];
    const details = { url: request.url, responseHeaders: toLists(before) };
    const answer = await ask(this.#onReceive, details);
    if (answer.cancel) return fail(paused, 'BlockedByClient');
    const after = answer.responseHeaders && toEntries(answer.responseHeaders);
    if (after) await keepChangedCookies(paused, before, after);
    const change = after && { responseCode, responseHeaders: after };
    await session.send('Fetch.continueResponse', { requestId, ...change });
  }
}

function ask<Headers, Answer extends object>(
  listener: Listener<Headers, Answer> | undefined,
  details: Headers & { url: string },
): Promise<Partial<Answer>> {
  return new Promise((resolve) => (listener ? listener(details, resolve) : resolve({})));
}

async function fail(
  { requestId, session }: Paused,
  errorReason: Protocol.Network.ErrorReason,
): Promise<void> {
  await session.send('Fetch.failRequest', { requestId, errorReason }).catch(unlessGone);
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
