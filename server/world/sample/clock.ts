/**
 * When something was said: so many minutes ago, or on an earlier working day at an hour, "2 16:08".
 * So the sample has a past of working days, whenever somebody starts it.
 */
export type Moment = number | `${number} ${number}:${number}`;

const isWorkday = (date: Date) => date.getDay() % 6 !== 0;

export function secondsAt(moment: Moment, now: number): number {
  if (typeof moment === 'number') return now - moment * 60;
  const [back = 0, hours = 0, minutes = 0] = moment.split(/[ :]/).map(Number);
  const date = new Date(now * 1000);
  for (let left = back; left > 0; ) {
    date.setDate(date.getDate() - 1);
    if (isWorkday(date)) left -= 1;
  }
  return Math.floor(date.setHours(hours, minutes, 0, 0) / 1000);
}
