/*
 * Keeps messages stuck to the top of a conversation and lists the pinned ones. The two are stored
 * apart: stuck marks are in stuckIn, as message id to the uid of whoever set them, while a pin is
 * read from the message's own body. Sticking and unsticking first change the marks, then tell the
 * people in the conversation.
 */
import { enter } from '../access';
import { deliver } from '../delivery';
import type { Call, Endpoints } from '../handler';
import { notify } from '../notices';
import { Refusal } from '../wire/answer';
import { type Fields, nested, number, text, texts } from '../wire/fields';
import { senderOf, tips } from '../world/body';
import { type Conversation, findMessage, idFor, peopleIn, TIPS } from '../world/messages';
import { stuckIn } from '../world/stuck';

const STUCK = '13001';

/**
 * Marks whose message can't be found are left out, so the result may be shorter than the marks.
 */
function infos(conversation: Conversation, marks: Iterable<[string, string]>): Fields[] {
  return [...marks].flatMap(([id, operator]) => {
    const message = findMessage(conversation, id);
    return message ? [{ message_id: id, message_info: message.body, operator_id: operator }] : [];
  });
}

const entered = (input: Fields, call: Call) =>
  enter(call, text(input.conversation_type) || '1', text(input.conversation_id));

/**
 * The conversation's id is worked out for each receiver, as idFor depends on the uid. Besides
 * these notices, a tip is delivered into the conversation itself.
 */
function tell(call: Call, conversation: Conversation, isStuck: boolean, marks: Fields[]): void {
  const body = tips(
    isStuck ? 'stickMessage' : 'cancelStickMessage',
    senderOf(call.me),
    [],
    call.world.now(),
  );
  for (const uid of peopleIn(call.world, conversation)) {
    const datas = { conversation_id: idFor(conversation, uid), message_infos: marks };
    notify(call, uid, STUCK, { event: isStuck ? 1 : 0, datas });
  }
  deliver(call, conversation, { from: call.me.uid, type: TIPS, body });
}

export const endpoints: Endpoints = {
  'gointerface/session/stickMessage': (input, call) => {
    const conversation = entered(input, call);
    const ids = texts(input.message_ids).filter((id) => findMessage(conversation, id));
    if (ids.length === 0) throw new Refusal('31', '消息不存在');
    const marks = new Map(ids.map((id) => [id, call.me.uid]));
    // Replaces the earlier marks instead of adding to them: if A and B are stuck and C is sent,
    // only C remains.
    stuckIn.set(conversation, marks);
    const message_infos = infos(conversation, marks);
    tell(call, conversation, true, message_infos);
    return { datas: { message_infos } };
  },

  'gointerface/session/cancelStickMessage': (input, call) => {
    const conversation = entered(input, call);
    const marks = stuckIn.get(conversation) ?? new Map<string, string>();
    // Collected before the deletion, because `tell` still needs the operators of the removed
    // marks. If none of the ids was stuck, nobody is told.
    const gone = [...marks].filter(([id]) => texts(input.message_ids).includes(id));
    for (const [id] of gone) marks.delete(id);
    if (gone.length > 0) tell(call, conversation, false, infos(conversation, gone));
  },

  'gointerface/session/getStickMessage': (input, call) => {
    const conversation = entered(input, call);
    return { datas: { message_infos: infos(conversation, stuckIn.get(conversation) ?? []) } };
  },

  /** Messages marked for everybody, the last marked first. */
  'gointerface/client/getPinMsg': (input, call) => {
    // A missing or zero from_ts means no upper limit. The comparison is strict, so a client can
    // pass the last update_ts to get older ones: with 500, a message changed at 500 isn't
    // repeated.
    const before = number(input.from_ts) || Number.POSITIVE_INFINITY;
    const marked = entered(input, call)
      .messages.map((message) => ({ message, pin: nested(nested(nested(message.body).r).pin) }))
      .filter(({ message, pin }) => text(pin.action) === '1' && message.changed < before)
      .sort((left, right) => right.message.changed - left.message.changed)
      .slice(0, number(input.size, 20))
      .map(({ message, pin }) => ({
        message_id: message.id,
        message_info: message.body,
        operator_id: text(pin.op_uid),
        update_ts: String(message.changed),
      }));
    return { datas: { message_infos: marked } };
  },
};
