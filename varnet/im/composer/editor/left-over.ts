import type { RichItem, RichValue } from './api';
import { contentOf, type Parts } from './to-value';

/** Whether an item still starts with what was sent of it. */
function holds(now: RichItem | undefined, sent: RichItem): boolean {
  if (sent.key === 'txt') return now?.key === 'txt' && now.val.startsWith(sent.val);
  return now?.key === 'img' && now.file === sent.file && now.mid === sent.mid;
}

function partsOf(items: readonly RichItem[], at: Parts['at']): Parts {
  const parts: Parts = { texts: [''], pictures: [], at };
  for (const item of items) {
    if (item.key === 'txt') parts.texts[parts.texts.length - 1] += item.val;
    else {
      parts.pictures.push(item);
      parts.texts.push('');
    }
  }
  return parts;
}

/** The items behind those that were sent. Nothing where somebody has changed these: then all of it is new. */
function behind(held: readonly RichItem[], sent: readonly RichItem[]): RichItem[] | undefined {
  if (!sent.every((item, place) => holds(held[place], item))) return undefined;
  return held.flatMap((item, place): RichItem[] => {
    const before = sent[place];
    if (!before) return [item];
    if (item.key !== 'txt' || before.key !== 'txt') return [];
    return [{ key: 'txt', val: item.val.slice(before.val.length) }];
  });
}

/** What has come into an editor or a draft since it was sent, if anything has. */
export function leftOver(held: RichValue, sent: RichValue): RichValue | undefined {
  const items = behind(held.msgs, sent.msgs);
  const content = items ? contentOf(partsOf(items, held.at.slice(sent.at.length))) : held;
  const quote = held.quote?.serverId === sent.quote?.serverId ? null : held.quote;
  const modifyInfo = held.modifyInfo?.id === sent.modifyInfo?.id ? null : held.modifyInfo;
  if (content.msgs.length === 0 && !quote) return undefined;
  return { ...content, quote, modifyInfo };
}
