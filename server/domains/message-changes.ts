/*
 * Changes a message that was already sent: it takes an emoji reaction, a new text, a mark or a
 * recall. The command enters the conversation, finds the message and lets one of two paths work
 * out the whole next body, react for an emoji action and rewrite for the rest. These paths return
 * a new body or throw, so a refusal leaves the stored message as it was. Only then does change
 * store the body as JSON, set the time, status and type, and tell the people in the conversation.
 */
import { enter, invalid } from '../access';
import type { Call, Commands } from '../handler';
import { notify } from '../notices';
import { once } from '../repeats';
import { Refusal } from '../wire/answer';
import { type Fields, nested, number, records, text } from '../wire/fields';
import { isReserved, short } from '../world/body';
import { leads } from '../world/groups';
import { EMOJI_FLAG, inboxOf } from '../world/inbox';
import { type Conversation, findMessage, idFor, type Message, peopleIn } from '../world/messages';

const NOT_ALLOWED = '31';
const TOO_MANY_EMOJIS = '218';
const MOST_EMOJIS = 20;
const EDITED = '2';
const RECALLED = '3';
const MARKED = '1';
const MESSAGE_CHANGED = '1003';

const notAllowedToChange = () => new Refusal(NOT_ALLOWED, '没有权限修改该消息');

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
  // The caller's own entry is taken out first. Adding twice therefore leaves one entry, moved to
  // the end: with users A and B, another add by A gives B, A and a num of 2.
  const others = known?.users.filter((user) => user.uid !== me.uid) ?? [];
  const isAdded = text(action.action) === '1';
  const users = isAdded ? [...others, { uid: me.uid, cid: me.cid, name: me.name }] : others;
  // The count is derived from the list of users again on each change, so the num that was stored
  // before has no influence.
  const changed = { ...known, emoji, num: users.length, users };
  // The limit counts different emojis, not people. With 20 on the message a 21st is refused, but
  // anyone may still join one of the 20 or take one back.
  if (!known && isAdded && reactions.length >= MOST_EMOJIS) {
    throw new Refusal(TOO_MANY_EMOJIS, '表情已达上限');
  }
  const next = known
    ? reactions.map((reaction) => (reaction === known ? changed : reaction))
    : [...reactions, changed];
  // An emoji that lost its last user disappears here. So does the entry with no users that arises
  // when somebody takes back an emoji the message never had.
  return { ...body, reactions: next.filter((reaction) => reaction.num > 0) };
}

/**
 * Replaces a message by the notice that it was recalled, the only one that clients may write. They
 * may only name themselves as the one who did it.
 */
function recall(message: Message, wanted: Fields, { me, world }: Call): Fields {
  const [item, ...others] = records(wanted.dt);
  const { sender, ...tips } = nested(item?.tips);
  const content = nested(tips.content);
  // Without a sender in the tips, the one in the content counts for both. The content must
  // therefore name the caller in any case, and a sender in the tips must not contradict it.
  const named = [content.sender, sender ?? content.sender].map((one) => text(nested(one).uid));
  const isOwn = named.every((uid) => uid === me.uid);
  if (others.length > 0 || content.event !== 'recallMsg' || !isOwn) throw invalid();
  // The author's account may no longer exist. The receiver is then an empty list and the recall
  // still succeeds.
  const author = world.users.get(message.from);
  const people = { sender: short(me), receiver: author ? [short(author)] : [] };
  // The people in the notice come from the server's own user records and overwrite what the client
  // sent. The sender in the tips is dropped altogether.
  return { ...wanted, dt: [{ tips: { ...tips, content: { ...content, ...people } } }] };
}

/**
 * Marks a message, or removes its mark. Only its author or a leader of the group can change a mark.
 */
function mark(body: Fields, pin: Fields, { me }: Call, isLeader: boolean): Fields {
  const root = nested(body.r);
  const now = nested(root.pin);
  // Only a mark that is still set belongs to somebody. If B set it, C is refused unless C leads
  // the group; once it is removed, C may set a new one and is then stored as op_uid.
  const isForeign = text(now.action) === MARKED && text(now.op_uid) !== me.uid;
  if (isForeign && !isLeader) throw notAllowedToChange();
  return { ...body, r: { ...root, pin: { action: text(pin.action), op_uid: me.uid } } };
}

