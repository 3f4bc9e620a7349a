import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renewal } from './renewal';

const MINUTE = 60_000;

let answers: ((isNewest: boolean) => void)[];
const ask = vi.fn(() => new Promise<boolean>((resolve) => answers.push(resolve)));

beforeEach(() => {
  vi.useFakeTimers();
  answers = [];
  ask.mockClear();
});
afterEach(() => {
  vi.useRealTimers();
});

test('what nobody looks at is asked for once, within a minute, and not in the first seconds', async () => {
  const names = renewal(ask);
  expect(await names.now()).toBe(true);
  names.soon();
  await vi.advanceTimersByTimeAsync(4000);
  expect(ask).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(ask).toHaveBeenCalledOnce();
  answers[0]?.(true);
  expect(await names.now()).toBe(true);
  await vi.advanceTimersByTimeAsync(2 * MINUTE);
  expect(ask).toHaveBeenCalledOnce();
});

test('who opens it, or is about to change it, gets the newest, by one request for all', async () => {
  const names = renewal(ask);
  names.soon();
  const both = [names.now(), names.now()];
  names.show();
  answers[0]?.(true);
  expect(await Promise.all(both)).toEqual([true, true]);
  await vi.advanceTimersByTimeAsync(2 * MINUTE);
  expect(ask).toHaveBeenCalledOnce();
});

test('what is on the screen comes at once, until it is closed', async () => {
  const names = renewal(ask);
  const hide = names.show();
  expect(ask).not.toHaveBeenCalled();
  names.soon();
  expect(ask).toHaveBeenCalledOnce();
  answers[0]?.(true);
  hide();
  names.soon();
  expect(ask).toHaveBeenCalledOnce();
});

test('what all clients have on the screen comes within ten seconds, to each at another moment', async () => {
  for (const [random, moment] of [
    [0.1, 1000],
    [0.9, 9000],
  ] as const) {
    ask.mockClear();
    vi.spyOn(Math, 'random').mockReturnValueOnce(random);
    renewal(ask, { isInView: true }).soon();
    await vi.advanceTimersByTimeAsync(moment - 1);
    expect(ask).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(ask).toHaveBeenCalledOnce();
  }
});

test('what failed is asked for again by the next who needs it', async () => {
  const names = renewal(ask);
  names.soon();
  const first = names.now();
  answers[0]?.(false);
  expect(await first).toBe(false);
  const second = names.now();
  answers[1]?.(true);
  expect(await second).toBe(true);
});

test('an answer from before another broken line isn’t the newest', async () => {
  const names = renewal(ask);
  names.soon();
  const first = names.now();
  names.soon();
  answers[0]?.(true);
  await first;
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(ask).toHaveBeenCalledTimes(2);
});

test('a logout ends what waits', async () => {
  const names = renewal(ask);
  names.soon();
  names.stop();
  await vi.advanceTimersByTimeAsync(2 * MINUTE);
  expect(ask).not.toHaveBeenCalled();
});
