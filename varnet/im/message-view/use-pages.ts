import { type RefCallback, useCallback, useState } from 'react';

/** The rest is drawn when the reader gets there: a merged record may hold any number of messages. */
const PAGE = 40;

/**
 * How many items of a long list to draw, and a ref for the element behind them that draws more when
 * it comes into view.
 */
export function usePages(page = PAGE): [count: number, end: RefCallback<Element>] {
  const [count, setCount] = useState(page);
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each page the end is looked for anew
  const end = useCallback(
    (element: Element | null) => {
      if (!element) return;
      const observer = new IntersectionObserver(([seen]) => {
        if (seen?.isIntersecting) setCount((shown) => shown + page);
      });
      observer.observe(element);
      return () => observer.disconnect();
    },
    [count, page],
  );
  return [count, end];
}
