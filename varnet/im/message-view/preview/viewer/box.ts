import type { Size } from '../../../../shared/shared-utils/images';

/** Where the picture lies on the page. */
interface Box extends Size {
  left: number;
  top: number;
}

interface Point {
  x: number;
  y: number;
}

const STEP = 1.15;
const SMALLEST = 10;
const LARGEST = 25;
/** So much of the picture always stays on the page. */
const LEFT_OVER = 10;

export const centred = ({ width, height }: Size, page: Size): Box => ({
  width,
  height,
  left: (page.width - width) / 2,
  top: (page.height - height) / 2,
});

/** One step larger or smaller; what lies under the pointer stays there. */
export function zoomed(box: Box, isLarger: boolean, { x, y }: Point, naturalWidth: number): Box {
  const factor = isLarger ? STEP : 1 / STEP;
  const width = box.width * factor;
  const height = box.height * factor;
  const isTooFar = isLarger ? width > LARGEST * naturalWidth : Math.min(width, height) <= SMALLEST;
  if (isTooFar) return box;
  return {
    width,
    height,
    left: Math.round(x - (width * (x - box.left)) / box.width),
    top: Math.round(y - (height * (y - box.top)) / box.height),
  };
}

const within = (value: number, size: number, room: number): number =>
  Math.min(room - LEFT_OVER, Math.max(LEFT_OVER - size, value));

export const moved = (box: Box, by: Point, page: Size): Box => ({
  ...box,
  left: within(box.left + by.x, box.width, page.width),
  top: within(box.top + by.y, box.height, page.height),
});
