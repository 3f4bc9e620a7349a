/*
 * Checks that all session records share one server clock, which runs on elapsed time, while other
 * fields written with `setData` stay in their own copy. The first expectation needs a clock that
 * nobody has set yet, so its test must come first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { geData, InitGeData } from './index';

beforeEach(() => vi.useFakeTimers({ now: 1_700_000_000_400 }));
afterEach(() => vi.useRealTimers());

test('the server clock runs on from what the server said, for every copy alike', () => {
  expect(geData.server_time).toBe(1_700_000_000);

  const copy = new InitGeData();
  copy.setData('server_time', '100');
  vi.advanceTimersByTime(1400);
  expect(geData.server_time).toBe(101);
  // Now 1.6 s have passed, which rounds to 2.
  vi.advanceTimersByTime(200);
  expect(new InitGeData().server_time).toBe(102);
  // Somebody sets the machine's clock.
  vi.setSystemTime(1_800_000_000_000);
  expect(geData.server_time).toBe(102);
});

test('setData writes at a path, the value given at once or later', () => {
  const copy = new InitGeData();
  copy.setData('user_info.name', 'An');
  copy.setData('uid')('7');
  expect([copy.user_info, copy.uid, geData.uid]).toEqual([{ name: 'An' }, '7', '']);
});
