import { codeError } from '../../helpers/decorator-tool';
import type { CallHandle, Rec } from '../../types';
import { isRecord } from '../is-record';
import { log } from '../log';
import { err } from './errors';
import { type RequestParam, toRequest, urlJoin } from './request';

export { err, errList, getErr, resData } from './errors';
export type { RequestParam } from './request';

export interface TransportCall {
  /** Absent before the login gave one: then the call rejects. */
  host: string | undefined;
  url?: string;
  param?: RequestParam;
  /** Label of the call in the trace. */
  explain?: string;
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
