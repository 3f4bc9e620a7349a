/*
 * Checks how dates are written and read and how durations are split; the sample date is built in
 * local time, so its texts hold in every time zone.
 */
import { expect, it, vi } from 'vitest';
import { examine, getDate } from './get-date';
import { setTime } from './set-time';

const moment = new Date(2024, 0, 5, 9, 30, 7, 45);

// "y" cuts 2024 to its last digit, while "!y" never cuts. Only the first run of a letter gives
// way, so the second d stays.
it.each([
  ['_yyyyMMdd_hhmmss_SSS', '_20240105_093007_045'],
  [undefined, '2024-1-5 9:30:7.45'],
  ['y', '4'],
  ['!y', '2024'],
  ['yy/q d-d', '24/1 5-d'],
])('writes a date by the format %s', (format, text) => {
  expect(getDate(moment, format)?.fmt).toBe(text);
});

it('reads seconds, milliseconds and texts', () => {
  // Ten characters count as seconds, thirteen as milliseconds.
  expect(examine('1704447007')?.getTime()).toBe(1704447007000);
  expect(examine('1704447007045')?.getTime()).toBe(1704447007045);
  expect(examine('2024-01-05 09:30')).toEqual(new Date(2024, 0, 5, 9, 30));
});

it('refuses what is no date, with a warning', () => {
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The number 0 passes the check for empty values, but ends as an invalid date and gets the other
  // warning.
  for (const value of ['', '0', 0, 'soon', new Date(Number.NaN)]) {
    expect(examine(value)).toBeUndefined();
  }
  expect(warned.mock.calls.slice(0, 2)).toEqual([['不能为空!'], ['不能为空!']]);
  expect(warned).toHaveBeenCalledWith('日期格式错误:soon');
  expect(() => setTime('soon')).toThrow();
  warned.mockRestore();
});

it('splits a duration', () => {
  const duration = 86_400_000 + 3_600_000 + 60_000 + 1000;
  const parts = { day: '1', hour: '01', min: '01', sec: '01', base: duration };
  expect(setTime(duration)).toEqual(parts);
  expect(setTime(moment, new Date(moment.getTime() + duration))).toEqual(parts);
  // The third argument shifts the duration: -5000 + 1000 = -4000, and `sec` is written without the
  // sign.
  expect(setTime(-5000, undefined, 1000)).toMatchObject({ sec: '04', base: -4000 });
  expect(setTime(0)).toEqual({ day: '0', hour: '00', min: '00', sec: '00', base: 0 });
});
