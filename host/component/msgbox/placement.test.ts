import type { Display } from 'electron';
import { expect, test } from 'vitest';
import { boxHeight, boxPlace } from './placement';

const size = { width: 1440, height: 900 };
const box = { width: 300, height: 392 };

test.each([
  ['below', { x: 0, y: 0, width: 1440, height: 860 }, { x: 1201, y: 880 }, { x: 1051, y: 468 }],
  ['above', { x: 0, y: 40, width: 1440, height: 860 }, { x: 1200, y: 20 }, { x: 1050, y: 40 }],
  ['on the left', { x: 60, y: 0, width: 1380, height: 900 }, { x: 30, y: 300 }, { x: 60, y: 104 }],
  // Near the bottom it keeps off the corner.
  [
    'on the right',
    { x: 0, y: 0, width: 1380, height: 900 },
    { x: 1410, y: 850 },
    { x: 1080, y: 498 },
  ],
])('with the taskbar %s the box stands beside it', (_, workArea, anchor, place) => {
  expect(boxPlace(anchor, box, { size, workArea } as Display)).toEqual(place);
});

test('the box grows with its rows until the list scrolls', () => {
  expect([1, 2, 5, 6, 40].map(boxHeight)).toEqual([140, 203, 392, 390, 390]);
});
