import { text } from '../../../shared/read';

/** Longer texts hold up the page while it lays them out, for seconds when they are made for it. */
const LONGEST = 5000;

/** What an app wants the user to read. */
export const wordsOf = (value: unknown): string => (text(value) ?? '').slice(0, LONGEST);
