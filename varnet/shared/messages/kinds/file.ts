import ondrel from 'ondrel';
import { text } from '../../read';
import { copying, type MessageKind, usual } from './kind';

export const file: MessageKind = {
  type: ondrel.MESSAGE_TYPE_FILE,
  key: 'file',
  summary: ({ prefix, typeName, item }) =>
    `${prefix}${typeName('文件', 'file')} ${text(item.name) ?? ''}`,
  build: copying('file', 'mid name size data_no_landing ext'),
  offers: [...usual, 'quote', 'forward2H5App', 'quick'],
  isFile: true,
  receipt: 'received',
};
