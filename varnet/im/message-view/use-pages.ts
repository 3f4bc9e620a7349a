import { type RefCallback, useCallback, useState } from 'react';

/** People hand in as many messages as they like: the rest is drawn when somebody gets there. */
const PAGE = 40;

/** How much to draw of a list that is only read, and the element to put behind it. */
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
