const twoDigits = (value: number): string => String(value).padStart(2, '0');

const MOST_HOURS = 99;

/** How long something took, as clocks show it. */
export function cumulationTimer(seconds: number): { h: string; m: string; s: string } {
  const whole = Math.floor(seconds);
  return {
    h: twoDigits(Math.min(Math.floor(whole / 3600), MOST_HOURS)),
    m: twoDigits(Math.floor(whole / 60) % 60),
    s: twoDigits(whole % 60),
  };
}
