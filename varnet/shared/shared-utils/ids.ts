import { serverTime } from '../page';

let counter = 0;

/** Client id of a new message: milliseconds, and three digits that tell apart what one of them holds. */
export function getCliId(): string {
  counter = (counter + 1) % 1000;
  return `${Date.now()}${String(counter).padStart(3, '0')}`;
}

/** Seconds by the server's clock, or by ours until the server's is known. */
export const getCurrTs = (): number => serverTime() || Math.round(Date.now() / 1000);
