export interface Size {
  width: number;
  height: number;
}

/**
 * How a picture takes the room it has: whole, as wide as the area, as high, or "init", at its natural
 * size if there is room for it. Empty is the same for a picture that may stand out below.
 */
export type FitMode = 'a' | 'w' | 'h' | 'init' | '';

export const swapped = ({ width, height }: Size): Size => ({ width: height, height: width });

/** The size in which a picture is to show, by its size as the eye sees it. */
export function fitted(picture: Size, area: Size, mode: FitMode): Size {
  const isLarger = picture.width > area.width || picture.height > area.height;
  if (!isLarger && (mode === 'init' || mode === '')) return picture;
  const wide = scaled(picture, area.width / picture.width);
  const isWhole = mode === 'a' || mode === 'init';
  return mode === 'h' || (isWhole && wide.height > area.height)
    ? scaled(picture, area.height / picture.height)
    : wide;
}

export const scaled = ({ width, height }: Size, factor: number): Size => ({
  width: width * factor,
  height: height * factor,
});
