import type { ImageContent } from '../../../shared/messages';
import { scalingImage } from '../../../shared/shared-utils';
import type { Size } from '../../../shared/shared-utils/images';

/** Messages come with any size. */
const pixels = (side: number): number => (Number.isFinite(side) && side > 0 ? side : 0);

/** The room for a picture, which is there before the picture is. */
export const placeOf = (
  { width, height }: Pick<ImageContent, 'width' | 'height'>,
  largest: number,
  smallest: number,
): Size => scalingImage(pixels(width), pixels(height), largest, largest, smallest, smallest);

/** The same for a small one, which gets all its room while nobody knows its size. */
export const sizeWithin = ({ width, height }: Size, largest: number): Size =>
  placeOf({ width: pixels(width) || largest, height: pixels(height) || largest }, largest, 1);
