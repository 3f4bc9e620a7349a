import { examine, patchZero } from './get-date';

type Moment = Date | number | string;

const DAY = 86_400_000;
const HOUR = 3_600_000;
const MINUTE = 60_000;
const SECOND = 1000;

function timestamp(value: Moment): number {
  const date = examine(value);
  if (!date) throw new Error('not a date');
  return date.getTime();
}

function span(start: Moment, end: Moment | undefined): number {
  if (end !== undefined) return timestamp(end) - timestamp(start);
  const duration = Number(start);
  return Number.isNaN(duration) ? timestamp(start) : duration;
}

/**
 * The time from start to end, or a number of milliseconds, as days, hours, minutes and seconds.
 * `poor` milliseconds are taken off, towards zero.
 */
export function setTime(start: Moment, end?: Moment, poor = 0) {
  const whole = span(start, end);
  const base = whole < 0 ? whole + poor : whole - poor;
  const rest = Math.abs(base);
  return {
    day: String(Math.floor(rest / DAY)),
    hour: patchZero(Math.floor((rest % DAY) / HOUR), 2),
    min: patchZero(Math.floor((rest % HOUR) / MINUTE), 2),
    sec: patchZero(Math.floor((rest % MINUTE) / SECOND), 2),
    base,
  };
}
