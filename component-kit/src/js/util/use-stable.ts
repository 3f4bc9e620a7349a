import { useCallback, useLayoutEffect, useRef } from 'react';

/** A function that stays the same one for the component's life and runs what was drawn last. */
export function useStable<Args extends unknown[], Result>(
  run: (...args: Args) => Result,
): (...args: Args) => Result {
  const latest = useRef(run);
  useLayoutEffect(() => {
    latest.current = run;
  });
  return useCallback((...args) => latest.current(...args), []);
}
