import { serverTime } from '../page';

declare global {
  /** The page's, since each bundle has its own copy of this file and the server drops repeated ids. */
  var _cliIdCounter: number | undefined;
}

/** Client id of a new message: milliseconds, and three digits that tell apart what one of them holds. */
export function getCliId(): string {
  const counter = ((globalThis._cliIdCounter ?? 0) + 1) % 1000;
  globalThis._cliIdCounter = counter;
  return `${Date.now()}${String(counter).padStart(3, '0')}`;
}

/** Seconds by the server's clock, or by ours until the server's is known. */
export const getCurrTs = (): number => serverTime() || Math.round(Date.now() / 1000);
