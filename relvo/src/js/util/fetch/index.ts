import { codeError } from '../../helpers/decorator-tool';
import type { CallHandle, Rec } from '../../types';
import { createUrl } from '../create-url';
import { isRecord } from '../is-record';
import { log } from '../log';
import { toFetch } from '../to-fetch';
import { err } from './errors';

export { err, errList, getErr, resData, type TransportFailure } from './errors';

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

export interface TransportCall {
  /** Absent before the login gave one: then the call rejects. */
  host: string | undefined;
  url?: string;
  param?: RequestParam;
  /** Label of the call in the trace. */
  explain?: string;
}

function urlJoin(host: string | undefined, url: string): string {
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

function toRequest(address: string, param: RequestParam): [string, RequestInit] {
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

function timeoutMs(timeout: RequestParam['timeout']): number | undefined {
  const ms = typeof timeout === 'string' ? Number.parseFloat(timeout) : timeout;
  return typeof ms === 'number' && Number.isFinite(ms) ? ms : undefined;
}

function read(answer: Response): Promise<unknown> {
  const type = answer.headers.get('content-type') ?? '';
  if (type.includes('application/json')) return answer.json();
  if (type.includes('text/html')) return answer.text();
  return answer.blob();
}

let calls = 0;

/**
 * Sends one HTTP request. Every failure of the transfer is a value; only an answer that can't be
 * read, or a call without an address, rejects.
 * The trace names calls by number and label only, since addresses and bodies carry the token.
 */
export function fetchParam({
  host,
  url = '',
  param = {},
  explain = '',
}: TransportCall): CallHandle<unknown> {
  calls += 1;
  const label = `${calls} ${explain}`;
  const transfer = new AbortController();
  let giveUp = (_code: string) => {};

  const outcome = new Promise<unknown>((resolve) => {
    const [address, init] = toRequest(urlJoin(host, url), param);
    let timer: ReturnType<typeof setTimeout> | undefined;
    const settle = (value: unknown) => {
      clearTimeout(timer);
      resolve(value);
    };
    giveUp = (code) => settle(err(code));
    const ms = timeoutMs(param.timeout);
    if (ms !== undefined) timer = setTimeout(giveUp, ms, '-5');

    log('fetch请求', label, 'sent');
    fetch(address, { ...init, signal: transfer.signal }).then(
      (answer) => {
        log('fetch请求', label, answer.status);
        settle(answer.ok ? read(answer) : err(answer.status));
      },
      () => {
        log('fetch请求', label, 'failed');
        giveUp('-3');
      },
    );
  });

  return Object.assign(outcome, {
    abort(reason = '') {
      log('fetch请求', label, 'aborted', reason);
      giveUp('-9');
      transfer.abort();
    },
  });
}

/** The call for those who expect a record: any other answer, or none that can be read, is a failure. */
export function recordOf(
  call: CallHandle<unknown>,
  read = (content: unknown): unknown => content,
): CallHandle {
  const answer = call.then(read).then(
    (content): Rec => (isRecord(content) ? content : codeError()),
    () => codeError(),
  );
  return Object.assign(answer, { abort: call.abort });
}
