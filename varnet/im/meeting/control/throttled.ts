import { throttle } from 'lodash-es';

const AGAIN_AFTER_MS = 500;

/** Ignores a second call within a moment, as after a double click: it gets the first one's promise. */
export const throttled = <Args extends unknown[], Answer>(run: (...args: Args) => Answer) =>
  throttle(run, AGAIN_AFTER_MS, { trailing: false });
