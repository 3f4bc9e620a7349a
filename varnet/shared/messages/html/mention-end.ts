/** Ends the name in a mention: a blank that nobody types. */
export const MENTION_END = '\u2004';
