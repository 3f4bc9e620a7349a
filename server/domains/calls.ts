/*
 * Keeps strong notices: one is sent as a message to a conversation, its receivers answer, and the
 * message itself carries the number who accepted. The map `answers` of a notice is the shared
 * state, holding an empty text for each receiver until he answers. `respond` is the step that
 * changes it, both for requests and for the colleagues whom nobody plays. The lists are worked out
 * from that map on each request.
 */
import { enter } from '../access';
import { deliver } from '../delivery';
import type { Call, Endpoints } from '../handler';
import { Refusal } from '../wire/answer';
import { type Fields, nested, records, text } from '../wire/fields';
import { body, noticeItem, STRONG_NOTICE, senderOf } from '../world/body';
import { idFor } from '../world/messages';
import { ACCEPTED, NO_ANSWER, type Notice, noticesOf, REFUSED } from '../world/strong-notices';
import { tellOfChange } from './message-changes';

/**
 * Only the sender and the receivers find a notice; to others it is refused just like one that does
 * not exist.
 */
function find({ world, me }: Call, input: Fields): Notice {
  const notice = noticesOf(world).get(text(input.call_id));
  if (!notice || (notice.sender !== me && !notice.answers.has(me.uid))) {
    throw new Refusal('10006001', '该通知不存在');
  }
  return notice;
}

/** Newest first. */
const unanswered = ({ world, me }: Call) =>
  [...noticesOf(world).values()].filter((notice) => notice.answers.get(me.uid) === '').reverse();

const person = ({ world }: Call, uid: string): Fields => ({
  uid,
  name: world.users.get(uid)?.name ?? '',
  avatar: world.users.get(uid)?.avatar ?? '',
});

/** Notes a receiver's answer; the message shows everybody how many have accepted. */
export function respond(
  call: Pick<Call, 'world' | 'hub' | 'me'>,
  { answers, message, conversation }: Notice,
  answer: string,
): void {
  // Does not check that the person is a receiver, so callers must, or the map would gain an entry.
  answers.set(call.me.uid, answer);
  // Counted anew from all answers rather than added up: if one of three has accepted and a second
  // does, this gives 2, and repeating the answer leaves it at 2.
  const accept = [...answers.values()].filter((answer) => answer === ACCEPTED).length;
  const content = nested(message.body);
  const [item] = records(content.dt);
  const dt = [{ call: { ...nested(item?.call), accept } }];
  // The stored message is rewritten before anybody is told, so later pulls show the new number as
  // well.
  message.body = JSON.stringify({ ...content, dt });
  tellOfChange(call, conversation, message, undefined);
}

export const endpoints: Endpoints = {
  'call/create': (input, call) => {
    const { world, me } = call;
    const { type, targeted } = nested(input.conversation);
    const conversation = enter(call, text(type), text(targeted));
    // Uids without a user are dropped; if nobody remains, the notice is refused before anything is
    // delivered.
    const receivers = records(input.to_users).flatMap(
      ({ uid }) => world.users.get(text(uid)) ?? [],
    );
    const content = text(input.content);
    if (receivers.length === 0 || !content) throw new Refusal('10006002', '请填写通知内容和接收人');
    const id = world.files.newId();
    const time = world.now();
    const item = noticeItem(id, receivers, content, time);
    const message = deliver(call, conversation, {
      from: me.uid,
      type: STRONG_NOTICE,
      body: body(STRONG_NOTICE, [item], senderOf(me), time),
    });
    const answers = new Map(receivers.map(({ uid }) => [uid, '']));
    // The notice needs the delivered message, so it is registered afterwards. Whoever hears of the
    // delivery at once cannot find the notice yet; the colleagues look for it only when their
    // timer fires.
    noticesOf(world).set(id, { id, sender: me, content, conversation, message, answers });
    return { datas: { call_id: id, srv_msg_id: message.id } };
  },

  'call/response': (input, call) => {
    const notice = find(call, input);
    const answer = text(input.status);
    // `find` also lets the sender through, who may answer only if he is a receiver too.
    if (!notice.answers.has(call.me.uid)) throw new Refusal('10006001', '该通知不存在');
    if (![ACCEPTED, REFUSED, NO_ANSWER].includes(answer))
      throw new Refusal('10006003', '无效的回复');
    respond(call, notice, answer);
  },

  'call/list': (input, call) => {
    const { answers } = find(call, input);
    const who = (matches: (answer: string) => boolean) => {
      const found = [...answers].filter(([, answer]) => matches(answer));
      return { datas: found.map(([uid]) => person(call, uid)), total: String(found.length) };
    };
    // The lists overlap: of five receivers with two accepting, one refusing and two silent, they
    // hold 2, 1 and 3 people, as `unaccepted` includes those who refused.
    return {
      datas: {
        accepted: who((answer) => answer === ACCEPTED),
        refused: who((answer) => answer === REFUSED),
        unaccepted: who((answer) => answer !== ACCEPTED),
      },
    };
  },

  'call/list/offline': (_input, call) => {
    const datas = unanswered(call).map(({ id, sender, content, conversation, message }) => ({
      call_id: id,
      uid: sender.uid,
      name: sender.name,
      avatar: sender.avatar,
      content,
      srv_msg_id: message.id,
      created_at: String(message.time),
      conversation: { type: conversation.kind, targeted: idFor(conversation, call.me.uid) },
    }));
    return { datas };
  },

  'call/list/missed': (_input, call) => ({ datas: { count: String(unanswered(call).length) } }),
};
