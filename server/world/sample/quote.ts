/*
 * Condenses an answered message into the fields that a reply carries: a readable line with author
 * and text, and parts of the original body as JSON.
 */
import { type Fields, nested, records, text } from '../../wire/fields';
import { FILE, IMAGE, LINK, LOCATION, MERGED, MIXED, VIDEO, VOICE } from '../body';
import type { Message } from '../messages';

const LABELS: Record<string, string> = {
  [IMAGE]: '[图片]',
  [MIXED]: '[图片]',
  [VOICE]: '[语音]',
  [VIDEO]: '[视频]',
  [LOCATION]: '[位置]',
  [MERGED]: '[聊天记录]',
  [FILE]: '[文件] ',
  [LINK]: '[链接] ',
};

/** What a reply keeps of the message that it answers. */
export function quote(message: Message): Fields {
  const { r, u, dt, rf } = nested(message.body);
  const [item = {}] = records(dt);
  const [content] = Object.values(item).map(nested);
  // A label that ends in a space wants a name behind it: a file without v whose n is a.pdf gives
  // “[文件] a.pdf”.
  const words = text(content?.v ?? (LABELS[message.type]?.endsWith(' ') && content?.n));
  // An answer to an answer takes over the root it finds there, so a chain of replies shares one
  // root.
  return {
    srvMsgId: message.id,
    srvRootMsgId: text(nested(rf).srvRootMsgId) || message.id,
    origtxt: { v: `@${text(nested(u).n)}：${LABELS[message.type] ?? ''}${words}` },
    originJson: JSON.stringify({ r, u, dt }),
  };
}
