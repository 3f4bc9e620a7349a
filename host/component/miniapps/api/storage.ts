/*
 * Serves an app's two stores: session values kept in `sessionStorage`, and texts handed to the
 * app's own storage methods. Setting and removing session values both go through `setSession`,
 * which keeps the count in `sessionSizes` in step with the map; a change made past it would
 * falsify the limit.
 */
import { fields, idText, list } from '../../util/read';
import type { RunningMiniApp } from '../running';
import { badParams, type Handlers, requireText } from './handler';

/** In characters of JSON. The host has one memory for all apps and the client itself. */
const MOST_IN_SESSION = 20_000_000;

const sessionSizes = new WeakMap<RunningMiniApp, number>();

/**
 * `JSON.stringify` gives no text for undefined, so that case must be caught before taking a
 * length.
 */
const sizeOf = (value: unknown) => (value === undefined ? 0 : JSON.stringify(value).length);

function keyOf(value: unknown): string {
  const key = idText(value);
  if (!key) throw badParams();
  return key;
}

function setSession(app: RunningMiniApp, key: string, value?: unknown): true {
  const { sessionStorage } = app;
  // Example: "k" holding "abc" frees 1 + 5, quotes included; "abcde" needs 1 + 7, so the total
  // grows by 2.
  const freed = sessionStorage.has(key) ? key.length + sizeOf(sessionStorage.get(key)) : 0;
  const needed = value === undefined ? 0 : key.length + sizeOf(value);
  const size = (sessionSizes.get(app) ?? 0) - freed + needed;
  // Thrown before anything changes, so the old value and count stay. Removing or shrinking a value
  // passes at any size.
  if (needed > freed && size > MOST_IN_SESSION) throw new Error('storage full');
  if (value === undefined) sessionStorage.delete(key);
  else sessionStorage.set(key, value);
  sessionSizes.set(app, size);
  return true;
}

export const storage: Handlers = {
  'biz.util.getSessionStorageSync': (data, { sessionStorage }) =>
    sessionStorage.get(keyOf(list(data)[0])),

  'biz.util.setSessionStorageSync'(data, app) {
    const [key, value] = list(data);
    return setSession(app, keyOf(key), value);
  },

  'biz.util.removeSessionStorageSync': (data, app) => setSession(app, keyOf(list(data)[0])),

  'biz.util.clearSessionStorageSync'(_data, app) {
    app.sessionStorage.clear();
    // `delete` gives false if nothing was counted yet; the app gets true either way.
    return sessionSizes.delete(app) || true;
  },

  'biz.util.getStorage': (data, app) => app.getStorage(keyOf(fields(data).key)),

  'biz.util.setStorage'(given, app) {
    const { key, data } = fields(given);
    app.setStorage(keyOf(key), requireText(data));
    return { data };
  },

  'biz.util.removeStorage': (data, app) => app.removeStorage(keyOf(fields(data).key)),
};
