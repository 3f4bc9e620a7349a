/** So many letters fill any row and any notification. */
const OF_A_ROW = 300;

/**
 * What is shown of a text where there is only room for its beginning. One text of a hundred thousand accents stops
 * the page for seconds, each time that it is drawn. No letter is cut in two.
 */
export const beginningOf = (text = '', letters = OF_A_ROW): string =>
  text.length > letters ? text.slice(0, letters).replace(/[\uD800-\uDBFF]$/, '') : text;
