/*
 * Handles messages made of several items, where other kinds look at the first alone. Reading turns
 * each item into a part, and the bubble check and the summary work on those parts; building goes
 * the other way, from the composer's parts to items.
 */
import ondrel from 'ondrel';
import { getText } from '../../lang';
import type { ClientItem } from '../../types';
import { list, record, text as toText } from '../../values/read';
import { allItems } from '../items';
import { type ImageContent, imageContent, imageItem } from './image';
import { copying, lookUp, type MessageKind, usual } from './kind';

/** A run of text, a picture, or something from a newer client. */
export type MixedPart =
  { text: string } | { image: ImageContent } | { text?: never; image?: never };

const textItem = copying('txt', 'val');

function partItem(part: unknown): ClientItem {
  const { key } = record(part);
  if (key === 'img') return imageItem(part);
  if (key === 'txt') return textItem(part);
  // A part that can't be sent becomes a text saying so, and the others keep their order.
  return textItem({ val: getText('messagePage.body.mixedNull', '未知的混排消息类型！') });
}

/**
 * An item with another key becomes an empty part, so it still shows up in the summary.
 */
function partOf(item: ClientItem): MixedPart {
  if (item.key === 'txt') return { text: toText(item.val) ?? '' };
  return item.key === 'img' ? { image: imageContent(item) } : {};
}

function partSummary(part: MixedPart): string {
  if ('text' in part) return part.text ?? '';
  return 'image' in part ? `[${lookUp('img', '图片')}]` : `[${lookUp('unkonwn', '未知消息')}]`;
}

/** One that is still on its way has a name, and no file on the server. */
const isPartFilled = (part: MixedPart): boolean =>
  'image' in part && part.image ? Boolean(part.image.mid || part.image.name) : part.text !== '';

/** Text with pictures. */
export const mixed: MessageKind<MixedPart[]> = {
  type: ondrel.MESSAGE_TYPE_MIXED,
  read: (msg) => allItems(msg).map(partOf),
  isFilled: (parts) => parts.some(isPartFilled),
  // Text "a", a picture and an unknown part give "a[图片][未知消息]" with the fallback names. The
  // general name steps in when the parts add up to nothing.
  summary: ({ prefix, content }) =>
    prefix + (content.map(partSummary).join('') || `[${lookUp('mixed', '图文')}]`),
  build: (value) => list(value).map(partItem),
  offers: [...usual, 'copy', 'quote', 'forward2H5App', 'quick', 'reedit'],
  filterTitle: () => getText('mycollection.mixed', '图文'),
  // Sends all the items, since by default only the first would go.
  forwarded: (items) => ({ messageType: ondrel.MESSAGE_TYPE_MIXED, value: items }),
  hasPictures: true,
  foldsAsText: true,
};
