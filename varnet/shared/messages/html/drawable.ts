/** No language puts more marks on one letter. */
const MOST_MARKS = 30;
const MARKS = '\\p{M}\\p{Emoji_Modifier}\\u200c\\u200d';
const PILE = new RegExp(`([${MARKS}]{${MOST_MARKS}})[${MARKS}]+`, 'gu');

/** Letters of scripts that a browser breaks only between words; Chinese ones it breaks anywhere. */
const JOINED = '[^\\s&;<>\\u2e80-\\uffef]';
const LONG_WORD = new RegExp(`(?<!${JOINED})${JOINED}{100,}`, 'g');

/**
 * A text that a browser draws at once, whatever somebody has written: twenty thousand accents on one letter, or as
 * many Arabic letters without a blank, take it seconds.
 */
export const withoutPiles = (text: string): string => text.replace(PILE, '$1');

/** Shows the browser where it may break a word that nobody would write. */
export const withBreaks = (html: string): string =>
  html.replace(LONG_WORD, (word) => word.replace(/.{100}/g, '$&<wbr>'));
