import { list, text } from '../../../shared/values/read';

/** Longer texts hold up the page while it lays them out, for seconds when they are made for it. */
const LONGEST = 5000;

/** What an app wants the user to read. */
export const wordsOf = (value: unknown, longest = LONGEST): string =>
  (text(value) ?? '').slice(0, longest);

/** More than anybody reads. */
const MOST_ENTRIES = 200;

/** The entries of a list have to share the room. */
export function entriesOf(values: unknown): string[] {
  const entries = list(values).slice(0, MOST_ENTRIES);
  return entries.map((entry) => wordsOf(entry, Math.ceil((2 * LONGEST) / entries.length)));
}
