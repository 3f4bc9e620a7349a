import type { RunningMiniApp } from '../running';

/** Answers a call of an app's page: with a value, at once or later, or by throwing the reason why not. */
export type Handler = (data: unknown, app: RunningMiniApp) => unknown;

/** By the names that the pages call. */
export type Handlers = Record<string, Handler>;

/** Answers a call by passing it on to the shell page. */
export const passesOn =
  (order: 'showToast' | 'navigateBack' | 'setNavigationBarTitle' | 'setBackgroundColor'): Handler =>
  (data, app) => {
    app.sendToWeb(order, data);
    return true;
  };

export const badParams = () => new Error('bad params');

/** For data that is written to a file or sent to a server as it is. */
export function requireText(data: unknown): string {
  if (typeof data !== 'string') throw new TypeError(`"data" must be text, not ${typeof data}`);
  return data;
}
