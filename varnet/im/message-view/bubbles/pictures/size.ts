import type { ImageContent } from '../../../../shared/messages';
import { scalingImage } from '../../../../shared/shared-utils';

const LARGEST = 320;
const LARGEST_MOVING = 120;

const pixels = (side: number): number => (Number.isFinite(side) && side > 0 ? side : 0);

/** The room for a picture, which is there before the picture is. */
export function placeOf({ width, height }: ImageContent, isMoving: boolean, smallest: number) {
  const largest = isMoving ? LARGEST_MOVING : LARGEST;
  const [across, down] = [pixels(width), pixels(height)];
  return scalingImage(across, down, largest, largest, smallest, smallest);
}
