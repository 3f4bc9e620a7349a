import type { RichValue, Written } from './api';
import { continues, leftOver } from './left-over';

const isEmpty = ({ msgs, quote }: Written): boolean => msgs.length === 0 && !quote;

/** Two texts as one; nothing where there is none. */
export function joined(
  first: Written | null | undefined,
  second: Written | null | undefined,
): Written | null {
  const [one, other] = [first, second].flatMap((text) => (text && !isEmpty(text) ? text : []));
  if (!one || !other) return one ?? null;
  return {
    txt: one.txt + other.txt,
    at: [...one.at, ...other.at],
    msgs: [...one.msgs, ...other.msgs],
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
