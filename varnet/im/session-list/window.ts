import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { isItemHidden, useItemView } from '../../shared/shared-utils';
import type { Piece } from './pieces';

/** As the style sheet has it. */
export const ROW_HEIGHT = 64;
/** Rows beyond each end of what is in sight, for the next turn of the wheel. */
const SPARE = 8;
/** The list is drawn anew once for as many rows, not for each. */
const STEP = 4;

/** Before the list was measured: as many as the window has room for. The others follow once those are there. */
const firstRange = () => ({ from: 0, to: Math.ceil(window.innerHeight / ROW_HEIGHT) });
const NONE: readonly RowView[] = [];

/** How much of a row is drawn: "light" without its texts, "bare" without what has to be loaded. */
export type RowView = 'light' | 'bare' | 'full';

function rangeOf({ scrollTop, clientHeight }: Element): { from: number; to: number } {
  const first = Math.floor(scrollTop / ROW_HEIGHT);
  const from = Math.floor((first - SPARE) / STEP) * STEP;
  return { from, to: from + Math.ceil(clientHeight / ROW_HEIGHT / STEP) * STEP + 2 * SPARE + STEP };
}

/**
 * Which rows are drawn. What is in sight is there at once; its pictures, and whatever else has to be
 * loaded, wait until the list has come to rest, and are kept from then on.
 */
export function useWindow(area: RefObject<HTMLElement | null>) {
  const [range, setRange] = useState(firstRange);
  const view = useItemView({ height: ROW_HEIGHT });
  const { setShowConf } = view;
  const seen = useRef(new Set<number>());

  const [follow] = useState(() => (): void => {
    if (!area.current) return;
    const next = rangeOf(area.current);
    setRange((old) => (old.from === next.from && old.to === next.to ? old : next));
    setShowConf(area.current);
  });

  useLayoutEffect(() => {
    const element = area.current;
    if (!element) return;
    const observer = new ResizeObserver(follow);
    observer.observe(element);
    return () => observer.disconnect();
  }, [area, follow]);

  function viewOf(place: number): RowView {
    if (!isItemHidden(view, place)) seen.current.add(place);
    return seen.current.has(place) ? 'full' : 'bare';
  }

  return {
    onScroll: follow,
    /** How much to draw of each row of a piece; empty if all are out of range. */
    viewsOf({ start, rows }: Piece): readonly RowView[] {
      const end = start + rows.length;
      if (end <= range.from || start > range.to) return NONE;
      return rows.map((_, at) => {
        const place = start + at;
        return place < range.from || place > range.to ? 'light' : viewOf(place);
      });
    },
  };
}
