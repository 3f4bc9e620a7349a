import { useEffect, useRef } from 'react';

/** The wheel moves a strip sideways. React's own listeners can't keep the page from scrolling. */
export function useWheel<Strip extends HTMLElement = HTMLDivElement>() {
  const strip = useRef<Strip>(null);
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
