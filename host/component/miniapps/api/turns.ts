import type { RunningMiniApp } from '../running';

/**
 * Lets an app do only so many costly things at once, with a rest after each. Its others wait, and fail when
 * its window has gone meanwhile: an app that floods the host holds up none but itself.
 */
export function turns(most: number, restMs = 0) {
  const lines = new WeakMap<RunningMiniApp, { running: number; waiting: (() => void)[] }>();

  return async <Value>(app: RunningMiniApp, work: () => Value): Promise<Awaited<Value>> => {
    const line = lines.get(app) ?? { running: 0, waiting: [] };
    lines.set(app, line);
    if (line.running < most) line.running += 1;
    else await new Promise<void>((go) => line.waiting.push(go));
    let rest = 0;
    try {
      if (app.win?.isDestroyed()) throw new Error('closed');
      rest = restMs;
      return await work();
    } finally {
      setTimeout(() => {
        const next = line.waiting.shift();
        if (next) next();
        else line.running -= 1;
      }, rest);
    }
  };
}

/** For questions to servers. */
export const asking = turns(10);

/** For what comes up outside the app's own window: other windows, and the client's. */
export const outside = turns(3, 1000);
