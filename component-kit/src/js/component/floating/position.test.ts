/*
 * Checks the placement arithmetic with plain numbers, so no DOM is needed. The first table feeds
 * `place` an anchor and an overlay size within one fixed page and compares the resulting corner;
 * the second checks how `placementOf` reads names.
 */
import { expect, it } from 'vitest';
import { type Placement, place, placementOf } from './position';

const PAGE = { width: 1000, height: 700 };
const SMALL = { width: 120, height: 80 };
/**
 * Its right side is at left + 100 and its lower side at top + 30: for `anchor(500, 200)`, 600 and
 * 230.
 */
const anchor = (left: number, top: number) => ({ left, top, width: 100, height: 30 });

it.each<[Placement, ReturnType<typeof anchor>, typeof SMALL, [left: number, top: number]]>([
  ['bottomLeft', anchor(500, 200), SMALL, [500, 230]],
  ['bottomCenter', anchor(500, 200), SMALL, [490, 230]],
  ['bottomRight', anchor(500, 200), SMALL, [480, 230]],
  ['bottomLeftEdge', anchor(500, 200), SMALL, [380, 230]],
  ['bottomRightEdge', anchor(500, 200), SMALL, [600, 230]],
  ['topLeft', anchor(500, 200), SMALL, [500, 120]],
  ['topCenter', anchor(500, 200), SMALL, [490, 120]],
  ['topRight', anchor(500, 200), SMALL, [480, 120]],
  ['topLeftEdge', anchor(500, 200), SMALL, [380, 120]],
  ['topRightEdge', anchor(500, 200), SMALL, [600, 120]],
  // Moved into the page, never to the other side of the anchor
  ['bottomLeft', anchor(500, 650), SMALL, [500, 620]],
  ['topLeft', anchor(500, 20), SMALL, [500, 0]],
  ['bottomLeft', anchor(950, 200), SMALL, [880, 230]],
  ['bottomRight', anchor(-50, 200), SMALL, [0, 230]],
  ['bottomLeft', anchor(500, 200), { width: 1200, height: 80 }, [0, 230]],
  // Too tall for the page
  ['topRight', anchor(500, 600), { width: 120, height: 800 }, [480, -200]],
  ['bottomLeft', anchor(500, 70), { width: 120, height: 700 }, [500, 100]],
])('%s of %o with %o stands at %o', (placement, beside, overlay, [left, top]) => {
  // An overlay 700 tall doesn't fit a page of 700, since the height must be smaller: below
  // `anchor(500, 70)` it keeps top 100. `toEqual` also fails if the internal `fits` leaks into the
  // answer.
  expect(place(placement, beside, overlay, PAGE)).toEqual({ left, top });
});

it.each([
  ['bottom-right', 'bottomRight'],
  ['Top_Left_Edge', 'topLeftEdge'],
  ['middle', 'bottomLeft'],
])('%s means %s', (name, placement) => {
  expect(placementOf(name)).toBe(placement);
});
