/*
 * Reads, sums up and builds messages that hold a link with its title, text and picture.
 */
import ondrel from 'ondrel';
import { getText } from '../../lang';
import { record, text } from '../../values/read';
import { firstItem } from '../items';
import { copied, type MessageKind, usual } from './kind';

export interface LinkContent {
  url?: string;
  title?: string;
  /** Address of a picture. */
  icon?: string;
  content?: string;
}

export const link: MessageKind<LinkContent> = {
  type: ondrel.MESSAGE_TYPE_LINK,
  read(msg) {
    const { url, title, icon, content } = firstItem(msg, 'link');
    return { url: text(url), title: text(title), icon: text(icon), content: text(content) };
  },
  // A picture alone doesn't make a bubble; one of the three texts must be there.
  isFilled: ({ url, title, content }) => Boolean(url || title || content),
  summary: ({ prefix, typeName, content: { title } }) =>
    prefix + typeName('Link', 'link') + (title ? ` ${title}` : ''),
  build(value) {
    const fields = record(value);
    // Fills in a status that is undefined or null, before the copying, which would leave an
    // undefined one out. A status that is given stays.
    fields.status ??= '1';
    return copied('link', fields, 'content icon title url status');
  },
  offers: [...usual, 'quote', 'forward2H5App'],
  filterTitle: () => getText('records.types.link', '链接'),
};
