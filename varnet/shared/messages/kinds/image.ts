import ondrel from 'ondrel';
import { imAction } from '../../page';
import { record, text } from '../../read';
import { getFileExt } from '../../shared-utils/files';
import type { ClientItem } from '../../types';
import { copied, type MessageKind, type Subject, usual } from './kind';

function summary({ prefix, typeName, item, assimilate }: Subject): string {
  const mid = text(item.mid);
  if (assimilate && mid) return prefix + typeName('图片', 'img') + mid;
  const sticker = (name: unknown) => prefix + typeName(text(name) || '表情', 'gifEmoji');
  if (Number(item.sticker) === 1) return sticker(item.tag);
  const known = mid ? imAction()?.emo.getEmojiItemByMid(mid) : undefined;
  return known ? sticker(known.name) : prefix + typeName('图片', 'img');
}

export function imageItem(value: unknown): ClientItem {
  const fields = record(value);
  const { file } = fields;
  if (file instanceof File) {
    fields.name ??= file.name;
    fields.size ??= file.size;
    fields.ext ??= getFileExt(file.name);
  }
  return copied('img', fields, 'mid name size width height md5 ext url file sticker tag');
}

/** Stickers are images too. */
export const image: MessageKind = {
  type: ondrel.MESSAGE_TYPE_IMG,
  key: 'img',
  summary,
  build: imageItem,
  offers: [...usual, 'copy', 'quote', 'forward2H5App', 'quick', 'reedit'],
  isFile: true,
  hasPictures: true,
};
