import type { Rec } from '../types';
import { inTime } from '../util/in-time';
import { isAnswered, outcomeOf } from './outcome';

const AGAIN_MS = 10_000;
const MOST_TRIES = 3;

async function succeeded(asked: Promise<Rec>): Promise<Rec> {
  const answer = await asked;
  return outcomeOf(answer) === 'done' ? answer : Promise.reject(answer);
}

/**
 * For what somebody can't go on without: asks again when no answer has come, or one that says nothing. A slow server
 * may still answer the first request. A refusal counts at once.
 */
export async function persistently(ask: () => Promise<Rec>, tries = MOST_TRIES): Promise<Rec> {
  const first = ask();
  if (tries === 1) return first;
  const early = await inTime(first, AGAIN_MS);
  if (early && isAnswered(early)) return early;
  const later = persistently(ask, tries - 1);
  return early ? later : Promise.any([first, later].map(succeeded)).catch(() => later);
}