/**
 * Whether a change only sets or removes a mark. It then contains the text that the client knows,
 * which may be older than the message's.
 */
function isMark(body: Fields, wanted: Fields): boolean {
  const [now, next] = [nested(body.r), nested(wanted.r)];
  const [before, after] = [nested(now.pin), nested(next.pin)];
  const isOther = text(before.action) !== text(after.action);
  // A higher mts means that the client wrote a new text. With 50 stored, a changed pin sent with
  // 50 or 40 is a mark, while 51 makes it a rewrite, which only the author may do.
  return next.pin !== undefined && isOther && number(next.mts) <= number(now.mts);
}

/** The author may write anew; everybody may set a mark, and a group's leaders recall. */
function rewrite(message: Message, input: Fields, call: Call, conversation: Conversation): Fields {
  const body = nested(message.body);
  const wanted = nested(input.modify_msg_content);
  // Where the first id names no group, there are no leaders, and only the author may recall.
  const group = call.world.groups.get(conversation.ids[0] ?? '');
  const isLeader = group !== undefined && leads(group, call.me.uid);
  const isAuthor = message.from === call.me.uid;
  if (!Array.isArray(wanted.dt)) throw invalid();
  if (text(input.modify_status) === RECALLED) {
    if (!isAuthor && !isLeader) throw notAllowedToChange();
    // The undefined reactions vanish when change turns the body into JSON, so a recalled message
    // keeps none. The u part is taken from the stored body and not from the client.
    return { ...recall(message, wanted, call), u: body.u, reactions: undefined };
  }
  // This has to come before the author check below, as people may mark the messages of others. The
  // stored text is kept, and the text sent along is ignored.
  if (isMark(body, wanted)) return mark(body, nested(nested(wanted.r).pin), call, isLeader);
  if (isReserved(input.modify_msg_type, wanted)) throw invalid();
  if (!isAuthor) throw notAllowedToChange();
  // Marks and reactions stay as they are: others may have added some since the author read the
  // message.
  const { pin } = nested(body.r);
  return { ...wanted, r: { ...nested(wanted.r), pin }, u: body.u, reactions: body.reactions };
}

export function tellOfChange(
  call: Pick<Call, 'world' | 'hub' | 'me'>,
  conversation: Conversation,
  message: Message,
  reaction: Fields | undefined,
): void {
  const { world, me } = call;
  // The conversation's id is worked out for each person anew, because idFor depends on who is
  // looking. Where the change was no reaction, both reaction fields are "0".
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
  // The flag is added to those already set, so the others survive and a second emoji changes
  // nothing more.
  if (entry) inbox.change(entry, { flags: entry.flags | EMOJI_FLAG });
}

function change(input: Fields, call: Call): Fields {
  const conversation = enter(call, text(input.conv_type), text(input.object_id));
  const message = findMessage(conversation, text(input.modify_msg_id));
  // A recall is final: no later edit, mark or reaction gets past this check.
  if (!message || message.status === RECALLED) throw new Refusal(NOT_ALLOWED, '消息不存在或已撤回');
  const content = nested(input.modify_msg_content);
  const reaction = content.emojiAction ? nested(content.emojiAction) : undefined;
  const body = reaction
    ? react(nested(message.body), reaction, call)
    : rewrite(message, input, call, conversation);
  // Whatever can refuse the change has run by now. Keep new checks above this line, or a refused
  // change would be stored in part.
  message.body = JSON.stringify(body);
  message.changed = call.world.now();
  if (!reaction) {
    message.status = text(input.modify_status) === RECALLED ? RECALLED : EDITED;
    // A body that names no type in its r part leaves the message with the type it had.
    message.type = text(nested(body.r).type) || message.type;
  } else if (text(reaction.action) === '1') flagEmoji(call, conversation, message);
  for (const uid of peopleIn(call.world, conversation)) {
    const inbox = inboxOf(call.world, uid);
    const entry = inbox.find(idFor(conversation, uid));
    // Only a change to the newest message touches the inbox entries; changing an older one leaves
    // them alone.
    if (entry && conversation.messages.at(-1) === message) inbox.touch(entry);
  }
  tellOfChange(call, conversation, message, reaction);
  return {};
}

export const commands: Commands = {
  '10017': (input, call) =>
    once(call, `change:${text(input.modify_msg_id)}`, input, () => change(input, call)),
};
