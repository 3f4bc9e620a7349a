import { createUrl } from '../create-url';
import { toFetch } from '../to-fetch';

/** Options that the wrapper doesn't know go to `fetch` as they are. */
export interface RequestParam extends Omit<RequestInit, 'body' | 'signal'> {
  /** Only "POST" carries a body; any other method takes it into the query. */
  method?: string;
  /** A record, built and ready to send. */
  body?: object;
  isFormData?: boolean;
  isBodyJson?: boolean;
  /** Milliseconds until the call gives up waiting for the head of the answer. */
  timeout?: number | string | false;
}

/** The address of a request: a host without a scheme gets that of the page. */
export function urlJoin(host: string | undefined, url: string): string {
  if (!host) throw new Error('no server address');
  const path = url && `/${url}`;
  if (/^(https?:)?\/\//.test(host)) return host + path;
  const scheme = globalThis.location?.protocol ?? 'http:';
  return `${scheme === 'file:' ? 'http:' : scheme}//${host}${path}`;
}

function hasFile(value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return false;
  return value instanceof Blob || Object.values(value).some(hasFile);
}

function multipart(body: object): FormData {
  const form = new FormData();
  for (const [name, field] of Object.entries(toFetch(body))) form.append(name, field);
  return form;
}

const withType = (type: string) => ({ 'Content-Type': `${type};charset=utf-8` });

/** What `fetch` is called with. */
export function toRequest(address: string, param: RequestParam): [string, RequestInit] {
  const { body = {}, isFormData, isBodyJson, timeout: _, ...init } = param;
  if (init.method !== 'POST') return [createUrl(body, address), init];
  if (isFormData || hasFile(body)) return [address, { ...init, body: multipart(body) }];
  if (isBodyJson) {
    const headers = withType('application/json');
    return [address, { ...init, headers, body: JSON.stringify(body) }];
  }
  const headers = withType('application/x-www-form-urlencoded');
  return [address, { ...init, headers, body: createUrl(body) }];
}
