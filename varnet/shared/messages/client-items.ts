import type { ClientItem, MessageBody } from '../types';
import { table, text } from '../values/read';
import { allItems } from './items';
import { kindOf, messageKinds, type Outgoing } from './kinds';

export const clientDataBuilders = table(
  Object.fromEntries(messageKinds.map(({ type, build }) => [type, build])),
);

/** The items of a message. A type that nobody can send has one empty entry. */
export function msgValue2ClientDt(type: string, value: unknown): (ClientItem | undefined)[] {
  const items = clientDataBuilders[type]?.(value);
  return Array.isArray(items) ? items : [items];
}

/** What forwarding a message sends; nothing when there is nothing in it. */
export function forwardedMessage(msg: MessageBody): Outgoing | undefined {
  const messageType = text(msg.r?.type);
  const items = allItems(msg);
  if (!messageType || !items[0]) return undefined;
  return kindOf(messageType).forwarded?.(items) ?? { messageType, value: items[0] };
}
