/*
 * Checks which questions still count in `Latest`: `use` outdates those before it, `join` leaves
 * them valid, and `stop` ends them all.
 */
import { expect, test } from 'vitest';
import { Latest } from './latest';

test('only the answer to the newest question counts', async () => {
  const latest = new Latest();
  const taken: string[] = [];
  const take = (answer: string) => taken.push(answer);
  const old = new Promise<string>((resolve) => setTimeout(resolve, 1, 'old'));
  // Both calls take their turn before their first `await`, so 'old' belongs to turn 1 and finds
  // turn 2 when it arrives.
  await Promise.all([latest.use(old, take), latest.use(Promise.resolve('new'), take)]);
  expect(taken).toEqual(['new']);
});

test('questions side by side count until all are given up, or the user is another', () => {
  let user = 'a';
  const latest = new Latest(() => user);
  const [one, other] = [latest.join(), latest.join()];
  expect([one(), other()]).toEqual([true, true]);
  user = 'b';
  expect([one(), latest.join()()]).toEqual([false, true]);
  user = 'a';
  // The owner is compared at each call and no change is remembered, so the question counts again.
  expect(one()).toBe(true);
  latest.stop();
  expect([one(), other(), latest.join()()]).toEqual([false, false, true]);
});
