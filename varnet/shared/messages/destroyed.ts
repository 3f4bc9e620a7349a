import { local } from '../page/storage';
import type { MessageBody } from '../types';
import { number, record } from '../values/read';
import { firstItem } from './items';

/** What the server puts in the place of a message that an administrator has destroyed. Nobody sees it. */
export const isDestroyMsg = (body: MessageBody): boolean =>
  record(firstItem(body, 'tips').content).event === 'adminDestroyMsg';

export const isHideDestroyMsg = (body: MessageBody, _minTime?: number): boolean =>
  isDestroyMsg(body);

const KEY = 'showDestroyMinTs';
const HALF_A_DAY_S = 43_200;

const now = (): number => Math.round(Date.now() / 1000);

/**
 * The time in seconds from which destroyed messages could be shown. It is kept up to date, but no
 * code uses it yet.
 */
let minTime = Math.max(number(local.get(KEY)), now() - HALF_A_DAY_S);

export function getLocalDestroyMinTs(time = minTime): number {
  minTime = Math.max(number(local.get(KEY)), time);
  return minTime;
}

export function setLocalDestroyMinTs(): void {
  minTime = now();
  local.set(KEY, minTime);
}
