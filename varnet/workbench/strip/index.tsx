/*
 * Draws the row of tabs and binds wheel scrolling to it, after each render and whenever its size
 * changes. Each binding measures again after a short delay and reports the hidden entries to
 * onHidden.
 */
import './strip.css';
import { useStable } from 'component-kit/use-stable';
import { type ReactNode, useEffect, useRef } from 'react';
import { bingWheelY2X } from './bing-wheel';

interface StripProps {
  className: string;
  label: string;
  /** Hears which entries aren't wholly in view. */
  onHidden(indexes: readonly number[]): void;
  children: ReactNode;
}

/** A row of tabs that scrolls sideways. */
export function Strip({ className, label, onHidden, children }: StripProps) {
  const strip = useRef<HTMLDivElement>(null);
  // Reporting can make the parent render, which binds and measures again. This comes to rest
  // because bingWheelY2X reports only indexes that differ from the last ones.
  const hear = useStable(onHidden);
  // Anew with each drawing: its entries may have changed.
  useEffect(() => (strip.current ? bingWheelY2X(strip.current, hear).release : undefined));
  useEffect(() => {
    if (!strip.current) return;
    const element = strip.current;
    const observer = new ResizeObserver(() => bingWheelY2X(element, hear));
    observer.observe(element);
    return () => observer.disconnect();
  }, [hear]);
  return (
    <div className="workbench-strip">
      <div ref={strip} className={className} role="tablist" aria-label={label}>
        {children}
      </div>
    </div>
  );
}

/**
 * With "nearest" an element already in view doesn't move, and a missing one is passed over.
 */
export const scrollTo = (element?: Element | null): void =>
  element?.scrollIntoView({ behavior: 'smooth', block: 'nearest', inline: 'nearest' });
