import type { RichItem, RichValue, Written } from './api';
import { confirmed, continues, leftOver } from './left-over';

const LINE_BREAK: RichItem = { key: 'txt', val: '\n' };

const isEmpty = ({ msgs, quote }: Written): boolean => msgs.length === 0 && !quote;

/** Two texts as one, each on its own lines; nothing where there is none. */
export function joined(
  first: Written | null | undefined,
  second: Written | null | undefined,
): Written | null {
  const [one, other] = [first, second].flatMap((text) => (text && !isEmpty(text) ? text : []));
  if (!one || !other) return one ?? null;
  return {
    txt: `${one.txt}\n${other.txt}`,
    at: [...one.at, ...other.at],
    msgs: [...one.msgs, LINE_BREAK, ...other.msgs],
    quote: other.quote ?? one.quote,
  };
}

/**
 * What the editor shows after a message was sent: the text laid aside before, and what was typed
 * behind the message.
 */
export function afterwards(held: RichValue, rest?: Written): RichValue | undefined {
  const text = joined(held.aside, rest);
  return text ? { ...text, modifyInfo: null } : undefined;
}

/**
 * What the editor shows after an edit was saved. If the user has begun something else meanwhile,
 * that stays.
 */
export function without(held: RichValue, sent: RichValue): RichValue | undefined {
  const { modifyInfo } = held;
  const isThat = modifyInfo?.id === sent.modifyInfo?.id && continues(held, sent);
  return isThat ? afterwards(held, leftOver(held, sent)) : held;
}

/**
 * What the editor shows after an edit was refused. If the user has begun something else meanwhile, the words of the
 * edit wait until that has ended.
 */
export function withRefused(held: RichValue, refused: RichValue): RichValue {
  const { modifyInfo, aside: _, ...words } = refused;
  const { modifyInfo: now } = held;
  // The user may have corrected it since, or made a new message of it.
  const isThere = now ? now.sent && now.id === modifyInfo?.id : continues(held, refused);
  if (isThere) return held;
  if (now || !isEmpty(held)) return { ...held, aside: joined(words, held.aside) };
  // What the user types next is the next message.
  const msgs = [...words.msgs, LINE_BREAK];
  return { ...words, msgs, modifyInfo: confirmed(refused), aside: held.aside };
}
