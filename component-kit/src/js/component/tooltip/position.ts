/*
 * Works out where a tip stands beside its anchor. Each entry of `places` joins one helper or
 * anchor edge for the top with one for the left, and `tipPoint` picks the entry by name. The type
 * `TipPlacement` is derived from the same keys, so a new entry extends it too.
 */
import type { Point, Size } from '../floating/position';

const GAP = 10;

type Place = (anchor: Point & Size, tip: Size) => Point;

const above = (anchor: Point, tip: Size) => anchor.top - tip.height - GAP;
const below = (anchor: Point & Size) => anchor.top + anchor.height + GAP;
const before = (anchor: Point, tip: Size) => anchor.left - tip.width - GAP;
const after = (anchor: Point & Size) => anchor.left + anchor.width + GAP;
/**
 * A tip wider than its anchor juts out equally on both sides: a width of 100 over an anchor of 80
 * starts 10 px left of it.
 */
const center = (anchor: Point & Size, tip: Size) => anchor.left + (anchor.width - tip.width) / 2;
const middle = (anchor: Point & Size, tip: Size) => anchor.top + (anchor.height - tip.height) / 2;
const right = (anchor: Point & Size, tip: Size) => anchor.left + anchor.width - tip.width;
const bottom = (anchor: Point & Size, tip: Size) => anchor.top + anchor.height - tip.height;

/**
 * `satisfies` checks the functions but keeps the exact keys, from which `TipPlacement` is made.
 */
export const places = {
  topLeft: (a, t) => ({ top: above(a, t), left: a.left }),
  top: (a, t) => ({ top: above(a, t), left: center(a, t) }),
  topRight: (a, t) => ({ top: above(a, t), left: right(a, t) }),
  bottomLeft: (a) => ({ top: below(a), left: a.left }),
  bottom: (a, t) => ({ top: below(a), left: center(a, t) }),
  bottomRight: (a, t) => ({ top: below(a), left: right(a, t) }),
  leftTop: (a, t) => ({ top: a.top, left: before(a, t) }),
  left: (a, t) => ({ top: middle(a, t), left: before(a, t) }),
  leftBottom: (a, t) => ({ top: bottom(a, t), left: before(a, t) }),
  rightTop: (a) => ({ top: a.top, left: after(a) }),
  right: (a, t) => ({ top: middle(a, t), left: after(a) }),
  rightBottom: (a, t) => ({ top: bottom(a, t), left: after(a) }),
} satisfies Record<string, Place>;

export type TipPlacement = keyof typeof places;

/**
 * The same object under a wider type, so that a plain string can be looked up and the missing case
 * has to be handled.
 */
const table: Record<string, Place | undefined> = places;

/** Beside the anchor, in window coordinates; an unknown placement is out of sight. */
export function tipPoint(placement: string, anchor: Point & Size, tip: Size): Point {
  // The fallback clears the upper edge of the window: a tip 20 px high gets top -30 and ends at
  // -10.
  return table[placement]?.(anchor, tip) ?? { top: -(tip.height + GAP), left: 0 };
}
