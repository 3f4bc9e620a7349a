import { getText } from '../../lang';
import { list, record } from '../../read';
import type { MessageBody, Person } from '../../types';
import { encodeAttribute, encodeHTML } from './escape';

/** Whom a message mentions, as the server says or, until then, as it was written. */
export const mentionedIn = ({ at, client_at }: Partial<MessageBody>): Person[] =>
  list(at ?? client_at).map(record);

/** Ends the name in a mention: a blank that nobody types. */
const END = '\u2004';

/** Names with more "@" signs than this are not looked for. */
const SIGNS_AT_MOST = 8;

const nameOf = ({ name, n }: Person): string => name || n || '';

/** The people that a text mentions, found by name or id as they stand in the escaped text. */
export type Mentions = ReadonlyMap<string, Person>;

export function mentionsOf(people: readonly Person[]): Mentions {
  const found = new Map<string, Person>();
  for (const person of people) {
    for (const key of [nameOf(person), person.uid].map(encodeHTML)) {
      if (key && !found.has(key)) found.set(key, person);
    }
  }
  return found;
}

/** The mention that ends a piece of text: its place, and whom it names. */
function lastMention(piece: string, mentions: Mentions): { at: number; uid: string } | undefined {
  let found: { at: number; uid: string } | undefined;
  let at = piece.length;
  for (let signs = 0; signs < SIGNS_AT_MOST && at > 0; signs += 1) {
    at = piece.lastIndexOf('@', at - 1);
    if (at < 0) break;
    const uid = mentions.get(piece.slice(at + 1))?.uid;
    if (uid) found = { at, uid };
  }
  return found;
}

/** Puts ids in place of names, and a blank in front of a mention that follows a word. */
export function nameToId(text: string, mentions: Mentions): string {
  if (mentions.size === 0 || !text.includes(END)) return text;
  const pieces = text.split(END);
  const rest = pieces.pop() ?? '';
  const changed = pieces.map((piece) => {
    const mention = lastMention(piece, mentions);
    if (!mention) return piece + END;
    const before = piece.slice(0, mention.at);
    const gap = /\S/.test(before.slice(-1)) ? ' ' : '';
    // An id comes from outside as a name does, and this text is not escaped again.
    return `${before}${gap}@${encodeHTML(mention.uid)}${END}`;
  });
  return changed.join('') + rest;
}

/** The element of a mention; whether the person has read the message shows when that is known. */
export function mentionHtml(person: Person, typed: string, readers?: ReadonlySet<string>): string {
  const id = person.uid || '0';
  const isKnown = readers !== undefined && id !== '0';
  const isRead = readers?.has(id);
  const state = isRead ? 'at-is-read' : 'at-is-unread';
  const name = encodeAttribute(nameOf(person)) || typed.replaceAll('"', '&quot;');
  const classes = isKnown ? `msg-info-at ${state}` : 'msg-info-at';
  const told = isRead
    ? getText('messagePage.status.read', '已读')
    : getText('messagePage.status.unread', '未读');
  const title = isKnown ? told : '';
  return `<span data-type="at" data-id="${encodeAttribute(id)}" data-name="${name}" class="${classes}" title="${title}">@${name} </span>`;
}
