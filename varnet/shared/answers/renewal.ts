import { useEffect } from 'react';
import { mainAction } from '../page';

type Renewals = NonNullable<ReturnType<typeof mainAction>>['renewals'];

/** The first seconds on a new line belong to what people look at. */
const EARLIEST_MS = 5000;
const LATEST_MS = 60_000;
const LATEST_IN_VIEW_MS = 10_000;

const between = (from: number, to: number): number => from + Math.random() * (to - from);

interface Options {
  /**
   * Asks in place of `now` when nobody waits for it. For data that is also written: its requests
   * must take turns with the writes.
   */
  way?: () => Promise<unknown>;
  /** It is on the screen of every client all the time: asked for soon, but not by all at once. */
  isInView?: boolean;
}

/**
 * What the server tells by notices grows old while the line is broken. After a restart of the server all its clients
 * come back in the same second: so what nobody looks at is asked for at a random moment of the next minute, or as
 * soon as somebody opens it or wants to change it.
 *
 *   const names = renewal(readNames);
 *   names.soon();             // the line is back
 *   await names.now();        // before a change: it is made of the newest
 *   const hide = names.show(); // somebody sees them; components call `useRenewed`
 *   names.stop();             // the user has logged out
 *
 * `ask` answers whether the newest is here.
 */
export function renewal(ask: () => Promise<boolean>, { way, isInView }: Options = {}) {
  /**
   * The task to ask after the line has come back. Another return makes another task, which an
   * earlier answer doesn't complete.
   */
  let due: { asked?: Promise<boolean> } | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let viewers = 0;

  const moment = (): number =>
    isInView ? between(0, LATEST_IN_VIEW_MS) : between(EARLIEST_MS, LATEST_MS);

  function stop(): void {
    clearTimeout(timer);
    due = undefined;
  }

  /** Asks if it may be old. Answers whether the newest is here. */
  async function now(): Promise<boolean> {
    const task = due;
    if (!task) return true;
    task.asked ??= ask();
    const isNewest = await task.asked;
    task.asked = undefined;
    if (isNewest && due === task) stop();
    return isNewest;
  }

  const renew = (): void => {
    if (due) void (way ?? now)();
  };

  return {
    now,
    stop,

    soon(): void {
      stop();
      due = {};
      if (viewers > 0) renew();
      else timer = setTimeout(renew, moment());
    },

    /** Notes that the data is on the screen, and asks if it may be old. Answers how to end that. */
    show(): () => void {
      viewers += 1;
      renew();
      return () => {
        viewers -= 1;
      };
    },
  };
}

export type Renewal = ReturnType<typeof renewal>;

/** For components that show the data: keeps it up to date, also after another broken line. */
export function useRenewed(part: Parameters<Renewals['show']>[0]): void {
  useEffect(() => mainAction()?.renewals.show(part), [part]);
}
