import { useEffect } from 'react';
import { mainAction } from '../page';
import type { Rec } from '../values/read';
import { isLost, isResSuccess } from './answer';
import { overdue } from './overdue';
import { wait } from './wait';

type Renewals = NonNullable<ReturnType<typeof mainAction>>['renewals'];

/** The first seconds on a new line belong to what people look at. */
const EARLIEST_MS = 5000;
const LATEST_MS = 60_000;
const LATEST_IN_VIEW_MS = 10_000;

/** So long somebody waits for the newest who can do with what is here. */
const PATIENCE_MS = 3000;

const between = (from: number, to: number): number => from + Math.random() * (to - from);

const HERE: Rec = { err_code: '0' };

interface Options {
  /**
   * Asks in place of `now` when nobody waits for it. For data that is also written: its requests
   * must take turns with the writes.
   */
  way?: () => Promise<Rec>;
  /** It is on the screen of every client all the time: asked for soon, but not by all at once. */
  isInView?: boolean;
}

/**
 * What the client keeps for the day. It is due from the login on, until the server has answered: what has failed is
 * `overdue`. What the server tells by notices grows old while the line is broken, and is due again. After a restart of
 * the server all its clients come back in the same second: so what nobody looks at is asked for at a random moment of
 * the next minute, or as soon as somebody opens it or wants to change it.
 *
 *   const names = renewal('names', readNames);
 *   await names.now();        // at the login; and before a change: it is made of the newest, or fails with this answer
 *   names.doubt();            // the line is broken
 *   names.soon();             // the line is back
 *   await names.inTime();     // before something that is done with the newest, or else with what is here
 *   const hide = names.show(); // somebody sees them; components call `useRenewed`
 *   names.stop();             // the user has logged out
 *
 * A refusal isn't asked about again until the next logon, unless somebody wants to change the data.
 */
export function renewal(name: string, ask: () => Promise<Rec>, { way, isInView }: Options = {}) {
  /**
   * What isn't the newest here. Another return makes another task, which an earlier answer doesn't
   * complete.
   */
  let due: { asked?: Promise<Rec>; hasFailed?: boolean; inTime?: Promise<unknown> } | undefined =
    {};
  /** What nobody has asked for since the login waits for somebody who does. */
  let isInUse = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let viewers = 0;

  const moment = (): number =>
    isInView ? between(0, LATEST_IN_VIEW_MS) : between(EARLIEST_MS, LATEST_MS);

  /** What is here may be old: whoever needs it next gets the newest. */
  function doubt(): void {
    clearTimeout(timer);
    overdue.drop(name);
    due = {};
  }

  /** Asks if it may be old. Answers a success once the newest is here. */
  async function now(): Promise<Rec> {
    const task = due;
    if (!task) return HERE;
    clearTimeout(timer);
    isInUse = true;
    task.asked ??= ask();
    const answer = await task.asked;
    task.asked = undefined;
    if (due !== task) return answer;
    task.hasFailed = !isResSuccess(answer);
    if (!task.hasFailed) due = undefined;
    if (isLost(answer)) overdue.add(name, again);
    else overdue.drop(name);
    return answer;
  }

  const renew = (): Promise<Rec> => (way ?? now)();
  const again = async (): Promise<boolean> => !isLost(await renew());

  /** Somebody looks at it. */
  function see(): void {
    if (due?.hasFailed) overdue.first(name);
    else if (due) void renew();
  }

  return {
    now,
    doubt,

    /** Waits for the newest if it comes soon. If it doesn't, nobody waits for it again until the next break. */
    async inTime(): Promise<void> {
      if (!due) return;
      due.inTime ??= Promise.race([now(), wait(PATIENCE_MS)]);
      await due.inTime;
    },

    soon(): void {
      doubt();
      if (viewers > 0) see();
      else if (isInUse) timer = setTimeout(renew, moment());
    },

    stop(): void {
      doubt();
      isInUse = false;
    },

    /** Notes that the data is on the screen, and asks if it may be old. Answers how to end that. */
    show(): () => void {
      viewers += 1;
      see();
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
