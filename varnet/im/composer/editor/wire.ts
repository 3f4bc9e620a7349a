/*
 * Translates message data into the picture items, text items and quote that the editor works with.
 * fromWire first converts the wire items to client items, then makes pictures through pictureItem
 * and texts from the rest. Items that yield no text are dropped.
 */
import { decodeHTML, dt2cliendDt } from '../../../shared/messages';
import type { ClientItem, QuoteDraft, WireItem } from '../../../shared/types';
import { record, text } from '../../../shared/values/read';
import type { PictureItem, RichItem } from './api';

export function pictureItem(item: ClientItem): PictureItem {
  const { width, height, md5, mid, ext, name, size, file } = item;
  return {
    key: 'img',
    width: text(width),
    height: text(height),
    size: text(size),
    md5: text(md5),
    mid: text(mid),
    ext: text(ext),
    name: text(name),
    ...(file instanceof File && { file }),
  };
}

const quoteOf = ({ srvMsgId, srvRootMsgId, origtxt, originJson }: ClientItem): QuoteDraft => ({
  serverId: text(srvMsgId),
  srvRootMsgId: text(srvRootMsgId),
  origtxt: text(record(origtxt).v) ?? '-',
  originJson: text(originJson),
});

/** What the editor shows of a message's body. */
export function fromWire(dt: readonly WireItem[]): { msgs: RichItem[]; quote: QuoteDraft | null } {
  const items = dt2cliendDt([...dt]);
  const reference = items.find(({ key }) => key === 'reference');
  // Only a text that is a whole message is sent with entities.
  const decode = items.length === 1 ? decodeHTML : (value: string) => value;
  // A reference also leaves a text item, from its txt.v, beside the quote that is made of it
  // below.
  const msgs = items.flatMap((item): RichItem[] => {
    if (item.key === 'img') return [pictureItem(item)];
    const val = text(item.key === 'reference' ? record(item.txt).v : item.val);
    return val ? [{ key: 'txt', val: decode(val) }] : [];
  });
  return { msgs, quote: reference ? quoteOf(reference) : null };
}
