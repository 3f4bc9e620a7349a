function decode(value: string): string {
  try {
    return decodeURIComponent(value.replaceAll('+', ' '));
  } catch {
    return value; // a broken address must not keep the page from loading
  }
}

/** The parameters after the "?" of an address; with `hashAsQuery` also those after its "#". */
export function getParam(address: unknown, hashAsQuery = false): Record<string, string> {
  let text = String(address);
  if (hashAsQuery) {
    if (!text.includes('?')) text = text.replace('#', '?');
    text = text.replaceAll('#', '&');
  }
  const start = text.indexOf('?');
  if (start < 0) return {};
  const query = text.slice(start + 1).split('#', 1)[0] ?? '';
  const params: [string, string][] = [];
  for (const piece of query.split('&')) {
    const at = piece.indexOf('=');
    if (at > 0) params.push([piece.slice(0, at), decode(piece.slice(at + 1))]);
  }
  return Object.fromEntries(params);
}

function stringify(params: Record<string, unknown>): string {
  const texts = Object.entries(params)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => [name, String(value ?? '')]);
  // It also takes half letters, which encodeURIComponent refuses.
  return new URLSearchParams(texts).toString().replaceAll('+', '%20');
}

/** Puts parameters in front of those that an address has. Without an address, the query alone. */
export function addUrlQuery(params: Record<string, unknown>, address?: string): string {
  const query = stringify(params);
  if (typeof address !== 'string') return query;
  const hashAt = address.indexOf('#');
  const base = hashAt < 0 ? address : address.slice(0, hashAt);
  const hash = hashAt < 0 ? '' : address.slice(hashAt);
  const queryAt = base.indexOf('?');
  if (queryAt < 0) return `${base}?${query}${hash}`;
  const rest = base.slice(queryAt + 1);
  return `${base.slice(0, queryAt + 1)}${query}${rest && `&${rest}`}${hash}`;
}

declare global {
  var _zx_debug: string | undefined;
}

const own = getParam(globalThis.location?.href ?? '');
const debug = own.debug || globalThis._zx_debug;

/** The parameters with which this page was opened. */
export const pageParams: Readonly<Record<string, string>> = debug ? { ...own, debug } : own;

/** The content folder: on the server that the page came from, or beside the page's own folder. */
export const cdnHost = globalThis.location?.host ? `${location.origin}/fed/web-cdn` : '../cdn';

/** A promise that is settled from outside. */
export class Deferred<Value = void> {
  readonly promise: Promise<Value>;
  resolve!: (value: Value | PromiseLike<Value>) => void;
  reject!: (reason?: unknown) => void;

  constructor() {
    this.promise = new Promise((resolve, reject) => {
      this.resolve = resolve;
      this.reject = reject;
    });
  }
}
