import type { RunningMiniApp } from '../running';

/** Answers a call of an app's page: with a value, at once or later, or by throwing the reason why not. */
export type Handler = (data: unknown, app: RunningMiniApp) => unknown;

/** By the names that the pages call. */
export type Handlers = Record<string, Handler>;

export const badParams = () => new Error('bad params');
