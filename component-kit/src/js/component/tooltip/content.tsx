/*
 * Draws the box of a tip and places it beside its anchor. The box is drawn at 0, 0 first, then
 * measured, and drawn again at the point that `tipPoint` makes of both rectangles.
 */
import { type PointerEventHandler, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { tipPoint } from './position';

interface TipProps {
  title: ReactNode;
  placement: string;
  anchor: Element;
  onPointerOver: PointerEventHandler;
  onPointerLeave: PointerEventHandler;
}

export function TooltipContent({ title, placement, anchor, ...events }: TipProps) {
  const box = useRef<HTMLDivElement>(null);
  const [point, setPoint] = useState({ top: 0, left: 0 });
  // The tip has a size only once it is in the page. A layout effect runs before the browser
  // paints, so the first position isn't seen. A new title alone doesn't measure again.
  useLayoutEffect(() => {
    if (!box.current) return;
    const tip = box.current.getBoundingClientRect();
    setPoint(tipPoint(placement, anchor.getBoundingClientRect(), tip));
  }, [placement, anchor]);
  // Inside a dialog, a tip needs a higher layer: the dialog would cover it.
  const zIndex = anchor.closest('.kv-mask') ? 'var(--z-tooltip)' : undefined;
  return (
    <div
      ref={box}
      role="tooltip"
      className={`tooltip_content ${placement}`}
      style={{ ...point, zIndex }}
      {...events}
    >
      <div className="arrow" />
      <div className="tooltip_inner">{title}</div>
    </div>
  );
}
