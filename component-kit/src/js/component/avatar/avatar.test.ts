/*
 * Checks which letters stand for a name and which colour belongs to an id.
 */
import { expect, it } from 'vitest';
import { avatarBgColor, avatarLetters } from './index';

it.each([
  ['', ''],
  ['王', '王'],
  ['李小明', '小明'],
  ['欧阳国强', '国强'],
  ['Emma Brown', 'Em'],
])('%o shows %o', (name, letters) => {
  expect(avatarLetters(name)).toBe(letters);
});

it('takes the colour of an id from the palette, or keeps a random one', () => {
  // 6 and 12 wrap round to the first colour; an empty id gets it too, since `Number('')` is 0.
  expect(['0', 6, '12', ''].map(avatarBgColor)).toEqual(Array(4).fill('#FA7976'));
  expect(avatarBgColor('5')).toBe('#FAA77D');
  // None of these gives an index into the palette: -1 stays negative under `%`, the other two
  // become NaN.
  for (const id of ['-1', undefined, 'group']) {
    expect(avatarBgColor(id)).toMatch(/^rgb\(\d+, \d+, \d+\)$/);
    expect(avatarBgColor(id)).toBe(avatarBgColor(id));
  }
});
