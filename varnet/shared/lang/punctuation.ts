import { getText } from '.';

/** Stands between the names of those who did the same. */
export const comma = (): string => getText('punctuation.comma', '，');

export const bracketed = (text: string | number): string =>
  getText('punctuation.bracketed', '（$0）', [text]);

/** What belongs to a title: a count, or the keys for it. */
export const withNote = (title: string, note: string | number): string =>
  getText('punctuation.withNote', '$0($1)', [title, note]);

/** Names, one after the other. */
export const listed = (names: readonly string[]): string =>
  names.join(getText('punctuation.between', '、'));

/** Stands before what somebody has said, or what explains it. */
export const withColon = (name: string): string => name + getText('punctuation.colon', '：');
