import type { RunningMiniApp } from '../running';

/**
 * Limits how many costly calls of an app run at once, with a pause after each. Further calls wait,
 * and fail if the app's window closes meanwhile. So an app that floods the host only holds up
 * itself.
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

/** For calls that show something outside the app's window. */
export const outside = turns(3, 1000);
