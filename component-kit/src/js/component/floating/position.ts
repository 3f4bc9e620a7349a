export const placementConfig = [
  'bottomLeft',
  'bottomCenter',
  'bottomRight',
  'bottomLeftEdge',
  'bottomRightEdge',
  'topLeft',
  'topCenter',
  'topRight',
  'topLeftEdge',
  'topRightEdge',
  'mouse',
] as const;

export type Placement = (typeof placementConfig)[number];

export interface Point {
  left: number;
  top: number;
}

export interface Size {
  width: number;
  height: number;
}

/** A listed name in any spelling ("bottom-right"); any other name means "bottomLeft". */
export function placementOf(name: string): Placement {
  const camel = name
    .replace(/[-_\s]+(.)/g, (_, letter: string) => letter.toUpperCase())
    .replace(/^./, (letter) => letter.toLowerCase());
  return placementConfig.find((placement) => placement === camel) ?? 'bottomLeft';
}

function beside(placement: Placement, anchor: Point & Size, { width, height }: Size): Point {
  const top = placement.startsWith('top') ? anchor.top - height : anchor.top + anchor.height;
  const right = anchor.left + anchor.width;
  if (placement.endsWith('LeftEdge')) return { top, left: anchor.left - width };
  if (placement.endsWith('RightEdge')) return { top, left: right };
  if (placement.endsWith('Right')) return { top, left: right - width };
  if (placement.endsWith('Center')) return { top, left: (anchor.left + right - width) / 2 };
  return { top, left: anchor.left };
}

/** Moves an overlay into the page. One that is too tall for it keeps its top, and doesn't fit. */
function inside(
  { left, top }: Point,
  { width, height }: Size,
  page: Size,
): Point & { fits: boolean } {
  const over = top < 0 || top + height > page.height;
  const fits = !over || height < page.height;
  return {
    fits,
    left: Math.max(0, Math.min(left, page.width - width)),
    top: over && fits ? Math.max(0, Math.min(top, page.height - height)) : top,
  };
}

/** Where an overlay of that size stands beside its anchor, within the page. */
export function place(
  placement: Placement,
  anchor: Point & Size,
  overlay: Size,
  page: Size,
): Point {
  const at = (wanted: Placement) => inside(beside(wanted, anchor, overlay), overlay, page);
  const asked = at(placement);
  const below = at('bottomCenter');
  const { left, top } = !asked.fits && below.fits ? below : asked;
  return { left, top };
}
