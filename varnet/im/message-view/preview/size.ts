import type { ImageContent } from '../../../shared/messages';
import { scalingImage } from '../../../shared/shared-utils';
import type { Size } from '../../../shared/shared-utils/images';

/** The side of a picture: messages may contain anything. */
const pixels = (side: number): number => (Number.isFinite(side) && side > 0 ? side : 0);

/** The box for a picture, with its size before the picture is loaded. */
export const placeOf = (
  { width, height }: Pick<ImageContent, 'width' | 'height'>,
  largest: number,
  smallest: number,
): Size => scalingImage(pixels(width), pixels(height), largest, largest, smallest, smallest);

/** The box for a small picture; as large as allowed while the size is unknown. */
export const sizeWithin = ({ width, height }: Size, largest: number): Size =>
  placeOf({ width: pixels(width) || largest, height: pixels(height) || largest }, largest, 1);
