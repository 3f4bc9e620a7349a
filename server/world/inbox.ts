import { followsOf } from './follows';
import {
  ALL_MEMBERS,
  type Conversation,
  findMessage,
  idFor,
  type Message,
  peopleIn,
  TIPS,
} from './messages';
import { perUser } from './per-user';
import type { World } from './world';

const AT_FLAG = 1;
const AUDIO_FLAG = 2;
const FOLLOW_FLAG = 4;
export const EMOJI_FLAG = 16;

/** A line of a user's conversation list. */
export interface Entry {
  conversation: Conversation;
  id: string;
  unread: number;
  flags: number;
  muted: boolean;
  /** When it was pinned to the top; 0 when it isn't. */
  pinned: number;
  updated: number;
  deleted: boolean;
  active: boolean;
  /** Version of the list in which this line last changed. */
  version: number;
}

/** A user's conversation list, with a version that rises with every change. */
class Inbox {
  version = 0;
  readonly #entries = new Map<string, Entry>();

  constructor(private readonly uid: string) {}

  get entries(): Entry[] {
    return [...this.#entries.values()];
  }

  restore(version: number, entries: readonly Entry[]): void {
    this.version = version;
    this.#entries.clear();
    for (const entry of entries) this.#entries.set(entry.id, entry);
  }

  find(id: string): Entry | undefined {
    const entry = this.#entries.get(id);
    return entry?.deleted ? undefined : entry;
  }

  /** The line of a conversation, made when it is missing or was deleted. */
  open(conversation: Conversation, now: number): Entry {
    const id = idFor(conversation, this.uid);
    const known = this.#entries.get(id);
    if (known?.deleted) {
      const anew = { deleted: false, active: true, unread: 0, flags: 0, updated: now };
      this.change(known, anew);
    }
    if (known) return known;
    const entry: Entry = {
      conversation,
      id,
      unread: 0,
      flags: 0,
      muted: false,
      pinned: 0,
      updated: now,
      deleted: false,
      active: true,
      version: 0,
    };
    this.#entries.set(id, entry);
    this.touch(entry);
    return entry;
  }

  change(entry: Entry, fields: Partial<Entry>): void {
    Object.assign(entry, fields);
    this.touch(entry);
  }

  touch(entry: Entry): void {
    this.version += 1;
    entry.version = this.version;
  }
}

export const inboxOf = perUser((uid) => new Inbox(uid));

export function isMentioned(message: Message, uid: string): boolean {
  return message.mentions.includes(uid) || message.mentions.includes(ALL_MEMBERS);
}

export interface Draft {
  from: string;
  type: string;
  body: string;
  clientId?: string;
  time?: number;
  explicitFlag?: number;
  mentions?: string[];
  /** For a message of the past: who hasn't read it yet; everybody else has. */
  unreadBy?: string[];
}

/** Puts a message into its conversation and into the lists of everybody who takes part. */
export function post(world: World, conversation: Conversation, draft: Draft): Message {
  const { unreadBy } = draft;
  const people = peopleIn(world, conversation);
  const audience = people.filter((uid) => uid !== draft.from);
  const time = draft.time ?? world.now();
  const message: Message = {
    id: world.messageIds.next(time),
    clientId: draft.clientId ?? '0',
    from: draft.from,
    type: draft.type,
    body: draft.body,
    order: (conversation.messages.at(-1)?.order ?? 0) + 1,
    time,
    explicitFlag: draft.explicitFlag ?? 0,
    mentions: draft.mentions ?? [],
    status: '1',
    changed: time,
    audience,
    readers: new Set(unreadBy && audience.filter((uid) => !unreadBy.includes(uid))),
  };
  conversation.messages.push(message);
  for (const uid of people) arrive(world, conversation, message, uid);
  return message;
}

function arrive(world: World, conversation: Conversation, message: Message, uid: string): void {
  const inbox = inboxOf(world, uid);
  const entry = inbox.open(conversation, message.time);
  if (message.from === uid || message.type === TIPS || message.readers.has(uid)) {
    inbox.change(entry, { updated: message.time });
    return;
  }
  const mentioned = isMentioned(message, uid) ? AT_FLAG : 0;
  const followed = followsOf(world, uid).has(message.from) ? FOLLOW_FLAG : 0;
  inbox.change(entry, {
    updated: message.time,
    unread: entry.unread + 1,
    flags: entry.flags | mentioned | followed | (message.explicitFlag & AUDIO_FLAG),
  });
}

/** The messages that the unread count stands for: the newest ones of others. */
function waiting({ messages }: Conversation, uid: string, count: number): Set<Message> {
  const found = new Set<Message>();
  for (let at = messages.length - 1; at >= 0 && found.size < count; at -= 1) {
    const message = messages[at];
    if (message && message.from !== uid && message.type !== TIPS) found.add(message);
  }
  return found;
}

/** Notes that a user has read messages; gives those that were unread before. */
export function read(
  world: World,
  conversation: Conversation,
  uid: string,
  ids: string[],
): Message[] {
  const news = ids
    .flatMap((id) => findMessage(conversation, id) ?? [])
    .filter((message) => message.audience.includes(uid) && !message.readers.has(uid));
  for (const message of news) message.readers.add(uid);
  const inbox = inboxOf(world, uid);
  const entry = inbox.find(idFor(conversation, uid));
  // The count may be lower than the number of unread messages, since a client can clear it before
  // it reports what was read.
  const counted = waiting(conversation, uid, entry?.unread ?? 0);
  const unread = [...counted].filter((message) => !news.includes(message)).length;
  if (entry && unread < counted.size) inbox.change(entry, { unread });
  return news;
}

/** Lines that changed since a version, oldest change first. */
export function changesSince(inbox: Inbox, version: number): Entry[] {
  return inbox.entries
    .filter((entry) => entry.version > version)
    .sort((left, right) => left.version - right.version);
}
