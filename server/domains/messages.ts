import { counts, deliver, messageRecord } from '../delivery';
import type { Call, Commands } from '../handler';
import { notify } from '../notices';
import { Refusal } from '../wire/answer';
import { type Fields, nested, number, records, text, texts } from '../wire/fields';
import { isContact } from '../world/contacts';
import { leads } from '../world/groups';
import { EMOJI_FLAG, inboxOf, read } from '../world/inbox';
import {
  ALL_MEMBERS,
  APP,
  before,
  type Conversation,
  conversationOf,
  findMessage,
  fromOn,
  GROUP,
  idFor,
  type Message,
  peopleIn,
  SINGLE,
} from '../world/messages';
import { perUser } from '../world/per-user';
import { readableSince } from '../world/reading';

const NOTHING_THERE = '99';
const NOT_ALLOWED = '31';
const TOO_MANY_EMOJIS = '218';
const MOST_EMOJIS = 20;
const MESSAGE_CHANGED = '1003';

export const groupGone = () => new Refusal('10005001', '群聊已解散');
export const notInGroup = () => new Refusal('10005004', '你已被移出该群聊');

/** Refuses who has no business in a conversation. */
export function enter({ world, me }: Call, kind: string, id: string): Conversation {
  if (kind === GROUP) {
    const group = world.groups.get(id);
    if (!group || group.dismissed) throw groupGone();
    if (!group.members.has(me.uid)) throw notInGroup();
  }
  return conversationOf(world, me.uid, kind, id);
}

function refuseStrangers({ world, me }: Call, uid: string): void {
  const other = world.users.get(uid);
  if (!other || other.disabled) throw new Refusal('10003012', '该账号已停用或已被删除');
  if (other.cid !== me.cid && !isContact(world, me.uid, uid)) {
    throw new Refusal('10009325', '对方不是你的联系人');
  }
}

/** Clients show the sender that a body names, so it has to be the one who sends. */
function checkBody(body: string, { me }: Call): void {
  const { dt, u } = nested(body);
  const sender = text(nested(u).uid);
  if (!Array.isArray(dt) || (sender && sender !== me.uid)) {
    throw new Refusal(NOT_ALLOWED, '消息内容无效');
  }
}

/** A message that is sent again, because its answer was lost, isn't posted again. */
const sentBy = perUser(() => new Map<string, Message>());
const REMEMBERED = 2000;

function send(kind: string, id: string, input: Fields, call: Call): Fields {
  const conversation = enter(call, kind, id);
  const sent = sentBy(call.world, call.me.uid);
  const clientId = text(input.cli_msg_id);
  const key = `${kind}:${id}:${clientId}`;
  let message = clientId ? sent.get(key) : undefined;
  if (!message) {
    const body = text(input.msg);
    checkBody(body, call);
    message = deliver(
      call,
      conversation,
      {
        from: call.me.uid,
        type: text(input.msg_type),
        body,
        clientId,
        explicitFlag: number(input.explicit_flag),
        mentions: texts(input.explicit_uid_list),
      },
      call.session,
    );
    sent.set(key, message);
    const [oldest] = sent.keys();
    if (sent.size > REMEMBERED && oldest !== undefined) sent.delete(oldest);
  }
  return {
    srv_msg_id: message.id,
    msg_time: String(message.time),
    msg_order: String(message.order),
    total_user_num: counts(message).total,
  };
}

/** An id as a bound; clients write an open end in several ways. */
const bound = (value: unknown) => (['0', '-1'].includes(text(value)) ? '' : text(value));

function pull(kind: string, id: string, input: Fields, call: Call): Fields {
  const conversation = enter(call, kind, id);
  const start = bound(input.srv_msg_id_start);
  const end = bound(input.srv_msg_id_end);
  const limit = Math.min(500, Math.max(1, number(input.limit, 20)));
  const isHistory = text(input.sync_type) === '2';
  const found = isHistory
    ? before(conversation, end || start, limit)
    : fromOn(conversation, start || '0', end, limit);
  const since = readableSince(call.world, call.me.uid, conversation);
  const list = found.filter((message) => message.time >= since);
  if (list.length === 0) throw new Refusal(NOTHING_THERE, 'no message');
  return {
    msg_list: list.map((message) => messageRecord(conversation, message, call.me.uid)),
    srv_max_msg_id: conversation.messages.at(-1)?.id ?? '',
    unread_msg_num: String(inboxOf(call.world, call.me.uid).find(id)?.unread ?? 0),
  };
}

interface Reaction extends Fields {
  emoji: string;
  num: number;
  users: Fields[];
}

function readReactions(body: Fields): Reaction[] {
  return records(body.reactions).map((reaction) => ({
    ...reaction,
    emoji: text(reaction.emoji),
    num: number(reaction.num),
    users: records(reaction.users),
  }));
}

/** The body after somebody added or took back an emoji. */
function react(body: Fields, action: Fields, { me }: Call): Fields {
  const emoji = text(action.emoji);
  const reactions = readReactions(body);
  const known = reactions.find((reaction) => reaction.emoji === emoji);
  const others = known?.users.filter((user) => user.uid !== me.uid) ?? [];
  const isAdded = text(action.action) === '1';
  const users = isAdded ? [...others, { uid: me.uid, cid: me.cid, name: me.name }] : others;
  const changed = { ...known, emoji, num: users.length, users };
  if (!known && isAdded && reactions.length >= MOST_EMOJIS) {
    throw new Refusal(TOO_MANY_EMOJIS, '表情已达上限');
  }
  const next = known
    ? reactions.map((reaction) => (reaction === known ? changed : reaction))
    : [...reactions, changed];
  return { ...body, reactions: next.filter((reaction) => reaction.num > 0) };
}

