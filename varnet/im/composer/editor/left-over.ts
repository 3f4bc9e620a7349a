import type { ModifyInfo, RichItem, RichValue, Written } from './api';
import { contentOf, type Parts } from './to-value';

/** Whether an item still begins with what was sent of it. */
function holds(now: RichItem | undefined, sent: RichItem): boolean {
  if (sent.key === 'txt') return now?.key === 'txt' && now.val.startsWith(sent.val);
  return now?.key === 'img' && now.mid === sent.mid && (!sent.file || now.file === sent.file);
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

/** Whether a text still begins with everything that was sent, unchanged. */
export const continues = ({ msgs }: Written, sent: Written): boolean =>
  sent.msgs.every((item, place) => holds(msgs[place], item));

/** The items behind those that were sent. */
function behind(held: readonly RichItem[], sent: readonly RichItem[]): RichItem[] {
  return held.flatMap((item, place): RichItem[] => {
    const before = sent[place];
    if (!before) return [item];
    if (item.key !== 'txt' || before.key !== 'txt') return [];
    return [{ key: 'txt', val: item.val.slice(before.val.length) }];
  });
}

/**
 * What was added to an editor or a draft since it was sent, if anything. If the sent part was
 * changed, all of it counts as new.
 */
export function leftOver(held: Written, sent: Written): Written | undefined {
  const rest = () => partsOf(behind(held.msgs, sent.msgs), held.at.slice(sent.at.length));
  const content = continues(held, sent) ? contentOf(rest()) : held;
  const quote = held.quote?.serverId === sent.quote?.serverId ? null : held.quote;
  if (content.msgs.length === 0 && !quote) return undefined;
  return { ...content, quote };
}

/** Whether something stands behind what was sent, and begins on a line of its own. */
export function hasNextLine({ msgs }: Written, sent: Written): boolean {
  const [first] = behind(msgs, sent.msgs).filter((item) => item.key === 'img' || item.val);
  return first?.key === 'txt' && /^[\r\n]/.test(first.val);
}

/** The edit's `modifyInfo` with the text that the user has just confirmed. */
export function confirmed({ modifyInfo, aside: _, ...text }: RichValue): ModifyInfo | null {
  const msgs = text.msgs.map(
    (item): RichItem => (item.key === 'img' ? { key: 'img', mid: item.mid } : item),
  );
  return modifyInfo && { ...modifyInfo, sent: { ...text, msgs } };
}

/** The edit alone, without what has come behind it. */
export function withoutNext(held: RichValue): RichValue {
  const { msgs = [], at = [], quote = null } = held.modifyInfo?.sent ?? {};
  return {
    ...held,
    quote,
    at: held.at.slice(0, at.length),
    // Here the pictures have their files.
    msgs: msgs.map((item, place) => (item.key === 'img' ? (held.msgs[place] ?? item) : item)),
  };
}
