import { type RefObject, useEffect, useRef, useState } from 'react';

/** People hand in as many messages as they like: the rest is drawn when somebody gets there. */
const PAGE = 40;

/** How many messages to draw of a list that is only read, and the element to put behind them. */
export function usePages(): [count: number, end: RefObject<HTMLDivElement | null>] {
  const [count, setCount] = useState(PAGE);
  const end = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each page the end is looked for anew
  useEffect(() => {
    if (!end.current) return;
    const observer = new IntersectionObserver(([seen]) => {
      if (seen?.isIntersecting) setCount((shown) => shown + PAGE);
    });
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [count]);
  return [count, end];
}
