import type { IncomingMessage } from 'node:http';
import { app } from 'electron';

export type Headers = Record<string, unknown>;

/** `_STATUS`, then every header under the name that the server wrote; of several the last one. */
export type ResponseHeaders = Record<string, string>;

/** Only printable ASCII may travel in a header; the rest goes as its percent-encoded UTF-8. */
const printable = (text: string) =>
  text.replace(/[^\x20-\x7e]+/g, (signs) =>
    [...Buffer.from(signs)]
      .map((byte) => `%${byte.toString(16).toUpperCase().padStart(2, '0')}`)
      .join(''),
  );

/**
 * The caller's headers replace ours, except for the length: with a wrong one, a server would read
 * the rest of the body as another request.
 */
export function requestHeaders(headers: Headers, body?: string | Uint8Array) {
  const all: Headers = {
    Connection: 'keep-alive',
    'User-Agent': `${app.userAgentFallback} Borvminiapp`,
    ...headers,
    ...(body !== undefined && { 'Content-Length': Buffer.byteLength(body) }),
  };
  return Object.fromEntries(
    Object.entries(all)
      .filter(([, value]) => value !== undefined)
      .map(([name, value]) => [printable(name), printable(String(value))]),
  );
}

export function readHeaders(response: IncomingMessage): ResponseHeaders {
  const { rawHeaders, statusCode, statusMessage } = response;
  const headers: [string, string][] = [['_STATUS', `${statusCode} ${statusMessage}`]];
  for (let at = 0; at + 1 < rawHeaders.length; at += 2) {
    headers.push([rawHeaders[at] ?? '', rawHeaders[at + 1] ?? '']);
  }
  return Object.fromEntries(headers);
}

/** Headers that identify the user to one host, and aren't passed on to another. */
const PERSONAL = /^(authorization|proxy-authorization|cookie|host)$/i;

export function headersFor(next: URL, last: URL, headers: Headers): Headers {
  const staysSafe = next.protocol === 'https:' || last.protocol !== 'https:';
  if (next.host === last.host && staysSafe) return headers;
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !PERSONAL.test(name)));
}
