import { encodeAmpersands } from './escape';

/** A blank that isn't needed to keep others, or the start of a line, from closing up. */
const BETWEEN_WORDS = /(?<!^|<br \/>|\s)&nbsp;(?!&nbsp;)/g;

/**
 * A converted text as `dangerouslySetInnerHTML` takes it. Where all blanks are "&nbsp;" a browser
 * breaks lines inside words; here it breaks them between words.
 */
export const innerHtml = (html: string): { __html: string } => ({
  __html: encodeAmpersands(html).replace(BETWEEN_WORDS, ' '),
});
