import { promiseClass } from 'relvo/promise-class';
import { type RequestParam, toRequest, urlJoin } from 'relvo/request';
import { log } from '../debug';
import { importModule, page } from '../page';
import { err } from './errors';

/** A page without an HTTP client of its own gets one as a module. */
const client: Promise<unknown> | undefined = 'fetch' in page ? undefined : importModule('fetch');
client?.catch(() => {}); // each request tells it

interface Param extends Omit<RequestParam, 'timeout'> {
  timeout?: unknown;
}

/** The caller can stop waiting for the answer, but the request is still sent. */
type Outcome = Promise<unknown> & { abort(reason?: string): void };

type Note = (step: string, ...about: unknown[]) => void;

async function send(address: string, init: RequestInit, note: Note): Promise<unknown> {
  let answer: Response;
  try {
    await client;
    answer = await page.fetch(address, init);
  } catch (error) {
    note('错误', String(error), error);
    return err(-3);
  }
  // Status 0 is an answer that the page may not see.
  if (!answer.ok) return err(answer.status || -3);
  const type = answer.headers.get('content-type');
  if (!type) return err(-3);
  if (type.includes('application/json')) return answer.json();
  if (type.includes('text/html')) return answer.text();
  // Some services send their records as plain text.
  return type.includes('text/plain') ? answer.json() : answer.blob();
}

/** A timer that is to wait longer fires at once. */
const LONGEST_MS = 2 ** 31 - 1;

function milliseconds(timeout: unknown): number | undefined {
  const ms = timeout === false ? Number.NaN : Number(timeout);
  return ms <= LONGEST_MS ? ms : undefined;
}

let requests = 0;

/**
 * Sends one HTTP request; `explain` names it in the log. Failures of the transfer are answers like any
 * other. It only fails with an answer that can't be read.
 */
export function fetchParam(host: string, url: string, param: Param, explain: string): Outcome {
  const { timeout, ...options } = param;
  const number = requests;
  requests += 1;
  const note: Note = (step, ...about) =>
    log([step, number, ...about, ['请求参数:', param.body ?? '']], 'fetch请求');

  const { promise, resolve, reject } = promiseClass<unknown>();
  const outcome = Object.assign(promise, {
    abort(reason = '') {
      note('abort中断', reason);
      resolve(err(-6));
    },
  });
  if (page.navigator?.onLine === false) {
    resolve(err(-8));
    return outcome;
  }

  const [address, init] = toRequest(urlJoin(host, url), options);
  note('请求', explain, address, { ...init, body: undefined });

  const ms = milliseconds(timeout);
  const timer =
    ms !== undefined &&
    setTimeout(() => {
      note('超时', ms);
      resolve(err(-5));
    }, ms);
  const stop = () => {
    if (timer) clearTimeout(timer);
  };
  promise.then((result) => {
    stop();
    if (Object(result).err_code !== '-5') note('回调', result);
  }, stop);

  send(address, init, note).then(resolve, reject);
  return outcome;
}
