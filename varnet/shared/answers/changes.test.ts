// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../page/page.fake';
import type { Rec } from '../values/read';
import { changes } from './changes';

const OK = { err_code: '0' };
/**
 * A negative code is lost, which starts the look-up. `NO` is a positive one outside `NOT_NOW`,
 * which ends the change at once.
 */
const LOST = { err_code: '-3' };
const NO = { err_code: '10005002' };
/** Hears successes only. */
const isDone = ({ is }: Rec) => is !== 'as before';
const lookup = { ask: async () => OK, isDone };

/** Sets who is logged in, and whether there is a line. Answers a function that brings the line back. */
function startPage({ uid = '1', isLoggedOn = true } = {}) {
  // The promise runs its function at once, so `comeBack` is already the real resolver when it is
  // returned.
  let comeBack = (): void => {};
  const back = new Promise<void>((resolve) => {
    comeBack = resolve;
  });
  // Each call of `whenLoggedOn` gets the same promise: once the line is back, later looks don't
  // wait for it again.
  fakePage({ login: { uid }, io: { login: { isLoggedOn, whenLoggedOn: () => back } as never } });
  return comeBack;
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  clearPage();
});

test('changes of one thing go out one after the other, those of others beside them', async () => {
  startPage();
  const change = changes();
  const sent: string[] = [];
  // Resolvers in the order of sending: 0 is 'muted', 1 is 'muted too' and 2 will be 'loud'.
  const answers: ((answer: Rec) => void)[] = [];
  const say = (thing: string, value: string) =>
    change(
      thing,
      () => {
        sent.push(value);
        return new Promise<Rec>((resolve) => answers.push(resolve));
      },
      lookup,
    );
  const first = say('a', 'muted');
  const last = say('a', 'loud');
  void say('b', 'muted too');
  await vi.advanceTimersByTimeAsync(0);
  // 'loud' is still held back by the open request for the same thing, while 'b' has a row of its
  // own.
  expect(sent).toEqual(['muted', 'muted too']);
  answers[0]?.(NO);
  expect(await first).toEqual(NO);
  // The next turn begins a few promise steps after the first answer. Without this pause
  // `answers[2]` wouldn't exist yet, and `last` would never settle.
  await vi.advanceTimersByTimeAsync(0);
  answers[2]?.(OK);
  expect(await last).toEqual(OK);
  expect(sent).toEqual(['muted', 'muted too', 'loud']);
});

// Each row has the answer to the change, the answers to the looks, and the code the caller gets.
// In the second row 500 is lost and so is the first look; after 2 s the second look finds success,
// which makes it '0'.
test.each([
  ['was done', LOST, [OK], '0'],
  ['was done, as another try to look tells', { err_code: '500' }, [LOST, OK], '0'],
  ['was not done', LOST, [{ ...OK, is: 'as before' }], '-3'],
  ['can’t be told', LOST, [NO], '-3'],
  ['was refused', NO, [], '10005002'],
])(
  'a change is sent once, and what came of it is looked up: it %s',
  async (_, told, found, code) => {
    const comeBack = startPage();
    const ask = vi.fn(async (): Promise<Rec> => told);
    // The running call is already counted, so the first look takes `found[0]`.
    const look = vi.fn(async (): Promise<Rec> => found[look.mock.calls.length - 1] ?? {});
    const answer = changes()('a', ask, { ask: look, isDone });
    await vi.advanceTimersByTimeAsync(60_000);
    // The line was there when the change was sent, so the look-up waits for it without a limit,
    // even for a minute.
    expect(look).not.toHaveBeenCalled();
    comeBack();
    // Leaves room for the pause of 2 s between two looks.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await answer).toMatchObject({ err_code: code });
    expect([ask, look].map(({ mock }) => mock.calls.length)).toEqual([1, found.length]);
  },
);

test('without a line the user hears soon that it failed', async () => {
  startPage({ isLoggedOn: false });
  const answer = changes()('a', async () => LOST, lookup);
  // `whenLoggedOn` never settles here, so only `COMEBACK_MS` ends the wait. Still without a line,
  // the look-up gives up and the first answer is returned.
  await vi.advanceTimersByTimeAsync(5000);
  expect(await answer).toEqual(LOST);
});

test('whoever logs in next neither sends nor hears of it, and waits for none of it', async () => {
  const comeBack = startPage();
  const change = changes();
  const told = vi.fn();
  const ask = vi.fn(async () => LOST);
  void change('a', ask, lookup).then(told);
  // Waits behind the first change, which is itself waiting for its look-up.
  void change('a', ask, lookup).then(told);
  await vi.advanceTimersByTimeAsync(0);
  startPage({ uid: '2' });
  // The look-up still holds the login it began with, so this wakes it. It finds another user and
  // neither looks nor settles.
  comeBack();
  const own = vi.fn(async () => OK);
  void change('a', own, lookup);
  // Checked without an `await`: with a new uid `inTurn` forgets the row of the last user, and the
  // request goes out within the call itself.
  expect(own).toHaveBeenCalled();
  // Longer than the 60 s that an endless task may hold up the next. The second change of the first
  // user has had its turn by then and was dropped unsent.
  await vi.advanceTimersByTimeAsync(120_000);
  expect(ask).toHaveBeenCalledOnce();
  expect(told).not.toHaveBeenCalled();
});
