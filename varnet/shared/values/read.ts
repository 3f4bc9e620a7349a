import { beginningOf } from './beginning';

/** A record from outside: nothing is known of its fields until somebody has read them. */
export type Rec = Record<string, unknown>;

export const isRecord = (value: unknown): value is Rec =>
  typeof value === 'object' && value !== null;

/** A copy; where thousands come at once, `isRecord` tells without one. */
export const record = (value: unknown): Rec => (isRecord(value) ? { ...value } : {});

export const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** A text as it is, a number as text, nothing for anything else. */
export function text(value: unknown): string | undefined {
  if (typeof value === 'string') return value;
  return typeof value === 'number' || typeof value === 'bigint' ? String(value) : undefined;
}

/**
 * A name, or another field of a profile, which takes no more than its beginning. Whoever is called by a hundred
 * thousand letters would hold up each place that names him.
 */
export const shortText = (value: unknown): string | undefined => {
  const given = text(value);
  return given && beginningOf(given);
};

/** A record that is looked up with names from outside: it has its own entries and no "constructor". */
export const table = <Value>(entries: Record<string, Value>): Readonly<Record<string, Value>> =>
  Object.assign(Object.create(null), entries);

/** A number, also one that came as text; 0 for anything else. */
export const number = (value: unknown): number => Number(text(value)) || 0;
