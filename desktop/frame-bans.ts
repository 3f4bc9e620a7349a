import { type Session, unlessGone } from './engine/connection';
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
/** The engine ends, with all windows, at a message of 100 MiB, and a body grows by a third in it. */
const MOST_BYTES = 70_000_000;
const PIECE = 10_000_000;

/** Whether an answer is a page that can be made anew. */
function isPage({ responseStatusCode: status = 0, responseHeaders = [] }: Paused): boolean {
  const read = (wanted: string) =>
    responseHeaders.find(({ name }) => name.toLowerCase() === wanted)?.value ?? '';
  const isAnswer = status >= 200 && !(status >= 300 && status < 400);
  const isFile = /^\s*attachment/i.test(read('content-disposition'));
  const isSmall = Number(read('content-length')) < MOST_BYTES;
  return isAnswer && isSmall && !isFile && SHOWN.test(read('content-type') || 'text/html');
}

/** The whole of an answer's body, unless that is too large: a few bytes can unpack to more than any memory holds. */
async function readBody(session: Session, handle: string): Promise<Buffer | undefined> {
  const pieces: Buffer[] = [];
  let length = 0;
  let isWhole = false;
  while (!isWhole && length < MOST_BYTES) {
    const { data, base64Encoded, eof } = await session.send('IO.read', { handle, size: PIECE });
    const piece = Buffer.from(data, base64Encoded ? 'base64' : 'utf8');
    pieces.push(piece);
    length += piece.length;
    isWhole = eof;
  }
  session.send('IO.close', { handle }).catch(unlessGone);
  return isWhole ? Buffer.concat(pieces) : undefined;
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
  const taken = await session
    .send('Fetch.takeResponseBodyAsStream', { requestId })
    .catch(() => undefined);
  if (!taken) return false;
  const body = await readBody(session, taken.stream).catch(() => undefined);
  if (!body) {
    // From here on it can't go on as it is. The engine shows the same as for the ban.
    await session.send('Fetch.failRequest', { requestId, errorReason: 'BlockedByResponse' });
    return true;
  }
  await session.send('Fetch.fulfillRequest', {
    requestId,
    responseCode,
    responsePhrase: responseStatusText || undefined,
    responseHeaders,
    body: body.toString('base64'),
  });
  return true;
}
