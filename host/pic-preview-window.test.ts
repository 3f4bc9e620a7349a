/*
 * Checks that the window size leaves room for the tool bar, shrinks to the work area and never
 * falls below the usual size.
 */
import { expect, test } from 'vitest';
import { fakeMain } from './fakes';
import { picWindowSize } from './pic-preview-window';

/** On a display with a work area of 1440 by 860. */
const main = fakeMain({
  mainWindow: { getBounds: () => ({ x: 0, y: 0, width: 800, height: 600 }) },
});

// Each row gives the picture's size, then the window's. The wide one needs 1200 + 42 = 1242 in
// height, halved along with its width to 621.
test.each([
  ['one that fits has its room and the tool bar', [1000, 700], [1000, 742]],
  ['a small one gets a window of the usual size', [80, 60], [800, 600]],
  ['a wide one gets the whole width', [2880, 1200], [1440, 621]],
  ['a high one gets the whole height', [3000, 4000], [800, 860]],
  ['one of unknown size gets the usual window', [0, 700], [800, 600]],
])('%s', (_, [width = 0, height = 0], [wide, high]) => {
  expect(picWindowSize(main, width, height)).toEqual({ width: wide, height: high });
});
