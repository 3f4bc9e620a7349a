import { getText, replace } from '.';

/** Stands between the names of those who did the same. */
export const comma = (): string => getText('punctuation.comma', '，');

export const bracketed = (text: string | number): string =>
  replace(getText('punctuation.bracketed', '（$0）'), String(text));

/** What belongs to a title: a count, or the keys for it. */
export const withNote = (title: string, note: string | number): string =>
  replace(getText('punctuation.withNote', '$0($1)'), title, String(note));

/** Names, one after the other. */
export const listed = (names: readonly string[]): string =>
  names.join(getText('punctuation.between', '、'));

/** Stands before what somebody has said, or what explains it. */
export const withColon = (name: string): string => name + getText('punctuation.colon', '：');
