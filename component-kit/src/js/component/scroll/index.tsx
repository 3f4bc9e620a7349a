/*
 * Keeps two panes scrolled alike: the content, and a pane with a blank spacer as tall as the
 * content, which provides the scroll bar. A scroll in either pane sets the other's position, and
 * `leader` remembers which pane began, so that the copied scroll isn't sent back.
 */
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { classNames } from '../../util/class-names';

const prefixScroll = 'zelvox-scroll';

/** How long the pane that is being scrolled leads the other. */
const LEAD_MS = 100;

interface ScrollProps {
  className?: string;
  children?: ReactNode;
}

/** A scroll area whose scroll bar always shows, in a pane of its own above the content. */
export function Scroll({ className, children }: ScrollProps) {
  const content = useRef<HTMLDivElement>(null);
  const bar = useRef<HTMLDivElement>(null);
  const spacer = useRef<HTMLDivElement>(null);
  const leader = useRef<HTMLDivElement>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  // Without a dependency list it measures anew after each redraw, before the browser paints.
  useLayoutEffect(() => {
    if (content.current && spacer.current) {
      spacer.current.style.height = `${content.current.scrollHeight}px`;
    }
  });
  useEffect(() => () => clearTimeout(timer.current), []);

  const follow = (pane: RefObject<HTMLDivElement | null>, other: typeof pane) => () => {
    // If the content scrolls to 300, it leads and the bar is set to 300. The bar's own scroll
    // event then finds another leader and copies nothing.
    leader.current ??= pane.current;
    if (leader.current === pane.current && pane.current && other.current) {
      other.current.scrollTop = pane.current.scrollTop;
    }
    // Scroll events of both panes restart the wait, so the lead ends 100 ms after the last one.
    clearTimeout(timer.current);
    timer.current = setTimeout(() => {
      leader.current = null;
    }, LEAD_MS);
  };

  return (
    <div className={classNames(className, prefixScroll)}>
      <div ref={content} className={`${prefixScroll}-children`} onScroll={follow(content, bar)}>
        <div>{children}</div>
      </div>
      <div ref={bar} className={`${prefixScroll}-scrollbar`} onScroll={follow(bar, content)}>
        <div ref={spacer} />
      </div>
    </div>
  );
}
