/*
 * Shows a text message as its own words, and borrows the line of the `unknown` placeholder when
 * `read` finds none.
 */
import ondrel from 'ondrel';
import { text as toText } from '../../values/read';
import { firstItem } from '../items';
import { copying, type MessageKind, usual } from './kind';
import { unknown } from './placeholders';

/** Its content is the text; a damaged message has none. */
export const text: MessageKind<string | undefined> = {
  type: ondrel.MESSAGE_TYPE_TEXT,
  read: (msg) => toText(firstItem(msg, 'txt').val),
  // Compared with undefined and not by truth: an empty text is valid, and its line is the prefix
  // alone.
  summary: (subject) =>
    subject.content === undefined ? unknown.summary(subject) : subject.prefix + subject.content,
  build: copying('txt', 'val'),
  offers: [...usual, 'copy', 'quote', 'forward2H5App', 'quick', 'reedit'],
  filterTitle: null,
  foldsAsText: true,
};
