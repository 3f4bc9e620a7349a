import { fields, isFields, text } from '../util/read';
import { getApi } from './api';
import { type ApiResult, asyncPrefix, syncPrefix } from './channels';
import { makeApiFail, makeApiSuccess } from './results';
import type { RunningMiniApp } from './running';

type App = RunningMiniApp & { isDestroyed(): boolean };

/** What the page gets at once; false if there is no such request. */
type Answer = ApiResult | Record<string, never> | false;

/** Takes a request of the app's pages: a prefix, and JSON right behind it. */
export function onPostMessage(message: string, app: App): Answer {
  const start = message.indexOf('{');
  const request = start < 0 ? undefined : parse(message.slice(start));
  const prefix = message.slice(0, start);
  if (request && prefix === syncPrefix) return onSyncMessage(request, app);
  if (request && prefix === asyncPrefix) {
    void onAsyncMessage(request, app);
    return {};
  }
  app.log(start < 0 || request ? 'unknown msg' : 'illegal json', message);
  return false;
}

function parse(json: string): object | undefined {
  try {
    return JSON.parse(json);
  } catch {
    return undefined;
  }
}

function onSyncMessage(request: object, app: App): Answer {
  app.log(request);
  const { handlerName, data } = fields(request);
  const handle = getApi(text(handlerName));
  if (!handle) {
    app.log('func not found', handlerName);
    return false;
  }
  try {
    const value = handle(data, app);
    if (!(value instanceof Promise)) return makeApiSuccess(value);
    // A synchronous call can't wait for a promise, so its result and its failure are ignored.
    value.catch(() => {});
    return makeApiSuccess({});
  } catch (error) {
    return makeApiFail({ errmsg: reasonOf(error) });
  }
}

async function onAsyncMessage(request: object, app: App): Promise<void> {
  app.log(request);
  const { handlerName, data, callbackId } = fields(request);
  const id = text(callbackId);
  const handle = getApi(text(handlerName));
  if (!handle) return replyAsyncError(app, id, `no api ${text(handlerName)}`);
  try {
    const value = await handle(data, app);
    replyAsyncSuccess(app, id, value);
  } catch (error) {
    app.log(error);
    replyAsyncError(app, id, error);
  }
}

const replyAsyncSuccess = (app: App, responseId: string, value: unknown): void =>
  replyAsyncMessage(app, responseId, makeApiSuccess(value));

/** What is known of a failure reaches the page: of a server's its status, of the disk's its code. */
function replyAsyncError(app: App, responseId: string, failure: unknown): void {
  const answer = makeApiFail({ errmsg: reasonOf(failure) });
  replyAsyncMessage(app, responseId, isFields(failure) ? { ...answer, ...failure } : answer);
}

function replyAsyncMessage(app: App, responseId: string, responseData: ApiResult): void {
  if (app.isDestroyed()) return;
  app.log({ responseId, responseData });
  app.sendToWeb('asyncQueue', { responseId, responseData });
}

const reasonOf = (failure: unknown) => (failure instanceof Error ? failure.message : text(failure));
