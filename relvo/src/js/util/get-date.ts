type DateLike = Date | number | string | null | undefined;

/** Reads a date, a timestamp in seconds or milliseconds, or a date text; nothing when it is none. */
export function examine(value: DateLike): Date | undefined {
  if (value === '' || value === '0' || value === null || value === undefined) {
    console.warn('不能为空!');
    return undefined;
  }
  const date = toDate(value);
  if (!Number.isNaN(date.getTime())) return date;
  console.warn(`日期格式错误:${value}`);
  return undefined;
}

function toDate(value: Date | number | string): Date {
  if (value instanceof Date) return value;
  const stamp = Math.trunc(Number(value));
  if (stamp) return new Date(String(value).length === 10 ? stamp * 1000 : stamp);
  return new Date(typeof value === 'string' ? value.replaceAll('-', '/') : Number.NaN);
}

/** The text of a value, filled up with zeros. */
export const patchZero = (value: number | string, length: number): string =>
  String(value).padStart(length, '0');

/**
 * The parts of a date in local time, and its text: the first run of each letter gives way to its
 * part, cut to the length of the run. A format that begins with "!" fills up and never cuts.
 */
export function getDate(value: DateLike, format = '!y-M-d h:m:s.S') {
  const date = examine(value);
  if (!date) return undefined;
  const parts = {
    y: date.getFullYear(),
    M: date.getMonth() + 1,
    d: date.getDate(),
    h: date.getHours(),
    m: date.getMinutes(),
    s: date.getSeconds(),
    q: Math.floor((date.getMonth() + 3) / 3),
    S: date.getMilliseconds(),
  };
  const whole = format.startsWith('!');
  let fmt = whole ? format.slice(1) : format;
  for (const [letter, part] of Object.entries(parts)) {
    fmt = fmt.replace(new RegExp(`${letter}+`), (run) =>
      whole ? patchZero(part, run.length) : `00000${part}`.slice(-run.length),
    );
  }
  return { ...parts, fmt };
}
