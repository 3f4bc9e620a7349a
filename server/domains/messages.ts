/*
 * Sends messages, hands out pages of them and tells who has read them, for conversations with a
 * person, a group or an app. The three sending commands differ in their check of the receiver and
 * share send, just as the three pulling commands share pull. Work on messages starts with enter,
 * which yields the conversation that the later steps use. The two commands that report readers
 * look up the ids they are asked for in that conversation alone and leave out those they do not
 * find.
 */
import { enter, invalid, knows } from '../access';
import { counts, deliver, messageRecord, readBy } from '../delivery';
import type { Call, Commands } from '../handler';
import { tellOtherDevices } from '../notices';
import { pulledPage } from '../pull';
import { once } from '../repeats';
import { Refusal } from '../wire/answer';
import { type Fields, nested, number, records, text, texts } from '../wire/fields';
import { isReserved } from '../world/body';
import { leads } from '../world/groups';
import { inboxOf } from '../world/inbox';
import { ALL_MEMBERS, APP, findMessage, GROUP, idFor, SINGLE } from '../world/messages';

const NOTHING_THERE = '99';

function refuseStrangers(call: Call, uid: string): void {
  const other = call.world.users.get(uid);
  // An account that is missing and one that is disabled get the same answer; only an active one is
  // then checked for being known to the caller.
  if (!other || other.disabled) throw new Refusal('10003012', '该账号已停用或已被删除');
  if (!knows(call, other)) throw new Refusal('10009325', '对方不是你的联系人');
}

/**
 * Checks the body of a new message. It must not name another sender, since clients show that name.
 * Notices and cards are refused: only the server and applications write those.
 * Reactions and marks are removed.
 */
function ownBody({ msg, msg_type }: Fields, { me }: Call): string {
  const body = text(msg);
  const { reactions, ...content } = nested(body);
  const { pin, ...root } = nested(content.r);
  const sender = text(nested(content.u).uid);
  // A body without a sender is accepted, but one that names anybody except the caller is not. The
  // content has to be a list even if it is empty.
  if (!Array.isArray(content.dt) || (sender && sender !== me.uid)) throw invalid();
  if (isReserved(msg_type, content)) throw invalid();
  const isNew = reactions === undefined && pin === undefined;
  // A body with neither reactions nor a mark is passed on exactly as the client wrote it.
  // Otherwise it is written anew from the parts that remain.
  return isNew ? body : JSON.stringify({ ...content, r: root });
}

/** Posts a message, once for each id that clients give theirs. */
function send(
  kind: string,
  id: string,
  input: Fields,
  call: Call,
  checkReceiver: () => void,
): Fields {
  return once(call, `${kind}:${id}`, input, () => {
    // This runs before enter, so the specific refusal, such as that of a disabled account, comes
    // ahead of any that enter would give.
    checkReceiver();
    const conversation = enter(call, kind, id);
    const body = ownBody(input, call);
    // The sender is the caller of the command and is never read from the input.
    const draft = {
      from: call.me.uid,
      type: text(input.msg_type),
      body,
      clientId: text(input.cli_msg_id),
      explicitFlag: number(input.explicit_flag),
      mentions: texts(input.explicit_uid_list),
    };
    const message = deliver(call, conversation, draft, call.session);
    return {
      srv_msg_id: message.id,
      msg_time: String(message.time),
      msg_order: String(message.order),
      total_user_num: counts(message).total,
    };
  });
}

function pull(kind: string, id: string, input: Fields, call: Call): Fields {
  const conversation = enter(call, kind, id);
  const list = pulledPage(call, conversation, input);
  // An empty page is answered by a refusal with its own code and not by an empty list.
  if (list.length === 0) throw new Refusal(NOTHING_THERE, 'no message');
  // The highest id is that of the conversation's newest message, which need not be on this page.
  // The unread count is 0 if the caller's inbox has no entry for the conversation.
  return {
    msg_list: list.map((message) => messageRecord(conversation, message, call.me.uid)),
    srv_max_msg_id: conversation.messages.at(-1)?.id ?? '',
    unread_msg_num: String(inboxOf(call.world, call.me.uid).find(id)?.unread ?? 0),
  };
}

export const commands: Commands = {
  '10000': (input, call) => {
    const to = text(input.to_uid);
    return send(SINGLE, to, input, call, () => refuseStrangers(call, to));
  },

  '10008': (input, call) => {
    const id = text(input.to_group_id);
    return send(GROUP, id, input, call, () => {
      const group = call.world.groups.get(id);
      const mentionsAll = texts(input.explicit_uid_list).includes(ALL_MEMBERS);
      // The restriction holds only where the group's setting is "1", and its leaders are exempt.
      // An unknown group passes here and is left to enter, which send calls next.
      if (group && mentionsAll && group.settings.atAll === '1' && !leads(group, call.me.uid)) {
        throw new Refusal('10005021', '仅群主和管理员可@所有人');
      }
    });
  },

  '10011': (input, call) => {
    const id = text(input.to_app_id);
    return send(APP, id, input, call, () => {
      if (!call.world.apps.has(id)) throw new Refusal('10007001', '应用不存在');
    });
  },

  '10002': (input, call) => pull(SINGLE, text(input.from_uid), input, call),
  '10010': (input, call) => pull(GROUP, text(input.from_group_id), input, call),
  '10013': (input, call) => pull(APP, text(input.from_app_id), input, call),

  '10003': (input, call) => {
    const { me } = call;
    const kind = text(input.conversation_type);
    const conversation = enter(call, kind, text(input.from_id));
    const ids = records(input.msg_read_list).map((item) => text(item.srv_msg_id));
    const news = readBy(call, conversation, me.uid, ids);
    // The caller's other devices hear of it only if readBy reports something new, so a report
    // without news stays quiet.
    if (news.length > 0) tellOtherDevices(call, kind, idFor(conversation, me.uid));
  },

  '10005': (input, call) => {
    const conversation = enter(call, text(input.conversation_type), text(input.to_id));
    // An id without a message yields an empty list, which flatMap drops, so the answer may be
    // shorter than the request.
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
      // Naming nobody asks for all readers. With readers A, B and C, a request for B and D gives
      // only B.
      const found = readers.filter((uid) => wanted.length === 0 || wanted.includes(uid));
      return message ? [{ srv_msg_id: message.id, read_uids: found }] : [];
    });
    return { msgs };
  },
};
