/** Each run of a letter becomes the value's digits, padded or cut to the run's length. */
export function dateFormat(pattern = 'yyyy-MM-dd hh:mm:ss', date = new Date()): string {
  const values: Record<string, number> = {
    y: date.getFullYear(),
    M: date.getMonth() + 1,
    d: date.getDate(),
    h: date.getHours(),
    m: date.getMinutes(),
    s: date.getSeconds(),
  };
  return pattern.replace(/y+|M+|d+|h+|m+|s+/g, (run) =>
    String(values[run.charAt(0)]).padStart(run.length, '0').slice(-run.length),
  );
}
