import dayjs, { type Dayjs } from 'dayjs';

export type DateInput = number | string | Date | Dayjs;

/** The hours, minutes and seconds that can't be picked. */
export interface DisabledTime {
  disabledHours?: () => number[];
  disabledMinutes?: (hour: number) => number[];
  disabledSeconds?: (hour: number, minute: number) => number[];
}

const range = (count: number): number[] => Array.from({ length: count }, (_, value) => value);
const hourList = range(24);
const minuteAndSecondList = range(60);

/** What reads as a number is milliseconds; an empty bound, or 0, is none. */
export function boundOf(value: DateInput | null | undefined): Dayjs | null {
  const number = Number(value);
  if (!value || number === 0) return null;
  return dayjs(Number.isNaN(number) ? value : number);
}

export interface Bounds {
  min: Dayjs | null;
  max: Dayjs | null;
}

export const isBetweenDay = (value: Dayjs, { min, max }: Bounds): boolean =>
  !(min && value.isBefore(min, 'day')) && !(max && value.isAfter(max, 'day'));

/** The value, or the bound that it has passed. */
export function pullInside(value: Dayjs, { min, max }: Bounds): Dayjs {
  if (min?.isAfter(value)) return min;
  if (max?.isBefore(value)) return max;
  return value;
}

/** What a bound rules out on its own day: everything on its outer side, the bound itself not. */
function getDisabledTime(bound: Dayjs, isOutside: (difference: number) => boolean): DisabledTime {
  const rest = (list: number[], at: number) => list.filter((value) => isOutside(value - at));
  const [hour, minute, second] = [bound.hour(), bound.minute(), bound.second()];
  const within = (outer: number, inner: () => number[]) => {
    if (outer === 0) return inner();
    return isOutside(outer) ? minuteAndSecondList : [];
  };
  return {
    disabledHours: () => rest(hourList, hour),
    disabledMinutes: (h) => within(h - hour, () => rest(minuteAndSecondList, minute)),
    disabledSeconds: (h, m) =>
      within(h - hour, () => within(m - minute, () => rest(minuteAndSecondList, second))),
  };
}

/** The times that can't be picked on the value's day. */
export function disabledTimeOf(value: Dayjs | null, bounds: Bounds): DisabledTime {
  if (!value || !isBetweenDay(value, bounds)) {
    return {
      disabledHours: () => hourList,
      disabledMinutes: () => minuteAndSecondList,
      disabledSeconds: () => minuteAndSecondList,
    };
  }
  const { min, max } = bounds;
  if (min?.isSame(value, 'day')) return getDisabledTime(min, (difference) => difference < 0);
  if (max?.isSame(value, 'day')) return getDisabledTime(max, (difference) => difference > 0);
  return {};
}
