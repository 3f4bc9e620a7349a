import {
  type ReactNode,
  type Ref,
  startTransition,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { classNames } from '../../util/class-names';
import { useStable } from '../../util/use-stable';

interface WindowedProps<Row> {
  rows: readonly Row[];
  heightOf: (row: Row) => number;
  draw: (row: Row, index: number) => ReactNode;
  className?: string;
  id?: string;
  role?: string;
  label?: string;
  /** The row that stays in view when it changes. */
  reached?: number;
  ref?: Ref<HTMLDivElement>;
}

/**
 * Rows this far above and below the view are drawn, too, so that quick scrolling shows no gap.
 * Never more than the height of the view.
 */
const MARGIN_PX = 400;
const marginOf = (height: number): number => Math.min(MARGIN_PX, height);

/**
 * The height assumed for the first drawing, that of the lowest lists. A higher list draws the rest
 * once its height is known.
 */
const LEAST_PX = 200;

/** Where each row begins, and where the last one ends. */
function topsOf<Row>(rows: readonly Row[], heightOf: (row: Row) => number): Float64Array {
  const tops = new Float64Array(rows.length + 1);
  rows.forEach((row, index) => {
    tops[index + 1] = (tops[index] ?? 0) + heightOf(row);
  });
  return tops;
}

/** The row at a height. */
function rowAt(tops: Float64Array, height: number): number {
  let [low, high] = [0, tops.length - 1];
  while (low < high) {
    const middle = (low + high + 1) >> 1;
    if ((tops[middle] ?? 0) <= height) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** A list of any length, of which the rows in view are drawn. */
export function Windowed<Row>(props: WindowedProps<Row>) {
  const { rows, heightOf, draw, className, id, role, label, reached = -1, ref } = props;
  const box = useRef<HTMLDivElement>(null);
  useImperativeHandle(ref, () => box.current as HTMLDivElement);
  const tops = useMemo(() => topsOf(rows, heightOf), [rows, heightOf]);
  const [view, setView] = useState({ top: 0, height: LEAST_PX });
  // Draws the rows in view first and those around them afterwards, so that the list opens sooner.
  const [isShown, setShown] = useState(false);
  useEffect(() => startTransition(() => setShown(true)), []);

  const look = useStable(() => {
    const element = box.current;
    if (!element) return;
    // Rounded to half the margin, so that rows are drawn only once that much has been scrolled.
    const height = element.clientHeight || 600;
    const step = marginOf(height) / 2;
    const top = Math.floor(element.scrollTop / step) * step;
    setView((before) =>
      before.top === top && before.height === height ? before : { top, height },
    );
  });
  useLayoutEffect(() => look());
  // A higher list shows more, though nobody has scrolled it.
  useEffect(() => {
    if (!box.current || typeof ResizeObserver === 'undefined') return;
    const observer = new ResizeObserver(look);
    observer.observe(box.current);
    return () => observer.disconnect();
  }, [look]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: rows that move don't scroll the list
  useEffect(() => {
    const element = box.current;
    if (!element || reached < 0) return;
    const top = tops[reached] ?? 0;
    const bottom = tops[reached + 1] ?? top;
    if (top < element.scrollTop) element.scrollTop = top;
    else if (bottom > element.scrollTop + element.clientHeight) {
      element.scrollTop = bottom - element.clientHeight;
    }
  }, [reached]);

  const margin = isShown ? marginOf(view.height) : 0;
  const first = rowAt(tops, Math.max(0, view.top - margin));
  // Without the last pixel: a row that begins where the view ends can't be seen.
  const end = view.top + view.height + 1.5 * margin - 1;
  const last = Math.min(rows.length, rowAt(tops, end) + 1);
  // What was drawn once stays the same element while the list moves, so that React leaves it alone.
  // biome-ignore lint/correctness/useExhaustiveDependencies: other rows, or another way to draw them, begin anew
  const drawn = useMemo(() => new Map<number, ReactNode>(), [rows, draw]);
  for (const index of drawn.keys()) if (index < first || index >= last) drawn.delete(index);
  const drawOnce = (row: Row, index: number): ReactNode => {
    if (!drawn.has(index)) drawn.set(index, draw(row, index));
    return drawn.get(index);
  };
  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: who gives a label gives a role, too
    <div
      ref={box}
      id={id}
      className={classNames('scroll', className)}
      role={role}
      aria-label={label}
      onScroll={look}
    >
      <div style={{ height: tops.at(-1) }}>
        <div style={{ transform: `translateY(${tops[first] ?? 0}px)` }}>
          {rows.slice(first, last).map((row, index) => drawOnce(row, first + index))}
        </div>
      </div>
    </div>
  );
}
