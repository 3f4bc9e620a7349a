// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../page/page.fake';
import { overdue } from './overdue';

const SECOND = 1000;
/**
 * The async form lets promises settle between the timers, which a pause that follows an answer
 * needs.
 */
const later = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * SECOND);

let asked: string[];
let isWell: boolean;

/** Notes who is asked for, and answers as the server does now. */
const add = (...keys: string[]): void => {
  for (const key of keys) {
    overdue.add(key, async () => {
      asked.push(key);
      // Read when the request runs, not when it is added, so a test can let the server recover in
      // between.
      return isWell;
    });
  }
};

beforeEach(() => {
  vi.useFakeTimers();
  // The pauses are spread at random. With 0 they can be told to the second.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  fakePage({ login: { uid: '1' } });
  asked = [];
  isWell = false;
});
afterEach(() => {
  overdue.clear();
  clearPage();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test('one thing is asked for at a time, after longer and longer pauses, until an answer lets the rest follow', async () => {
  add('a', 'b', 'c');
  // The pauses double from 5 s to 80 s and then stay at 150 s.
  for (const pause of [5, 10, 20, 40, 80, 150, 150]) {
    const before = asked.length;
    await later(pause - 1);
    // Nothing is asked one second before the pause ends, and exactly one request follows with its
    // last second.
    expect(asked.length).toBe(before);
    await later(1);
    expect(asked.length).toBe(before + 1);
  }
  // What was added last is asked for first, and what has failed goes behind the rest: 'c' returns
  // only after 'b' and 'a'.
  expect(asked.slice(0, 4)).toEqual(['c', 'b', 'a', 'c']);
  isWell = true;
  asked = [];
  await later(300);
  expect(asked.toSorted()).toEqual(['a', 'b', 'c']);
  await later(1000);
  // What has been answered well has left the row, so the long wait brings no further request.
  expect(asked.length).toBe(3);
});

test('no client waits for longer than five minutes, however the pauses are spread', async () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.99);
  add('a');
  // After an hour of failures the pauses have grown to their full length before the counting
  // starts.
  await later(3600);
  asked = [];
  // With no pause above 300 s, 3000 s must bring at least ten requests.
  await later(10 * 300);
  expect(asked.length).toBeGreaterThanOrEqual(10);
});

test('what somebody looks at is the next, but no earlier; what has come another way isn’t asked for', async () => {
  add('a', 'b', 'c', 'd');
  overdue.first('b');
  overdue.drop('a');
  // A key that isn't in the row is passed over and leaves the order as it is.
  overdue.first('not there');
  isWell = true;
  await later(4);
  expect(asked).toEqual([]);
  await later(1);
  // 'b' was moved to the front, 'd' and 'c' follow from the newest to the oldest, and 'a' was
  // dropped. One good answer lets the rest follow without another pause.
  expect(asked).toEqual(['b', 'd', 'c']);
});

test('what fails for hours keeps nothing else waiting, and neither does a request without an end', async () => {
  add('broken');
  await later(2000);
  // Never settles, so 'new' can only have its turn if the row stops waiting for this request.
  overdue.add('silent', () => new Promise(() => {}));
  await later(5);
  asked = [];
  isWell = true;
  add('new');
  await later(60 + 300);
  expect(asked).toEqual(['new', 'broken']);
});

test('after a break the pauses are short again', async () => {
  add('a');
  await later(2000);
  asked = [];
  // After 2000 s of failures the next pause would be 150 s. A request within 5 s shows that the
  // pauses start over.
  overdue.onReconnect();
  await later(5);
  expect(asked).toEqual(['a']);
});

test('what has failed anew while it was asked for stays, and isn’t asked for without a pause', async () => {
  isWell = true;
  const ask = vi.fn(async () => {
    // Adds the key again while its own request is running. The success that follows must not
    // remove this newer entry.
    overdue.add('a', ask);
    return true;
  });
  overdue.add('a', ask);
  await later(5);
  expect(ask).toHaveBeenCalledOnce();
  await later(5);
  expect(ask).toHaveBeenCalledTimes(2);
});

test('nothing is asked for in the name of the next user', async () => {
  add('a');
  // Added last, so it goes first and is still open when the user changes. 'a' is waiting behind it
  // and must never be sent.
  overdue.add('on its way', () => {
    asked.push('on its way');
    return new Promise(() => {});
  });
  await later(5);
  fakePage({ login: { uid: '2' } });
  add('b');
  isWell = true;
  await later(1000);
  expect(asked).toEqual(['on its way', 'b']);
});

test('what the server refuses is asked about again after the next logon, and not before', async () => {
  const answers = [{ err_code: '-5' }, { err_code: '10001002' }, { err_code: '0' }];
  const ask = vi.fn(async () => answers[ask.mock.calls.length - 1]);
  // The first request goes out at once, and the caller gets its answer even though it is lost.
  expect(await overdue.ask('a', ask)).toEqual(answers[0]);
  await later(5);
  // -5 is lost, so another try follows after 5 s. That one is refused, and time alone brings no
  // third.
  expect(ask).toHaveBeenCalledTimes(2);
  await later(2000);
  expect(ask).toHaveBeenCalledTimes(2);
  overdue.onReconnect();
  await later(5);
  // The success has taken the key out, so another logon finds nothing to ask.
  overdue.onReconnect();
  await later(2000);
  expect(ask).toHaveBeenCalledTimes(3);
});

test('all that the server has refused at the login is asked about again after the next logon', async () => {
  // A login of its own: nothing has failed in it.
  fakePage({ login: { uid: '3' } });
  const refused = ['a', 'b', 'c'];
  for (const key of refused) {
    await overdue.ask(key, async () => {
      asked.push(key);
      return { err_code: '10001002' };
    });
  }
  asked = [];
  overdue.onReconnect();
  await later(5);
  // All three come within the first 5 s, not one for each logon. The order is left open by
  // sorting.
  expect(asked.toSorted()).toEqual(refused);
});

test('all modules of the page share the row', async () => {
  vi.resetModules();
  const other = await import('./overdue');
  // The module has run twice, yet `toBe` demands the very same object: two rows would ask side by
  // side.
  expect(other.overdue).toBe(overdue);
});
