/*
 * Checks the rules that keep a date between two moments. `closed` asks `disabledTimeOf` for the
 * hours, minutes and seconds that are ruled out on a day of March 2024, and `span` shortens each
 * list to its two ends, so that the expectations read as ranges.
 */
import dayjs from 'dayjs';
import { expect, it } from 'vitest';
import { type Bounds, boundOf, disabledTimeOf, isBetweenDay, pullInside } from './bounds';

const bounds = (min?: string | number, max?: string): Bounds => ({
  min: boundOf(min),
  max: boundOf(max),
});
const at = (time: string) => dayjs(`2024-03-${time}`);

/** Writes lists of neighbours as "0-9". */
const span = (list: number[] = []) => (list.length ? `${list[0]}-${list.at(-1)}` : '');

/**
 * A function that is absent, as on a day that no bound touches, counts as an empty list and reads
 * as ''.
 */
function closed(day: string, limits: Bounds, hour: number, minute: number) {
  const { disabledHours, disabledMinutes, disabledSeconds } = disabledTimeOf(at(day), limits);
  return [disabledHours?.(), disabledMinutes?.(hour), disabledSeconds?.(hour, minute)].map(span);
}

it('closes what lies before the earliest moment, on its day', () => {
  const limits = bounds('2024-03-05 10:30:15');
  expect(closed('05', limits, 10, 30)).toEqual(['0-9', '0-29', '0-14']);
  // Hour 9 lies wholly before 10:30:15, so all its minutes and seconds are closed.
  expect(closed('05', limits, 9, 45)).toEqual(['0-9', '0-59', '0-59']);
  // Minute 31 has passed the minute of the bound, so its seconds are free again.
  expect(closed('05', limits, 10, 31)).toEqual(['0-9', '0-29', '']);
  expect(closed('05', limits, 11, 0)).toEqual(['0-9', '', '']);
  expect(closed('06', limits, 0, 0)).toEqual(['', '', '']);
  expect(closed('04', limits, 12, 0)).toEqual(['0-23', '0-59', '0-59']);
});

it('closes what lies after the latest moment, on its day', () => {
  const limits = bounds(undefined, '2024-03-05 18:00:00');
  // The bound itself stays open: 18:00:00 can be picked, 18:00:01 can't.
  expect(closed('05', limits, 18, 0)).toEqual(['19-23', '1-59', '1-59']);
  expect(closed('05', limits, 17, 59)).toEqual(['19-23', '', '']);
  // Only the day is compared, so 23:00 passes although the bound is at 18:00.
  expect(isBetweenDay(at('05 23:00'), limits)).toBe(true);
  expect(isBetweenDay(at('06'), limits)).toBe(false);
});

it('pulls a value to the bound that it has passed', () => {
  const limits = bounds('2024-03-05 09:00', '2024-03-05 17:00');
  // Both bounds lie on this day, and the earliest one makes the lists. A later time such as 18:30
  // is brought back by `pullInside`.
  expect(closed('05', limits, 18, 0)).toEqual(['0-8', '', '']);
  expect(pullInside(at('05 18:30'), limits).format('HH:mm')).toBe('17:00');
  expect(pullInside(at('05 08:00'), limits).format('HH:mm')).toBe('09:00');
  expect(pullInside(at('05 12:00'), limits).format('HH:mm')).toBe('12:00');
});

it('reads numbers as milliseconds, and 0 or nothing as no bound', () => {
  const time = at('05').valueOf();
  expect([time, String(time), at('05')].map((value) => boundOf(value)?.valueOf())).toEqual([
    time,
    time,
    time,
  ]);
  expect([0, '0', '', null, undefined].map(boundOf)).toEqual(Array(5).fill(null));
});
