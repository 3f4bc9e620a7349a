/*
 * Checks that fractions are dropped and that hours stop at 99.
 */
import { expect, test } from 'vitest';
import { cumulationTimer } from './duration';

test.each([
  [3725.9, '01:02:05'],
  [360_000, '99:00:00'],
])('%d seconds are %s', (seconds, expected) => {
  expect(Object.values(cumulationTimer(seconds)).join(':')).toBe(expected);
});
