import { expect, test } from 'vitest';
import { type FitMode, fitted } from './geometry';

const area = { width: 800, height: 600 };

test.each<[picture: [number, number], mode: FitMode, shown: [number, number]]>([
  // There is room: only a mode that the user chose enlarges.
  [[400, 200], 'init', [400, 200]],
  [[800, 600], '', [800, 600]],
  [[400, 200], 'a', [800, 400]],
  [[200, 400], 'a', [300, 600]],
  [[400, 200], 'h', [1200, 600]],
  // Larger than the area.
  [[1600, 600], 'init', [800, 300]],
  [[400, 1200], 'init', [200, 600]],
  [[400, 1200], '', [800, 2400]],
  [[400, 1200], 'w', [800, 2400]],
])('a picture of %j shows in mode "%s" as %j', ([width, height], mode, shown) => {
  const size = fitted({ width, height }, area, mode);
  expect([size.width, size.height]).toEqual(shown);
});
