/** So many letters fill any row and any notification. */
const OF_A_ROW = 300;
const HALF_A_LETTER = /(?:[\uD800-\uDBFF]|&#?\w{0,6})$/;

/**
 * What is shown of a text where there is only room for its beginning. One text of a hundred thousand accents stops
 * the page for seconds, each time that it is drawn. No letter is cut in two, also where it is written as "&amp;".
 */
export const beginningOf = (text = '', letters = OF_A_ROW): string =>
  text.length > letters ? text.slice(0, letters).replace(HALF_A_LETTER, '') : text;
