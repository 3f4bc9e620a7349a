import ondrel from 'ondrel';
import { record, text } from '../../read';
import { copied, type MessageKind, usual } from './kind';

export const link: MessageKind = {
  type: ondrel.MESSAGE_TYPE_LINK,
  key: 'link',
  summary({ prefix, typeName, item }) {
    const title = text(item.title);
    return prefix + typeName('Link', 'link') + (title ? ` ${title}` : '');
  },
  build(value) {
    const fields = record(value);
    fields.status ??= '1';
    return copied('link', fields, 'content icon title url status');
  },
  offers: [...usual, 'quote', 'forward2H5App'],
};
