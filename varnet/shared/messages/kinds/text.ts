import ondrel from 'ondrel';
import { text as toText } from '../../read';
import { copying, type MessageKind, usual } from './kind';
import { unknown } from './placeholders';

export const text: MessageKind = {
  type: ondrel.MESSAGE_TYPE_TEXT,
  key: 'txt',
  summary(subject) {
    const said = toText(subject.item.val);
    return said === undefined ? unknown.summary(subject) : subject.prefix + said;
  },
  build: copying('txt', 'val'),
  offers: [...usual, 'copy', 'quote', 'forward2H5App', 'quick', 'reedit'],
  foldsAsText: true,
};
