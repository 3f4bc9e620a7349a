import { Const } from '../../api/const';
import type { Fields } from '../../api/endpoints';
import { type Callback, type Callbacks, monitor } from '../../api/monitor';
import { call } from '../call';
import { fetchParam } from '../fetch';
import { err } from '../fetch/errors';
import { type Description, getConfig } from './description';

/** What callers may leave out: without data, the callbacks begin at once. */
type Arguments =
  | [data?: Fields, success?: Callback, fail?: Callback, complete?: Callback]
  | [success: Callback, fail?: Callback, complete?: Callback];

const isWithoutData = (given: Arguments): given is [Callback, Callback?, Callback?] =>
  typeof given[0] === 'function';

function send({ type, data, timeout, host, pathname, ...options }: Description): Promise<unknown> {
  const method = String(type).toUpperCase();
  const param = { ...options, method, body: data, timeout };
  return fetchParam(host, pathname, param, options.apiName);
}

/**
 * Asks an endpoint by its key. Whatever the transfer met is a result like the server's own answers;
 * only an answer that can't be read is a failure.
 */
export async function ajax(key: string, ...given: Arguments): Promise<unknown> {
  const [data, success, fail, complete] = isWithoutData(given) ? [{}, ...given] : given;
  // Only the listeners of this moment hear of this request.
  const own: Partial<Callbacks> = { success, fail, complete };
  const listeners: Partial<Callbacks>[] = [own, ...monitor.of(key)];

  let description: Description;
  try {
    description = await getConfig(key, data);
  } catch (reason) {
    console.warn(reason);
    return err(-7);
  }
  const tell = (kind: 'success' | 'fail', outcome: unknown) => {
    for (const listener of listeners) call(listener[kind], outcome, description);
    for (const listener of listeners) call(listener.complete, outcome, description);
  };
  let result: unknown;
  try {
    result = await send(description);
  } catch (failure) {
    tell('fail', failure);
    throw failure;
  }
  tell('success', result);
  call(Const.fetchCb, result);
  return result;
}
