import type { Protocol } from './engine/connection';
import type { Paused } from './engine/frames';

/** What a page wants a new window for, and what a form of its sends there. */
export type Opened = { url: string } & Partial<
  Pick<Electron.HandlerDetails, 'referrer' | 'postBody'>
>;

const headerOf = ({ headers }: Protocol.Network.Request, name: string): string =>
  Object.entries(headers).find(([key]) => key.toLowerCase() === name)?.[1] ?? '';

export function readOpened(request: Protocol.Network.Request): Opened {
  const url = request.url + (request.urlFragment ?? '');
  if (request.method !== 'POST') return { url };
  const bytes = (request.postDataEntries ?? []).map((entry) =>
    Buffer.from(entry.bytes ?? '', 'base64'),
  );
  return {
    url,
    // The engine itself says whose form it is.
    referrer: { url: headerOf(request, 'origin'), policy: 'strict-origin-when-cross-origin' },
    postBody: {
      contentType: headerOf(request, 'content-type'),
      data: [{ type: 'rawData', bytes: Buffer.concat(bytes) }],
    },
  };
}

/** What a request is to carry in place of its headers, if anything. */
export type Filter = (paused: Paused) => Promise<Protocol.Fetch.HeaderEntry[] | undefined>;

/** Sends a form in place of the plain request for its address. */
export async function sendForm(
  paused: Paused,
  form: Electron.LoadURLOptions,
  filter: Filter,
): Promise<void> {
  const { session, requestId, request } = paused;
  const parts = (form.postData ?? []).flatMap((part) => ('bytes' in part ? [part.bytes] : []));
  const added = (form.extraHeaders ?? '').split('\n').map((line) => {
    const [name = '', ...value] = line.split(':');
    return [name.trim(), value.join(':').trim()] as const;
  });
  const headers = { ...request.headers, ...Object.fromEntries(added.filter(([name]) => name)) };
  const posted = { ...paused, request: { ...request, method: 'POST', headers } };
  await session.send('Fetch.continueRequest', {
    requestId,
    method: 'POST',
    postData: Buffer.concat(parts).toString('base64'),
    headers:
      (await filter(posted)) ?? Object.entries(headers).map(([name, value]) => ({ name, value })),
  });
}
