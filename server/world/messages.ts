import { compareIds } from './ids';
import type { World } from './world';

export const SINGLE = '1';
export const GROUP = '2';
export const APP = '3';

export const TIPS = '11';

/** Everybody's id in a list of mentions. */
export const ALL_MEMBERS = '18446744073709551615';

export interface Message {
  id: string;
  clientId: string;
  /** User or application. */
  from: string;
  type: string;
  /** JSON text. */
  body: string;
  order: number;
  time: number;
  explicitFlag: number;
  mentions: string[];
  /** "1" as sent, "2" edited, "3" recalled. */
  status: string;
  changed: number;
  /** Who should read it: the members at that time without the sender. */
  audience: string[];
  readers: Set<string>;
}

export interface Conversation {
  kind: string;
  /** Two users, a group, or an application with a user. */
  ids: string[];
  messages: Message[];
}

export const singleWith = (world: World, uid: string, peer: string) =>
  conversation(world, SINGLE, [uid, peer].sort(compareIds));
export const inGroup = (world: World, id: string) => conversation(world, GROUP, [id]);
export const withApp = (world: World, app: string, uid: string) =>
  conversation(world, APP, [app, uid]);

function conversation(world: World, kind: string, ids: string[]): Conversation {
  const key = [kind, ...ids].join(':');
  const known = world.conversations.get(key);
  if (known) return known;
  const made: Conversation = { kind, ids, messages: [] };
  world.conversations.set(key, made);
  return made;
}

export function peopleIn(world: World, { kind, ids }: Conversation): string[] {
  if (kind === GROUP) return [...(world.groups.get(ids[0] ?? '')?.members.keys() ?? [])];
  if (kind === APP) return ids.slice(1);
  return [...new Set(ids)];
}

/** The id by which a user knows the conversation: the other user, the group or the application. */
export function idFor({ kind, ids }: Conversation, uid: string): string {
  const [first = '', second = ''] = ids;
  if (kind !== SINGLE) return first;
  return first === uid ? second : first;
}

/** Position of the first message whose id isn't smaller. */
function positionOf(messages: Message[], id: string): number {
  let low = 0;
  let high = messages.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (compareIds(messages[middle]?.id ?? '', id) < 0) low = middle + 1;
    else high = middle;
  }
  return low;
}

export function findMessage({ messages }: Conversation, id: string): Message | undefined {
  const found = messages[positionOf(messages, id)];
  return found?.id === id ? found : undefined;
}

/** Messages with ids from start to end, both included, oldest first; an empty end is an open one. */
export function between({ messages }: Conversation, start: string, end: string): Message[] {
  const last = end ? positionOf(messages, String(BigInt(end) + 1n)) : messages.length;
  return messages.slice(start ? positionOf(messages, start) : 0, last);
}
