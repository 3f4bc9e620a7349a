// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../page/page.fake';
import { missing } from './missing';
import { overdue } from './overdue';

beforeEach(() => {
  vi.useFakeTimers();
  fakePage({ login: { uid: '1' } });
});
afterEach(() => {
  // The tests share one row, and what is left in it could be asked for in the next test.
  overdue.clear();
  clearPage();
  vi.useRealTimers();
});

test('one request asks for all that was left open, until each is answered', async () => {
  const answers = [['a', 'b'], ['b'], []];
  // Each answer names the ids that are still open; those it leaves out are settled.
  const ask = vi.fn(async (_: string[]) => answers.shift() ?? []);
  const people = missing('people', ask);
  people.add('a', 'b', 'c');
  people.drop('c');
  await vi.advanceTimersByTimeAsync(600_000);
  // The first answer leaves both open, the second only 'b', and the third none. After that nothing
  // is asked in the rest of the ten minutes.
  expect(ask.mock.calls).toEqual([[['a', 'b']], [['a', 'b']], [['b']]]);
  expect(people.has('b')).toBe(false);
});

test('the next user isn’t asked about whom the last one has left', async () => {
  const ask = vi.fn(async (_: string[]) => []);
  const people = missing('people', ask);
  people.add('a');
  fakePage({ login: { uid: '2' } });
  // The first `add` under another uid empties the set before it takes 'b', so 'a' is gone before
  // the request is made.
  people.add('b');
  await vi.advanceTimersByTimeAsync(600_000);
  expect(ask.mock.calls).toEqual([[['b']]]);
});
