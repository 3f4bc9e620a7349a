import { enter, invalid, ownItems } from '../access';
import type { Call, Commands } from '../handler';
import { notify } from '../notices';
import { once } from '../repeats';
import { Refusal } from '../wire/answer';
import { type Fields, nested, number, records, text } from '../wire/fields';
import { leads } from '../world/groups';
import { EMOJI_FLAG, inboxOf } from '../world/inbox';
import { type Conversation, findMessage, idFor, type Message, peopleIn } from '../world/messages';

const NOT_ALLOWED = '31';
const TOO_MANY_EMOJIS = '218';
const MOST_EMOJIS = 20;
const EDITED = '2';
const RECALLED = '3';
const MESSAGE_CHANGED = '1003';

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
  const isRecall = text(input.modify_status) === RECALLED;
  const group = call.world.groups.get(conversation.ids[0] ?? '');
  const mayChange =
    message.from === call.me.uid || (isRecall && group !== undefined && leads(group, call.me.uid));
  if (!Array.isArray(wanted.dt)) throw invalid();
  if (mayChange) {
    // Somebody may have reacted since the author read the message.
    const reactions = isRecall ? undefined : body.reactions;
    return { ...wanted, dt: ownItems(call, wanted.dt), u: body.u, reactions };
  }
  const { pin } = nested(wanted.r);
  if (isRecall || pin === undefined) throw new Refusal(NOT_ALLOWED, '没有权限修改该消息');
  return { ...body, r: { ...nested(body.r), pin: { ...nested(pin), op_uid: call.me.uid } } };
}

export function tellOfChange(
  call: Pick<Call, 'world' | 'hub' | 'me'>,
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

function change(input: Fields, call: Call): Fields {
  const conversation = enter(call, text(input.conv_type), text(input.object_id));
  const message = findMessage(conversation, text(input.modify_msg_id));
  if (!message || message.status === RECALLED) throw new Refusal(NOT_ALLOWED, '消息不存在或已撤回');
  const content = nested(input.modify_msg_content);
  const reaction = content.emojiAction ? nested(content.emojiAction) : undefined;
  const body = reaction
    ? react(nested(message.body), reaction, call)
    : rewrite(message, input, call, conversation);
  message.body = JSON.stringify(body);
  message.changed = call.world.now();
  if (!reaction) {
    message.status = text(input.modify_status) === RECALLED ? RECALLED : EDITED;
    message.type = text(nested(body.r).type) || message.type;
  } else if (text(reaction.action) === '1') flagEmoji(call, conversation, message);
  for (const uid of peopleIn(call.world, conversation)) {
    const inbox = inboxOf(call.world, uid);
    const entry = inbox.find(idFor(conversation, uid));
    if (entry && conversation.messages.at(-1) === message) inbox.touch(entry);
  }
  tellOfChange(call, conversation, message, reaction);
  return {};
}

export const commands: Commands = {
  '10017': (input, call) =>
    once(call, `change:${text(input.modify_msg_id)}`, input, () => change(input, call)),
};
