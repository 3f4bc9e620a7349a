/*
 * Checks which cloud is read from ids built bit by bit, and that ids of different layouts compare
 * equal when their clouds do.
 */
import { expect, it } from 'vitest';
import { geData } from '../web/data-handle/main/ge-data';
import { Cloud } from './cloud';

/**
 * Each pair is a value and the bit where it starts. Bigints keep the digits that a number above
 * 2^53 would lose.
 */
const bits = (...parts: [value: number, shift: number][]) =>
  String(parts.reduce((id, [value, shift]) => id | (BigInt(value) << BigInt(shift)), 0n));

const NORMAL_9 = bits([9, 44], [1, 36], [100, 0]);
const FLAGGED_9 = bits([1, 60], [9, 44], [1, 0]);

// Where short wins, bits 44 and 36 both lie in the short cloud field: 2^12 + 2^4 = 4112.
it.each([
  ['the highest 32-bit id', '4294967295', '0'],
  ['bit 32 alone', '4294967296', '0'],
  ['short 64-bit', bits([5, 32], [3, 28], [7, 0]), '5'],
  ['with the cloud flag', FLAGGED_9, '9'],
  ['normal', NORMAL_9, '9'],
  ['short 64-bit and normal: short wins', bits([1, 44], [1, 36], [1, 28], [1, 0]), '4112'],
  ['flagged, but without an increment', bits([1, 60], [9, 44]), '0'],
  ['all members', '18446744073709551615', '0'],
  ['nobody', '0', '0'],
  ['no id', '', '0'],
])('tells the cloud of an id: %s', (_, id, cloudId) => {
  expect(new Cloud(id).cloudId).toBe(cloudId);
  // The second look is answered from the map of known ids.
  expect(new Cloud(id).cloudId).toBe(cloudId);
});

it('compares clouds, by default with the current organisation', () => {
  expect(new Cloud(NORMAL_9).isEq(FLAGGED_9)).toBe(true);
  geData.cid = FLAGGED_9;
  expect(new Cloud(NORMAL_9).isEq()).toBe(true);
  expect(new Cloud('7').isEq()).toBe(false);
});
