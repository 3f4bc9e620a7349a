import { createAtom } from 'mobx';

const CHECK_MS = 60_000;

const today = () => new Date().toDateString();

let timer: ReturnType<typeof setInterval> | undefined;
let known = '';

// A timer for midnight would stand still while the machine sleeps.
const day = createAtom(
  'day',
  () => {
    known = today();
    timer = setInterval(() => {
      if (known === today()) return;
      known = today();
      day.reportChanged();
    }, CHECK_MS);
  },
  () => clearInterval(timer),
);

/**
 * For code that makes "10:42" or "yesterday" out of a time: its observers run again when a new day
 * begins.
 */
export const followDay = (): boolean => day.reportObserved();
