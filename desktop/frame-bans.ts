import type { Paused } from './engine/frames';

/** No longer true of an answer that is made anew from its decoded body. */
const OF_BODY = ['content-encoding', 'content-length', 'transfer-encoding'];

const ANCESTORS = /^\s*frame-ancestors(?:\s|$)/i;

/** Whether one of the sources that a policy names is this page's place. */
function matches(source: string, place: URL, own: URL): boolean {
  if (source === '*') return true;
  if (source === "'self'") return place.origin === own.origin;
  if (/^https?:$/i.test(source)) return place.protocol === source.toLowerCase();
  const [, scheme, host = '', port = ''] =
    /^(?:(https?):\/\/)?([^/:]+)(?::(\d+|\*))?/i.exec(source) ?? [];
  const isHost = host.startsWith('*.')
    ? place.hostname.endsWith(host.slice(1).toLowerCase())
    : place.hostname === host.toLowerCase();
  const isScheme = place.protocol === `${scheme?.toLowerCase() ?? own.protocol.slice(0, -1)}:`;
  return isHost && isScheme && (port === '*' || place.port === port);
}

/** What is left of an answer's headers if they ban frames, and the ban meets nobody but us. */
function withoutBan(paused: Paused, holders: readonly string[]) {
  const { responseHeaders = [], request } = paused;
  const named = (wanted: string) =>
    responseHeaders.filter(({ name }) => name.toLowerCase() === wanted).map(({ value }) => value);
  const policies = named('content-security-policy').flatMap((text) => text.split(','));
  const bans = policies.flatMap((policy) => policy.split(';').filter((one) => ANCESTORS.test(one)));
  const options = named('x-frame-options').flatMap((text) => text.toLowerCase().split(','));
  if (bans.length === 0 && options.length === 0) return undefined;

  const own = new URL(request.url);
  const places = holders.map((holder) => new URL(holder));
  // A policy holds in place of the older header.
  const rules = bans.length
    ? bans.map((ban) => ban.trim().split(/\s+/).slice(1))
    : options.flatMap((option) => {
        if (option.trim() === 'sameorigin') return [["'self'"]];
        return option.trim() === 'deny' ? [[]] : [];
      });
  const isAllowed = places.every((place) =>
    rules.every((sources) => sources.some((source) => matches(source, place, own))),
  );
  if (!isAllowed) return undefined;
  return responseHeaders.flatMap(({ name, value }) => {
    const kind = name.toLowerCase();
    if (kind === 'x-frame-options' || OF_BODY.includes(kind)) return [];
    if (kind !== 'content-security-policy') return [{ name, value }];
    const rest = value
      .split(',')
      .map((policy) => policy.split(';').filter((one) => !ANCESTORS.test(one)))
      .map((parts) => parts.join(';'));
    return [{ name, value: rest.join() }];
  });
}

/** What the engine shows by itself. All else becomes a download, which no ban concerns. */
const SHOWN = /^\s*(?:text|image|audio|video)\/|[/+](?:xml|xhtml|json|pdf)\b/i;
/** More than this doesn't fit into one message to the engine. */
const MOST_BYTES = 200_000_000;

/** Whether an answer is a page that can be made anew. */
function isPage({ responseStatusCode: status = 0, responseHeaders = [] }: Paused): boolean {
  const read = (wanted: string) =>
    responseHeaders.find(({ name }) => name.toLowerCase() === wanted)?.value ?? '';
  const isAnswer = status >= 200 && !(status >= 300 && status < 400);
  const isFile = /^\s*attachment/i.test(read('content-disposition'));
  const isSmall = Number(read('content-length')) < MOST_BYTES;
  return isAnswer && isSmall && !isFile && SHOWN.test(read('content-type') || 'text/html');
}

/**
 * Many programs forbid every frame, lest a stranger's page lies around them. Ours is the window itself, and so it doesn't
 * count. The engine has read the ban before it asks us, and obeys it unless the answer is made anew; that takes the whole
 * answer. `holders` are the web pages around the frame. Answers whether it was done.
 */
export async function liftBan(paused: Paused, holders: readonly string[]): Promise<boolean> {
  const { session, requestId, responseStatusCode: responseCode = 0, responseStatusText } = paused;
  const responseHeaders = isPage(paused) && withoutBan(paused, holders);
  if (!responseHeaders) return false;
  const got = await session.send('Fetch.getResponseBody', { requestId }).catch(() => undefined);
  // An answer that breaks off goes on as it is: the engine says so better than we could.
  if (!got) return false;
  const { body, base64Encoded } = got;
  await session.send('Fetch.fulfillRequest', {
    requestId,
    responseCode,
    responsePhrase: responseStatusText || undefined,
    responseHeaders,
    body: base64Encoded ? body : Buffer.from(body).toString('base64'),
  });
  return true;
}
