import { inboxOf } from './inbox';
import { type Conversation, GROUP, type Message } from './messages';
import type { World } from './world';

/**
 * From which time on a user may read a conversation. A group can hide its earlier messages from new
 * members.
 */
export function readableSince(world: World, uid: string, { kind, ids }: Conversation): number {
  const group = kind === GROUP ? world.groups.get(ids[0] ?? '') : undefined;
  return group?.settings.history === '0' ? (group.members.get(uid)?.joined ?? 0) : 0;
}

export interface Found {
  conversation: Conversation;
  message: Message;
}

/** The messages of one or all conversations that somebody may read, newest first. */
export function readable(world: World, uid: string, only?: Conversation): Found[] {
  const known = inboxOf(world, uid)
    .entries.filter((entry) => entry.active && !entry.deleted)
    .map((entry) => entry.conversation);
  return (only ? known.filter((conversation) => conversation === only) : known)
    .flatMap((conversation) => {
      const since = readableSince(world, uid, conversation);
      return conversation.messages
        .filter((message) => message.time >= since)
        .map((message) => ({ conversation, message }));
    })
    .sort(
      (left, right) =>
        right.message.time - left.message.time || right.message.order - left.message.order,
    );
}
