/*
 * Checks the date arithmetic behind the picker without rendering anything. Fixed dates go through
 * the grid, the month and year steps and the placing of the panel, and the results are compared
 * with values worked out by hand.
 */
import dayjs from 'dayjs';
import { expect, test } from 'vitest';
import {
  daysOf,
  getDateInfo,
  inMonth,
  momentOf,
  monthAfter,
  placePanel,
  yearsOf,
} from './calendar';

/**
 * Hour and minute have one digit, so the formatted results also show that the time is carried
 * along and padded.
 */
const shown = (year: number, month: number, date = 1) => ({
  year,
  month,
  date,
  hour: 9,
  minute: 7,
});
const first = (year: number, month: number) => daysOf(shown(year, month))[0]?.format('MM-DD HH:mm');

test('the first of a month stands in the column of its weekday, Monday first', () => {
  expect(first(2024, 7)).toBe('07-01 09:07'); // a Monday
  // Sunday is day 0, and (0 + 6) % 7 leaves six cells before 1 September.
  expect(first(2024, 9)).toBe('08-26 09:07'); // a Sunday
  expect(daysOf(shown(2024, 2))).toHaveLength(42);
});

test('months go on over the end of a year', () => {
  expect(monthAfter(shown(2024, 11), 1)).toEqual({ year: 2024, month: 12 });
  // 2024 * 12 + 12 - 1 + 1 is 24300, which divides into year 2025 and remainder 0, so month 1.
  expect(monthAfter(shown(2024, 12), 1)).toEqual({ year: 2025, month: 1 });
  expect(monthAfter(shown(2024, 1), -1)).toEqual({ year: 2023, month: 12 });
});

test('the 31st of a shorter month is its last day', () => {
  expect(inMonth(shown(2024, 2, 31)).date).toBe(29);
  expect(inMonth(shown(2024, 12, 31)).date).toBe(31);
});

// 2010 is 92 years after 1918, remainder 2, so its list begins two years earlier. 1910 covers a
// negative difference.
test.each([
  [2020, 2020],
  [2010, 2008],
  [1910, 1909],
])('the list of the decade of %i begins with %i', (decade, year) => {
  const years = yearsOf(decade);
  expect([years[0], years.length]).toEqual([year, 12]);
});

test('a chosen day is that day, whatever day it is today', () => {
  expect(momentOf(shown(2024, 2, 29)).format('YYYY-MM-DD HH:mm')).toBe('2024-02-29 09:07');
});

test('the panel goes where there is room for it', () => {
  const field = (top: number, left = 100) => ({ top, bottom: top + 32, left, width: 200 });
  const page = { width: 800, height: 600 };
  expect(placePanel(field(100), page)).toEqual({ top: 132, left: 100 });
  expect(placePanel(field(400), page)).toEqual({ top: 100, left: 100 });
  // The field ends at 322 and the panel would reach 622. With 290 above it there is no room
  // either, so it moves up by 22.
  expect(placePanel(field(290), page)).toEqual({ top: 300, left: 100 });
  expect(placePanel(field(100, 300), page, 'right')).toEqual({ top: 132, left: 210 });
  expect(placePanel(field(100, 700), page)).toEqual({ top: 132, left: 510 });
});

test('the parts of a time have two digits', () => {
  expect(getDateInfo(dayjs('2025-01-05T09:07'))).toEqual({
    year: 2025,
    month: '01',
    day: '05',
    week: '00',
    hour: '09',
    min: '07',
  });
});
