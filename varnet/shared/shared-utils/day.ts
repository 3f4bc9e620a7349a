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

/** Whoever derives "10:42" or "yesterday" calls this, and does so anew when another day has begun. */
export const followDay = (): boolean => day.reportObserved();
