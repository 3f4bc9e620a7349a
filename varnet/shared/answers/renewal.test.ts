// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Rec } from '../values/read';
import { overdue } from './overdue';
import { renewal } from './renewal';

const MINUTE = 60_000;
const OK = { err_code: '0' };
/**
 * Counts as lost, so `now` puts the request on the overdue row. The refusal below counts as an
 * answer and stays off it.
 */
const SILENCE = { err_code: '-5' };
const REFUSAL = { err_code: '10001002' };

/**
 * One resolver for each request that the default mock has taken, in order. A request stays open
 * until the test calls its resolver, so a test decides when the server answers.
 */
let answers: ((answer: Rec) => void)[];
const ask = vi.fn(() => new Promise<Rec>((resolve) => answers.push(resolve)));

/** Data that has been here since the login. */
async function known(options?: Parameters<typeof renewal>[2]) {
  const names = renewal('names', ask, options);
  // This one answer bypasses `answers`, and the calls are cleared afterwards. So `answers[0]` and
  // the call counts in a test start with the first request after the login.
  ask.mockResolvedValueOnce(OK);
  await names.now();
  ask.mockClear();
  return names;
}

beforeEach(() => {
  vi.useFakeTimers();
  answers = [];
  ask.mockClear();
});
afterEach(() => {
  // The overdue row is shared by the whole module, so a failed request would reach into the next
  // test. It is emptied while the fake clock still runs, because its timer belongs to that clock.
  overdue.clear();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test('what nobody looks at is asked for once, within a minute, and not in the first seconds', async () => {
  const names = await known();
  expect(await names.now()).toEqual(OK);
  names.soon();
  // The random moment lies between 5 and 60 seconds. After 4 seconds it can't have come, and after
  // 64 it must have.
  await vi.advanceTimersByTimeAsync(4000);
  expect(ask).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(ask).toHaveBeenCalledOnce();
  answers[0]?.(OK);
  expect(await names.now()).toEqual(OK);
  await vi.advanceTimersByTimeAsync(2 * MINUTE);
  expect(ask).toHaveBeenCalledOnce();
});

test('what nobody has needed since the login waits until somebody does', async () => {
  const names = renewal('names', ask);
  names.soon();
  await vi.advanceTimersByTimeAsync(2 * MINUTE);
  expect(ask).not.toHaveBeenCalled();
  names.show();
  // No time has to pass: `now` runs up to its first `await` at once, and `ask` is called before
  // that.
  expect(ask).toHaveBeenCalledOnce();
});

test('who opens it, or is about to change it, gets the newest, by one request for all', async () => {
  const names = await known();
  names.soon();
  // Both calls and `show` find the same open task and share its request. The first also stops the
  // timer that `soon` has set, so nothing follows two minutes later.
  const both = [names.now(), names.now()];
  names.show();
  answers[0]?.(OK);
  expect(await Promise.all(both)).toEqual([OK, OK]);
  await vi.advanceTimersByTimeAsync(2 * MINUTE);
  expect(ask).toHaveBeenCalledOnce();
});

test('what is on the screen comes at once, until it is closed', async () => {
  const names = await known();
  const hide = names.show();
  expect(ask).not.toHaveBeenCalled();
  names.soon();
  expect(ask).toHaveBeenCalledOnce();
  answers[0]?.(OK);
  hide();
  // With no viewer left, `soon` only sets a timer. The clock stands still here, so the count stays
  // at one.
  names.soon();
  expect(ask).toHaveBeenCalledOnce();
});

test('what all clients have on the screen comes within ten seconds, to each at another moment', async () => {
  for (const [random, moment] of [
    [0.1, 1000],
    [0.9, 9000],
  ] as const) {
    const names = await known({ isInView: true });
    // The range in view is 0 to 10,000 ms, so 0.1 gives 1000 and 0.9 gives 9000. The value holds
    // for one call only, the one that `soon` makes.
    vi.spyOn(Math, 'random').mockReturnValueOnce(random);
    names.soon();
    await vi.advanceTimersByTimeAsync(moment - 1);
    expect(ask).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(ask).toHaveBeenCalledOnce();
  }
});

test.each([
  ['is asked for until the server has answered', SILENCE, 2],
  ['isn’t asked for again when the server has refused it', REFUSAL, 1],
])('what failed at the login %s, and before each change', async (_, failure, requests) => {
  const names = renewal('names', ask);
  const first = names.now();
  answers[0]?.(failure);
  expect(await first).toEqual(failure);
  // Whoever looks at it doesn't ask at once.
  names.show();
  expect(ask).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(ask).toHaveBeenCalledTimes(requests);
  // After silence the row has asked a second time, and this fails that request as well. After a
  // refusal there is no second request, and the line does nothing.
  answers[1]?.(failure);
  await vi.advanceTimersByTimeAsync(0);
  const beforeChange = names.now();
  answers.at(-1)?.(OK);
  expect(await beforeChange).toEqual(OK);
  // The success has taken the entry off the row, so even an hour brings no further request.
  await vi.advanceTimersByTimeAsync(60 * MINUTE);
  expect(ask).toHaveBeenCalledTimes(requests + 1);
});

test('an answer from before another broken line isn’t the newest', async () => {
  const names = await known();
  names.soon();
  const first = names.now();
  // Replaces the task while its request is still open. The answer then reaches its caller but
  // doesn't complete the new task, whose own timer asks the second time.
  names.soon();
  answers[0]?.(OK);
  await first;
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(ask).toHaveBeenCalledTimes(2);
});

test('who can do with what is here waits for the newest only for a moment, once after each break', async () => {
  const names = await known();
  await names.inTime();
  expect(ask).not.toHaveBeenCalled();
  for (const breaks of [1, 2]) {
    names.doubt();
    const goOn = vi.fn();
    void names.inTime().then(goOn);
    await vi.advanceTimersByTimeAsync(2000);
    expect(goOn).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(2000);
    expect(goOn).toHaveBeenCalled();
    // The patience of 3 seconds has run out for this break, so this returns at once and asks
    // nothing, although the request is still open.
    await names.inTime();
    expect(ask).toHaveBeenCalledTimes(breaks);
  }
  names.doubt();
  const soon = names.inTime();
  // An answer ends the wait by itself: the fake clock isn't moved here, so the time limit can't be
  // what resolves it.
  answers.at(-1)?.(OK);
  await soon;
});

test('a logout ends what waits, and what the next user gets is asked for anew', async () => {
  const names = await known();
  names.soon();
  names.stop();
  await vi.advanceTimersByTimeAsync(2 * MINUTE);
  expect(ask).not.toHaveBeenCalled();
  // Without the logout this would return the success kept here. `stop` has made the data due
  // again, so a request is made.
  void names.now();
  expect(ask).toHaveBeenCalledOnce();
});
