import type { World } from '../../server/index';
import { post } from '../../server/world/inbox';
import { inGroup, type Message } from '../../server/world/messages';

const RECALLED = '3';

/** One message of each kind that the sample has, the newest. */
export function oneOfEachKind({ conversations }: World): Message[] {
  const messages = [...conversations.values()].flatMap((one) => one.messages);
  const sent = messages.filter(({ status }) => status !== RECALLED);
  const kinds = new Map(sent.map((message) => [message.type, message]));
  return [...kinds.values()].sort((a, b) => Number(a.type) - Number(b.type));
}

/** Brings messages into a group, with whatever is made of their bodies. */
export function postTo(
  world: World,
  group: string,
  messages: readonly Message[],
  change: (body: string) => string = (body) => body,
): void {
  for (const { from, type, body } of messages) {
    post(world, inGroup(world, group), { from, type, body: change(body) });
  }
}
