import { getText } from '../../lang';
import type { MessageBody, Person } from '../../types';
import { isRecord, record } from '../../values/read';
import { encodeAttribute, encodeHTML } from './escape';
import { MENTION_END } from './mention-end';

const NOBODY: readonly Person[] = [];

/** Whom a message mentions, as the server says or, until then, as it was written: the same list each time. */
export function mentionedIn({ at, client_at }: Partial<MessageBody>): readonly Person[] {
  const people = at ?? client_at ?? NOBODY;
  return people.every(isRecord) ? people : people.map(record);
}

/** Names with more "@" signs than this are not looked for. */
const SIGNS_AT_MOST = 8;

const nameOf = ({ name, n }: Person): string => name || n || '';

interface Mention {
  /** Where it begins. */
  at: number;
  uid: string;
  name: string;
}

type ByName = ReadonlyMap<string, readonly Person[]>;

function byName(people: readonly Person[], written: (name: string) => string): ByName {
  const found = new Map<string, Person[]>();
  const add = (key: string, person: Person): void => {
    const known = found.get(key);
    if (known) known.push(person);
    else found.set(key, [person]);
  };
  for (const person of people) {
    const { uid } = person;
    const name = nameOf(person);
    if (!uid) continue;
    if (name && name !== uid) add(written(name), person);
    add(written(uid), person);
  }
  return found;
}

/** A message that mentions thousands is drawn piece by piece, and often. */
const escaped = new WeakMap<readonly Person[], ByName>();

function escapedByName(people: readonly Person[]): ByName {
  const found = escaped.get(people) ?? byName(people, encodeHTML);
  escaped.set(people, found);
  return found;
}

/**
 * The people that a text mentions, by their names or ids as they stand there. Several may have one name: the
 * mentions take them in their order, and the last of them again when there are no more, since some clients
 * list a person once.
 */
export class Mentions {
  readonly #known: ByName;
  /** How many of a name have been taken. */
  readonly #taken = new Map<string, number>();

  constructor(people: readonly Person[], written?: (name: string) => string) {
    this.#known = written ? byName(people, written) : escapedByName(people);
  }

  get isEmpty(): boolean {
    return this.#known.size === 0;
  }

  /** The person whom the next mention of this name means. */
  get(key: string): Person | undefined {
    const people = this.#known.get(key);
    return people?.[this.#taken.get(key) ?? 0];
  }

  /** The mention that ends a piece of text, by the longest name that fits. */
  take(piece: string): Mention | undefined {
    let key = '';
    let start = 0;
    let at = piece.length;
    for (let signs = 0; signs < SIGNS_AT_MOST && at > 0; signs += 1) {
      at = piece.lastIndexOf('@', at - 1);
      if (at < 0) break;
      const written = piece.slice(at + 1);
      if (this.get(written)) [key, start] = [written, at];
    }
    const person = this.get(key);
    if (!person?.uid) return undefined;
    const taken = (this.#taken.get(key) ?? 0) + 1;
    if (taken < (this.#known.get(key)?.length ?? 0)) this.#taken.set(key, taken);
    return { at: start, uid: person.uid, name: nameOf(person) || key };
  }
}

/** Puts ids in place of names, and a blank in front of a mention that follows a word. */
export function nameToId(text: string, mentions: Mentions): string {
  if (mentions.isEmpty || !text.includes(MENTION_END)) return text;
  const pieces = text.split(MENTION_END);
  const rest = pieces.pop() ?? '';
  const changed = pieces.map((piece) => {
    const mention = mentions.take(piece);
    if (!mention) return piece + MENTION_END;
    const before = piece.slice(0, mention.at);
    const gap = before && /\S/.test(before.slice(-1)) ? ' ' : '';
    // An id comes from outside as a name does, and this text is not escaped again.
    return `${before}${gap}@${encodeHTML(mention.uid)}${MENTION_END}`;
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
