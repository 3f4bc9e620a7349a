import { useEffect, useRef } from 'react';

/** The wheel moves the tabs sideways. React's own listeners can't keep the page from scrolling. */
export function useWheel() {
  const strip = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const element = strip.current;
    const scroll = (event: WheelEvent) => {
      if (!element || Math.abs(event.deltaY) < Math.abs(event.deltaX)) return;
      event.preventDefault();
      element.scrollLeft += event.deltaY;
    };
    element?.addEventListener('wheel', scroll, { passive: false });
    return () => element?.removeEventListener('wheel', scroll);
  }, []);
  return strip;
}
