import ondrel from 'ondrel';
import { list, record, text as toText } from '../../read';
import type { ClientItem } from '../../types';
import { allItems } from '../items';
import { imageItem } from './image';
import { copying, lookUp, type MessageKind, type Subject, usual } from './kind';

const textItem = copying('txt', 'val');

function partItem(part: unknown): ClientItem {
  const { key } = record(part);
  if (key === 'img') return imageItem(part);
  return textItem(key === 'txt' ? part : { val: '未知的混排消息类型！' });
}

function partSummary({ key, val }: ClientItem): string {
  if (key === 'txt') return toText(val) ?? '';
  return key === 'img' ? `[${lookUp('img', '图片')}]` : `[${lookUp('unkonwn', '未知消息')}]`;
}

const summary = ({ prefix, msg }: Subject): string =>
  prefix + (allItems(msg).map(partSummary).join('') || '[图文]');

/** Text with pictures. */
export const mixed: MessageKind = {
  type: ondrel.MESSAGE_TYPE_MIXED,
  summary,
  build: (value) => list(value).map(partItem),
  offers: [...usual, 'copy', 'quote', 'forward2H5App', 'quick', 'reedit'],
  forwarded: (items) => ({ messageType: ondrel.MESSAGE_TYPE_MIXED, value: items }),
  hasPictures: true,
  foldsAsText: true,
};
