import { throttle } from 'lodash-es';

const AGAIN_AFTER_MS = 500;

/** A second click, or the same event from two sides, gets the promise of the first. */
export const throttled = <Args extends unknown[], Answer>(run: (...args: Args) => Answer) =>
  throttle(run, AGAIN_AFTER_MS, { trailing: false });
