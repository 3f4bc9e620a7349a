import {
  type CSSProperties,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useReducer,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { prefixFloating } from '../../config/prefix';
import { classNames } from '../../util/class-names';
import { useFocusInside } from '../../util/focus';
import { type LayerProps, SuperDom } from '../super-dom';
import { type Point, place, placementOf, type Size } from './position';

/** A mouse event, or nothing yet. */
export type Pointer = Partial<Record<'clientX' | 'clientY', number>>;

interface FloatingProps extends LayerProps {
  placement?: string;
  /** Delivers the anchor once it exists. */
  parentDom: Promise<HTMLElement>;
  mouseType?: Pointer;
  className?: string;
  /** Wins over the computed position. */
  style?: CSSProperties;
  /** The overlay has the keys while it shows: this selects where they go. */
  takesFocus?: string;
  children?: ReactNode;
}

/** Whole pixels, rounded up: half a pixel over the edge would bring up the page's scroll bars. */
function sizeOf(box: Element): Size {
  const { width, height } = box.getBoundingClientRect();
  return { width: Math.ceil(width), height: Math.ceil(height) };
}

function pageSize({ clientWidth, clientHeight }: Element = document.body): Size {
  return { width: clientWidth, height: clientHeight };
}

function position(props: FloatingProps, anchor: Element | null, box: Element): Point | null {
  const { placement = 'bottomLeft', mouseType } = props;
  if (!placement) return null;
  const name = placementOf(placement);
  if (name === 'mouse') {
    const { clientX: left, clientY: top } = mouseType ?? {};
    return left === undefined || top === undefined ? null : { left, top };
  }
  if (!anchor) return null;
  return place(name, anchor.getBoundingClientRect(), sizeOf(box), pageSize());
}

function FloatingBox(props: FloatingProps) {
  const { parentDom, className, style, takesFocus, children } = props;
  const box = useRef<HTMLDivElement>(null);
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const [point, setPoint] = useState<Point | null>(null);
  const [, placeAgain] = useReducer((count: number) => count + 1, 0);

  // The anchor arrives before the page is painted, so the overlay is never seen in a wrong place.
  useLayoutEffect(() => {
    let mounted = true;
    parentDom.then((element) => {
      if (mounted) flushSync(() => setAnchor(element));
    });
    return () => {
      mounted = false;
    };
  }, [parentDom]);

  useEffect(() => {
    if (!anchor || typeof ResizeObserver === 'undefined') return;
    const observer = new ResizeObserver(placeAgain);
    observer.observe(document.body);
    return () => observer.disconnect();
  }, [anchor]);

  // After every drawing, since the content may have changed its size.
  useLayoutEffect(() => {
    const next = children && box.current ? position(props, anchor, box.current) : null;
    if (next?.left !== point?.left || next?.top !== point?.top) setPoint(next);
  });

  useFocusInside(box, Boolean(takesFocus), takesFocus);

  const placed = { ...point, ...style };
  return (
    <div
      ref={box}
      tabIndex={takesFocus ? -1 : undefined}
      className={classNames(
        `${prefixFloating}--main`,
        className,
        Number.parseFloat(String(placed.top)) < 0 && 'correct-min-top',
      )}
      style={children ? placed : { ...placed, display: 'none' }}
    >
      {children}
    </div>
  );
}

/** Shows its content beside an anchor or at the pointer, and keeps it inside the page. */
export const Floating = SuperDom(FloatingBox);