/** The author may write anew; others may set or lift the mark, and a group's leaders recall. */
function rewrite(message: Message, input: Fields, call: Call, conversation: Conversation): Fields {
  const body = nested(message.body);
  const wanted = nested(input.modify_msg_content);
  const isRecall = text(input.modify_status) === '3';
  const group = call.world.groups.get(conversation.ids[0] ?? '');
  const mayChange =
    message.from === call.me.uid || (isRecall && group !== undefined && leads(group, call.me.uid));
  if (mayChange) return { ...wanted, u: body.u };
  const { pin } = nested(wanted.r);
  if (isRecall || pin === undefined) throw new Refusal(NOT_ALLOWED, '没有权限修改该消息');
  return { ...body, r: { ...nested(body.r), pin: { ...nested(pin), op_uid: call.me.uid } } };
}

export function tellOfChange(
  call: Call,
  conversation: Conversation,
  message: Message,
  reaction: Fields | undefined,
): void {
  const { world, me } = call;
  for (const uid of peopleIn(world, conversation)) {
    notify(call, uid, MESSAGE_CHANGED, {
      srv_msg_id: message.id,
      msg_content: message.body,
      conv_id: idFor(conversation, uid),
      conv_type: conversation.kind,
      edit_uid: me.uid,
      reactions_action: reaction ? text(reaction.action) : '0',
      reactions_from_uid: reaction ? me.uid : '0',
    });
  }
}

/** Shows the author in the conversation list that somebody answered with an emoji. */
function flagEmoji({ world, me }: Call, conversation: Conversation, message: Message): void {
  if (message.from === me.uid) return;
  const inbox = inboxOf(world, message.from);
  const entry = inbox.find(idFor(conversation, message.from));
  if (entry) inbox.change(entry, { flags: entry.flags | EMOJI_FLAG });
}

export const commands: Commands = {
  '10000': (input, call) => {
    const to = text(input.to_uid);
    refuseStrangers(call, to);
    return send(SINGLE, to, input, call);
  },

  '10008': (input, call) => {
    const id = text(input.to_group_id);
    const group = call.world.groups.get(id);
    const mentionsAll = texts(input.explicit_uid_list).includes(ALL_MEMBERS);
    if (group && mentionsAll && group.settings.atAll === '1' && !leads(group, call.me.uid)) {
      throw new Refusal('10005021', '仅群主和管理员可@所有人');
    }
    return send(GROUP, id, input, call);
  },

  '10011': (input, call) => {
    const id = text(input.to_app_id);
    if (!call.world.apps.has(id)) throw new Refusal('10007001', '应用不存在');
    return send(APP, id, input, call);
  },

  '10002': (input, call) => pull(SINGLE, text(input.from_uid), input, call),
  '10010': (input, call) => pull(GROUP, text(input.from_group_id), input, call),
  '10013': (input, call) => pull(APP, text(input.from_app_id), input, call),

  '10003': (input, call) => {
    const { world, hub, me } = call;
    const kind = text(input.conversation_type);
    const conversation = enter(call, kind, text(input.from_id));
    const ids = records(input.msg_read_list).map((item) => text(item.srv_msg_id));
    for (const message of read(world, conversation, me.uid, ids)) {
      hub.push(message.from, '10004', {
        conversation_type: kind,
        read_id: kind === SINGLE ? me.uid : conversation.ids[0],
        srv_msg_id: message.id,
        read_user_num: counts(message).read,
      });
    }
  },

  '10005': (input, call) => {
    const conversation = enter(call, text(input.conversation_type), text(input.to_id));
    const states = records(input.msg_ids)
      .flatMap((asked) => findMessage(conversation, text(asked.srv_msg_id)) ?? [])
      .map((message) => ({
        srv_msg_id: message.id,
        read_user_num: counts(message).read,
        total_uids: message.audience,
        uids: [...message.readers],
      }));
    return { get_type: text(input.get_type), read_status_list: states };
  },

  '10043': (input, call) => {
    const conversation = enter(call, GROUP, text(input.group_id));
    const msgs = records(input.msgs).flatMap((asked) => {
      const message = findMessage(conversation, text(asked.srv_msg_id));
      const wanted = texts(asked.uids);
      const readers = [...(message?.readers ?? [])];
      const found = readers.filter((uid) => wanted.length === 0 || wanted.includes(uid));
      return message ? [{ srv_msg_id: message.id, read_uids: found }] : [];
    });
    return { msgs };
  },

  '10017': (input, call) => {
    const conversation = enter(call, text(input.conv_type), text(input.object_id));
    const message = findMessage(conversation, text(input.modify_msg_id));
    if (!message || message.status === '3') throw new Refusal(NOT_ALLOWED, '消息不存在或已撤回');
    const content = nested(input.modify_msg_content);
    const reaction = content.emojiAction ? nested(content.emojiAction) : undefined;
    const body = reaction
      ? react(nested(message.body), reaction, call)
      : rewrite(message, input, call, conversation);
    message.body = JSON.stringify(body);
    message.changed = call.world.now();
    if (!reaction) {
      message.status = text(input.modify_status) || '2';
      message.type = text(nested(body.r).type) || message.type;
    } else if (text(reaction.action) === '1') flagEmoji(call, conversation, message);
    for (const uid of peopleIn(call.world, conversation)) {
      const inbox = inboxOf(call.world, uid);
      const entry = inbox.find(idFor(conversation, uid));
      if (entry && conversation.messages.at(-1) === message) inbox.touch(entry);
    }
    tellOfChange(call, conversation, message, reaction);
  },
};
