export interface Place {
  top: number;
  left: number;
}

interface BoxSize {
  width: number;
  height: number;
}

/** Pixels that stay free between a menu and the edges of the page. */
const EDGE = 3;

/** Where a menu opened at a point stands: it flips up or to the left where it would leave the page. */
export function placeMenu(point: Place, menu: BoxSize, page: BoxSize, topVDiff = 0): Place {
  const isTooLow = point.top + menu.height > page.height - EDGE;
  const isTooWide = point.left + menu.width > page.width - EDGE;
  return {
    top: Math.max(EDGE, isTooLow ? point.top - menu.height + topVDiff : point.top),
    left: Math.max(EDGE, isTooWide ? point.left - menu.width : point.left),
  };
}
