import type { Rec } from '../../../types';
import { guid } from '../../../util/guid';
import { geData } from '../main/ge-data';
import { type ClientItem, encodeItem } from './encode-item';
import { atKeyRelation } from './key-relation';
import { typeConfig } from './kinds';

export type Mention = { uid: string; name: string };

/** What a body takes over instead of making it anew. */
export interface EncodeBase {
  /** The root and the sender of the message that is changed. */
  r?: Rec;
  u?: Rec;
  at?: readonly Mention[];
  /** Message type; else the first item tells it. */
  type?: string;
}

/** A message body as it is sent, under short names. */
export type WireBody = { dt: Rec[]; r: Rec; u: Rec; at?: Rec[]; rf?: unknown };

const ownSender = (): Rec => ({
  d: 'zxBridge' in globalThis ? 'mac' : 'web_im',
  ouid: geData.uid,
  uid: geData.uid,
  cid: geData.cid,
  n: geData.user_info.name,
  a: geData.user_info.avatar,
});

function toItems(content: string | ClientItem | readonly ClientItem[]): readonly ClientItem[] {
  if (typeof content === 'string') return [{ key: 'txt', val: content }];
  return 'key' in content ? [content] : content;
}

/** Makes a message body of a text or of items. */
export function encode(
  content: string | ClientItem | readonly ClientItem[],
  base: EncodeBase = {},
): WireBody {
  const items = toItems(content);
  const type = base.type || typeConfig.get(items[0]?.key ?? '') || '0';
  const body: WireBody = {
    dt: items.map(encodeItem),
    r: { ...(base.r ?? { g: guid(), ts: geData.server_time }), type },
    u: base.u ?? ownSender(),
  };
  if (base.at?.length) body.at = base.at.map((mention) => atKeyRelation.change(mention));
  return body;
}
