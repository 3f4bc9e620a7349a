/** Apps hand over numbers as readily as texts; anything else counts as missing. */
export function words(value: unknown): string | undefined {
  if (typeof value === 'number') return String(value);
  return typeof value === 'string' ? value : undefined;
}
