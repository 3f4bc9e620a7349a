import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { isItemHidden, useItemView } from '../../shared/shared-utils';

const SELECTOR = '.im-session-list li';
const ROW_HEIGHT = 64;
/** Rows beyond each end of what is in sight, for the next turn of the wheel. */
const SPARE = 8;
/** The list is drawn anew once for as many rows, not for each. */
const STEP = 4;

const FIRST = { from: 0, to: 24 };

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
  const [range, setRange] = useState(FIRST);
  const view = useItemView({ selector: SELECTOR, height: ROW_HEIGHT });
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

  return {
    onScroll: follow,
    isDrawn: (place: number): boolean => place >= range.from && place <= range.to,
    isNotView(place: number): boolean {
      if (!isItemHidden(view, place)) seen.current.add(place);
      return !seen.current.has(place);
    },
  };
}
