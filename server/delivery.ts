import type { Visit } from './handler';
import type { Fields } from './wire/fields';
import { type Draft, post, read } from './world/inbox';
import {
  APP,
  type Conversation,
  GROUP,
  idFor,
  type Message,
  peopleIn,
  SINGLE,
} from './world/messages';
import { perWorld } from './world/per-user';
import type { Session } from './world/sessions';

/** Commands that announce a message, by the kind of its conversation. */
const ARRIVALS: Record<string, string> = { [SINGLE]: '10001', [GROUP]: '10009', [APP]: '10012' };

function arrival(conversation: Conversation, message: Message, uid: string): Fields {
  const common = { srv_msg_id: message.id, push_msg: message.body };
  if (conversation.kind === GROUP) return { ...common, from_group_id: conversation.ids[0] };
  if (conversation.kind === APP) return { ...common, from_app_id: conversation.ids[0] };
  const peer = idFor(conversation, uid);
  const [from, to] = message.from === uid ? [uid, peer] : [peer, uid];
  return { ...common, from_uid: from, to_uid: to };
}

export interface Delivered {
  conversation: Conversation;
  message: Message;
}

/** Told of every message, after everybody's devices. */
export const onDelivery = perWorld(() => new Set<(delivered: Delivered) => void>());

/** Posts a message and tells every device of everybody concerned but the one that sent it. */
export function deliver(
  { world, hub }: Pick<Visit, 'world' | 'hub'>,
  conversation: Conversation,
  draft: Draft,
  sending?: Session,
): Message {
  const message = post(world, conversation, draft);
  const command = ARRIVALS[conversation.kind] ?? '';
  for (const uid of peopleIn(world, conversation)) {
    hub.push(uid, command, arrival(conversation, message, uid), sending);
  }
  for (const hear of onDelivery(world)) hear({ conversation, message });
  return message;
}

/** Notes that somebody has read messages, and tells their senders. Gives those that were new to him. */
export function readBy(
  { world, hub }: Pick<Visit, 'world' | 'hub'>,
  conversation: Conversation,
  uid: string,
  ids: string[],
): Message[] {
  const { kind } = conversation;
  const news = read(world, conversation, uid, ids);
  for (const message of news) {
    hub.push(message.from, '10004', {
      conversation_type: kind,
      read_id: kind === SINGLE ? uid : conversation.ids[0],
      srv_msg_id: message.id,
      read_user_num: counts(message).read,
    });
  }
  return news;
}

/**
 * How many people a message has, and how many of them have read it. The sender counts as one who
 * has.
 */
export const counts = ({ audience, readers }: Message) => ({
  total: String(audience.length + 1),
  read: String(readers.size + 1),
});

/** A message as pulls answer it to one of its readers. */
export function messageRecord(conversation: Conversation, message: Message, uid: string): Fields {
  const { kind, ids } = conversation;
  const { total, read } = counts(message);
  return {
    srv_msg_id: message.id,
    cli_msg_id: message.clientId,
    msg: message.body,
    msg_type: message.type,
    msg_order: String(message.order),
    msg_time: String(message.time),
    from_uid: message.from,
    to_uid: kind === SINGLE && message.from === uid ? idFor(conversation, uid) : uid,
    group_id: kind === GROUP ? ids[0] : '0',
    explicit_flag: String(message.explicitFlag),
    modify_msg_id: message.status === '1' ? '0' : message.id,
    modify_status: message.status,
    msg_total_user_num: total,
    msg_read_user_num: read,
  };
}
