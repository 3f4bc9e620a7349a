import dayjs, { type Dayjs } from 'dayjs';

/** Room that the panel takes. */
const PANEL = { width: 290, height: 300 };
const CELLS = 42;

/** What a panel shows: a day of a month, and a time of day. */
export interface Shown {
  year: number;
  /** 1 to 12. */
  month: number;
  date: number;
  hour: number;
  minute: number;
}

export const partsOf = (time: Dayjs): Shown => ({
  year: time.year(),
  month: time.month() + 1,
  date: time.date(),
  hour: time.hour(),
  minute: time.minute(),
});

/** The same day of another month, or its last one where it is shorter. */
export const inMonth = <Day extends Shown>(day: Day): Day => ({
  ...day,
  date: Math.min(day.date, new Date(day.year, day.month, 0).getDate()),
});

/** The moment of now, moved to the shown day and time. */
export const momentOf = ({ year, month, date, hour, minute }: Shown): Dayjs =>
  dayjs()
    .date(1)
    .year(year)
    .month(month - 1)
    .date(date)
    .hour(hour)
    .minute(minute);

/** The days of the grid. The first of the month stands in the column of its weekday, Monday first. */
export function daysOf({ year, month, hour, minute }: Shown): Dayjs[] {
  const first = dayjs(new Date(year, month - 1, 1, hour, minute));
  const before = (first.day() + 6) % 7;
  return Array.from({ length: CELLS }, (_, cell) => first.add(cell - before, 'day'));
}

export const decadeOf = (year: number): number => year - (year % 10);

/** The twelve years around a decade. A year has the same one of three columns in every decade. */
export function yearsOf(startYear: number): number[] {
  const first = startYear - ((((startYear - 1918) % 3) + 3) % 3);
  return Array.from({ length: 12 }, (_, index) => first + index);
}

export function monthAfter({ year, month }: Shown, step: 1 | -1): Pick<Shown, 'year' | 'month'> {
  const next = year * 12 + month - 1 + step;
  return { year: Math.floor(next / 12), month: (next % 12) + 1 };
}

/**
 * Where the panel stands: below its field, above it where there is room, else as low as it fits. It
 * never leaves the page sideways.
 */
export function placePanel(
  field: Pick<DOMRect, 'top' | 'bottom' | 'left' | 'width'>,
  page: { width: number; height: number },
  align: 'left' | 'right' = 'left',
): { top: number; left: number } {
  const start = align === 'right' ? field.left - (PANEL.width - field.width) : field.left;
  const left = Math.max(0, Math.min(start, page.width - PANEL.width));
  const overflow = field.bottom + PANEL.height - page.height;
  if (overflow <= 0) return { top: field.bottom, left };
  const isFreeAbove = field.top > PANEL.height;
  return { top: isFreeAbove ? field.top - PANEL.height : field.bottom - overflow, left };
}

const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** The parts of a time as texts of two digits; of now when there is none. */
export function getDateInfo(time?: dayjs.ConfigType) {
  const moment = time ? dayjs(time) : dayjs();
  return {
    year: moment.year(),
    month: twoDigits(moment.month() + 1),
    day: twoDigits(moment.date()),
    /** From Sunday, "00". */
    week: twoDigits(moment.day()),
    hour: twoDigits(moment.hour()),
    min: twoDigits(moment.minute()),
  };
}
