/*
 * Wraps one element and shows a hint beside it after the pointer has rested there. `PanelTooltip`
 * keeps the timer and the anchor's measured box, and `Tip` is drawn into the body, measures itself
 * and asks `placeTip` where to stand. The pointer may also move onto the hint, which keeps it
 * open.
 */
import './panel-tooltip.css';
import { classNames } from 'component-kit/class-names';
import {
  type CSSProperties,
  cloneElement,
  type MouseEvent,
  type ReactElement,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';

const SHOW_AFTER_MS = 500;
const GAP = 5;
/** Pixels that stay free beside the window's edge. */
const EDGE = 4;

type Box = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>;

interface Hover {
  onMouseEnter?(event: MouseEvent<Element>): void;
  onMouseLeave?(event: MouseEvent<Element>): void;
}

interface PanelTooltipProps {
  title?: ReactNode;
  placement?: 'bottom' | 'top';
  arrow?: boolean;
  /** The anchor. */
  children: ReactElement<Hover>;
}

/** Centred beside the anchor, but inside the window; the arrow stays at the anchor's middle. */
export function placeTip(
  anchor: Box,
  tip: Pick<Box, 'width' | 'height'>,
  placement: 'bottom' | 'top',
  pageWidth: number,
): { top: number; left: number; arrow: number } {
  const middle = anchor.left + anchor.width / 2;
  const most = pageWidth - tip.width - EDGE;
  // On a page 1000 wide, a tip of 200 at an anchor with its middle at 920 would start at 820;
  // `most` holds it at 796, and the arrow stands at 124. For a tip wider than the page, `EDGE`
  // wins and the left end stays visible.
  const left = Math.max(EDGE, Math.min(most, middle - tip.width / 2));
  const top =
    placement === 'top' ? anchor.top - tip.height - GAP : anchor.top + anchor.height + GAP;
  return { top, left, arrow: middle - left };
}

function Tip(
  props: Omit<PanelTooltipProps, 'children'> & { anchor: Box; visible: boolean } & Hover,
) {
  const { title, placement = 'bottom', arrow = true, anchor, visible, ...hover } = props;
  const box = useRef<HTMLDivElement>(null);
  const [style, setStyle] = useState<CSSProperties>({});
  // A layout effect, since the size is known only once the tip is in the page, and it must be
  // placed before the browser paints. While hidden it keeps its last place.
  useLayoutEffect(() => {
    if (!box.current || !visible) return;
    const { offsetWidth: width, offsetHeight: height } = box.current;
    const place = placeTip(anchor, { width, height }, placement, innerWidth);
    setStyle({ top: place.top, left: place.left, '--arrow': `${place.arrow}px` } as CSSProperties);
  }, [anchor, visible, placement]);
  return (
    <div
      ref={box}
      className={classNames('panel-tooltip', `panel-tooltip-${placement}`, visible && 'shown')}
      style={style}
      role="tooltip"
      {...hover}
    >
      <div className="panel-tooltip-content">
        {arrow && (
          <div className="panel-tooltip-arrow">
            <div className="panel-tooltip-arrow-inner" />
          </div>
        )}
        <div className="panel-tooltip-inner">{title}</div>
      </div>
    </div>
  );
}

/** A hint that shows when the pointer rests on its anchor. */
export function PanelTooltip({ children, ...tip }: PanelTooltipProps) {
  // Unset until the first hint shows. Afterwards it stays set, so the tip remains mounted and
  // hiding only takes off its `shown` class.
  const [anchor, setAnchor] = useState<Box>();
  const [visible, setVisible] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  // `cloneElement` replaces the child's own handlers, so `enter` and `leave` call them first; else
  // the child would lose them.
  const enter = (event: MouseEvent<Element>) => {
    children.props.onMouseEnter?.(event);
    // Read now, because React clears `currentTarget` once the handler has returned, long before
    // the timer fires.
    const element = event.currentTarget;
    timer.current = setTimeout(() => {
      setAnchor(element.getBoundingClientRect());
      setVisible(true);
    }, SHOW_AFTER_MS);
  };
  const leave = (event: MouseEvent<Element>) => {
    children.props.onMouseLeave?.(event);
    // A pointer that leaves within the 500 ms shows nothing.
    clearTimeout(timer.current);
    setVisible(false);
  };
  return (
    <>
      {cloneElement(children, { onMouseEnter: enter, onMouseLeave: leave })}
      {anchor &&
        createPortal(
          <Tip
            {...tip}
            anchor={anchor}
            visible={visible}
            onMouseEnter={() => setVisible(true)}
            onMouseLeave={() => setVisible(false)}
          />,
          document.body,
        )}
    </>
  );
}
