/*
 * Reads, sums up and builds messages with a picture or a sticker. `imageContent` and `imageItem`
 * work on a single item, so that mixed messages can use them for their pictures too, while `image`
 * applies them to the first item of a body.
 */
import ondrel from 'ondrel';
import { getText } from '../../lang';
import { imAction } from '../../page';
import { getFileExt } from '../../shared-utils/files';
import type { ClientItem } from '../../types';
import { number, type Rec, record, text } from '../../values/read';
import { firstItem } from '../items';
import { copied, type MessageKind, type Subject, usual } from './kind';

export interface ImageContent {
  mid?: string;
  name?: string;
  /** Pixels; 0 when nobody has said. */
  width: number;
  height: number;
  /** Bytes. */
  size: number;
  /** In small letters. */
  ext?: string;
  md5?: string;
  url?: string;
  /** The picture itself, while it is being sent. */
  file?: File;
  isSticker: boolean;
  /** What the sticker means. */
  tag?: string;
}

/**
 * Nothing in the item is taken on trust: each field is checked by itself, and a size that is
 * missing becomes 0 rather than undefined.
 */
export const imageContent = (item: Rec): ImageContent => ({
  mid: text(item.mid),
  name: text(item.name),
  width: number(item.width),
  height: number(item.height),
  size: number(item.size),
  ext: text(item.ext)?.toLowerCase(),
  md5: text(item.md5),
  url: text(item.url),
  file: item.file instanceof File ? item.file : undefined,
  isSticker: number(item.sticker) === 1,
  tag: text(item.tag),
});

/** What a sticker without a name is called in its message. Each reader sees it in his language. */
export const UNNAMED_STICKER = '表情';

function summary({ prefix, typeName, content, assimilate }: Subject<ImageContent>): string {
  const { mid, isSticker, tag } = content;
  // Comes before the sticker check, so that compared pictures differ by their file id even when
  // their names are the same.
  if (assimilate && mid) return prefix + typeName('图片', 'img') + mid;
  const sticker = (name?: string) =>
    prefix +
    (name && name !== UNNAMED_STICKER
      ? typeName(name, 'gifEmoji')
      : typeName(UNNAMED_STICKER, 'sticker'));
  if (isSticker) return sticker(tag);
  // A picture that isn't marked as a sticker may still be one that the host knows by its file id.
  // Without a host, or without an id, it is summed up as a plain picture.
  const known = mid ? imAction()?.emo.getEmojiItemByMid(mid) : undefined;
  return known ? sticker(known.name) : prefix + typeName('图片', 'img');
}

export function imageItem(value: unknown): ClientItem {
  const fields = record(value);
  const { file } = fields;
  // The file only fills gaps: "Photo.PNG" with 5 bytes gives that name, size 5 and ext "png", but
  // a name that the composer has set stays.
  if (file instanceof File) {
    fields.name ??= file.name;
    fields.size ??= file.size;
    fields.ext ??= getFileExt(file.name);
  }
  return copied('img', fields, 'mid name size width height md5 ext url file sticker tag');
}

/** Stickers are images too. */
export const image: MessageKind<ImageContent> = {
  type: ondrel.MESSAGE_TYPE_IMG,
  read: (msg) => imageContent(firstItem(msg, 'img')),
  summary,
  build: imageItem,
  offers: [...usual, 'copy', 'quote', 'forward2H5App', 'quick', 'reedit'],
  filterTitle: () => getText('records.types.image', '图片'),
  isFile: true,
  hasPictures: true,
};
