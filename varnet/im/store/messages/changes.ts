import { action } from 'mobx';
import ondrel from 'ondrel';
import { codeOf, isResSuccess } from '../../../shared/answers/answer';
import { changes as changesInTurn, type Lookup } from '../../../shared/answers/changes';
import type { Latest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { readBody } from '../../../shared/messages/body';
import { loginText } from '../../../shared/page';
import { getCliId } from '../../../shared/shared-utils';
import type { MessageBody } from '../../../shared/types';
import { list, number, type Rec, record, text } from '../../../shared/values/read';
import { askTwice } from '../ask-twice';
import { io } from '../io';
import type { States } from '../states';
import { showChangeError } from './changes-errors';
import { byMessage, type LookAt } from './changes-look';
import { isRecall, type MessageRecords } from './records';
import type { inTurns } from './sending-turns';
import type { MessagePlace } from './state';
import type { ToldChanges } from './told-changes';
import { untilAnswered } from './until-answered';
import type { MessageWindows } from './windows';

type Client = ReturnType<typeof io>['msg'];
type ModifyRequest = Parameters<Client['GoEmojiReplyMsg']>[0];
type StickRequest = NonNullable<Parameters<Client['GoStickMessage']>[0]>;

export interface ChangeParts {
  users: Latest;
  records: MessageRecords;
  windows: MessageWindows;
  changes: Pick<ToldChanges, 'rewriting' | 'onChange'>;
  look: LookAt;
  /** Orders the changes of one message: an edit and a mark both write the whole of it. */
  inTurn: ReturnType<typeof inTurns>;
}

const STUCK = '1';
const MARKED = '1';
const ADDED = '1';
const DONE: Rec = { res: { err_code: '0', err_msg: '' } };

/** Mentions and reactions as bodies on the wire have them. Nothing stands there when there is none. */
export function withOthersWords({ at, client_at, reactions }: MessageBody): Partial<MessageBody> {
  const mentions = at ?? client_at;
  return {
    ...(mentions?.length && { at: mentions.map(({ uid, n, name }) => ({ uid, n: n ?? name })) }),
    ...(reactions && {
      reactions: reactions.map((reaction) => ({
        ...reaction,
        num: number(reaction.num),
        users: [...(reaction.users ?? [])],
      })),
    }),
  };
}

/** The message that a request changes. */
const placeOf = ({ object_id, conv_type, modify_msg_id }: Rec): MessagePlace => ({
  sessionId: text(object_id) ?? '',
  type: text(conv_type) ?? '',
  id: text(modify_msg_id) ?? '',
});

const isMarked = ({ r }: MessageBody): boolean => text(r?.pin?.action) === MARKED;

/** Whether the user's reaction was added or taken back, as the request wants. */
function hasReacted({ reactions }: MessageBody, { modify_msg_content }: Rec): boolean {
  const { emojiAction } = record(JSON.parse(text(modify_msg_content) ?? '{}'));
  const { action, emoji, uid } = record(emojiAction);
  const users = reactions?.find((reaction) => reaction.emoji === emoji)?.users ?? [];
  return users.some((user) => user.uid === uid) === (action === ADDED);
}

/** Whether a message has come to the top of a group, or has gone from there, as the list of those tells. */
const onTop = ({ message_ids, ...conversation }: StickRequest, isStuck: boolean): Lookup => ({
  ask: () => io().msg.GoGetStickMessage(conversation),
  isDone(answer) {
    const stuck = list(record(answer.datas).message_infos).map((info) =>
      text(record(info).message_id),
    );
    return stuck.includes(text(message_ids)) === isStuck && { datas: answer.datas };
  },
});

/** What can be done to messages that were sent. Nothing changes here before the server has agreed. */
export function messageChanges(
  { message: state, session }: Pick<States, 'message' | 'session'>,
  { users, records, windows, changes, look, inTurn }: ChangeParts,
) {
  const sendOnce = changesInTurn();

  /** Goes out once. When its answer gets lost, the message tells whether it is done. */
  const change = (what: string, request: ModifyRequest, isDone: (msg: MessageBody) => boolean) =>
    sendOnce(
      `${what} ${text(request.modify_msg_id)}`,
      (): Promise<Rec> => io().msg.GoEmojiReplyMsg(request),
      byMessage(look, placeOf(request), isDone),
    );

  /** Nothing else is changed any more of a message that the user takes back, or somebody has taken back. */
  const isLeaving = (id: string): boolean => {
    const message = state.messageInfo.get(id);
    return state.recalls.has(id) || (message !== undefined && isRecall(message.msg));
  };

  /** An edit that was on its way isn't sent (again). */
  const takeBack = action((place: MessagePlace): void => {
    const edit = state.edits.get(place.id);
    state.recalls.set(place.id, place);
    if (edit) state.edits.set(place.id, { ...edit, stage: 'refused' });
  });
  const endRecall = action((id: string): void => void state.recalls.delete(id));

  return {
    /** Replaces a message by the line that it was recalled. It waits for no other change, since others may be reading. */
    async recallMessage(request: Parameters<Client['GoRevokeMsg']>[0]): Promise<Rec> {
      const counts = users.join();
      const place = placeOf(request);
      const { sessionId, id } = place;
      takeBack(place);
      const ask = () => io().msg.GoRevokeMsg(request);
      const answer = await untilAnswered(() => askTwice(ask), counts);
      if (!counts()) return answer;
      if (!isResSuccess(answer)) {
        // The user may have recalled the message on his phone.
        const { answer: found, msg } = await look(place);
        if (!counts()) return found;
        endRecall(id);
        if (msg && isRecall(msg)) return found;
        showChangeError(getText('messagePageBody.error.recall', '消息撤回失败'));
        return answer;
      }
      // The client library has decoded the new body.
      const msg = readBody(answer.msg);
      records.mergeMsgInfo(id, { type: ondrel.MESSAGE_TYPE_TIPS, msg });
      windows.updateSesMsg(sessionId, id, msg);
      endRecall(id);
      return answer;
    },

    /** Marks a message for everybody in the conversation, or takes the mark off. */
    async pinMessage(wanted: {
      sesId: string;
      msgId: string;
      /** For a message that isn't known here. */
      msgData?: MessageBody;
      /** "1" marks, "0" takes the mark off. */
      action: string;
    }): Promise<boolean> {
      const { sesId, msgId, action } = wanted;
      const label =
        action === MARKED
          ? getText('messagePage.change.mark', '消息标记')
          : getText('messagePage.change.unmark', '取消消息标记');
      const refuse = (key: string, fallback: string): false =>
        showChangeError(getText(`messagePage.change.${key}`, fallback, { label }));
      const conversation = session.sessionInfo.get(sesId);
      if (!conversation) return refuse('noConversation', '会话数据异常，无法{label}。');
      const bodyNow = () => state.messageInfo.get(msgId)?.msg ?? wanted.msgData;
      if (!bodyNow()) return refuse('noMessage', '消息数据异常，无法{label}。');

      const pin = { action, op_uid: loginText('uid') };
      const isDone = (now: MessageBody) => isMarked(now) === (action === MARKED);
      let isRewritten = () => false;
      const counts = users.join();
      const answer = await inTurn(msgId, async () => {
        if (!counts() || isLeaving(msgId)) return {};
        const msgData = bodyNow() ?? {};
        // He may choose it a second time while the first is on its way.
        if (isDone(msgData)) return DONE;
        const { dt, u, r, rf } = msgData;
        const msg: MessageBody = {
          dt,
          u,
          r: { ...r, pin },
          ...(rf && { rf }),
          ...withOthersWords(msgData),
        };
        isRewritten = changes.rewriting(msgId);
        const request = {
          conv_type: conversation.type,
          object_id: sesId,
          cli_msg_id: getCliId(),
          modify_msg_id: msgId,
          modify_msg_order: state.messageInfo.get(msgId)?.msgOrder || 0,
          modify_msg_type: r?.type,
          modify_msg_content: JSON.stringify(msg),
        };
        return change('mark', request, isDone);
      });
      if (!counts() || isLeaving(msgId)) return false;
      if (codeOf(answer) !== 0) return refuse('refused', '{label}失败！');
      const now = state.messageInfo.get(msgId)?.msg;
      if (now && !isRewritten()) {
        records.mergeMsgInfo(msgId, { msg: { ...now, r: { ...now.r, pin } } });
      }
      return true;
    },

    /** Adds or takes back a reaction. The server tells everybody of the new ones, this client too. */
    async emojiReply(request: ModifyRequest): Promise<Rec> {
      const answer = await change('reactions', request, (now) => hasReacted(now, request));
      const code = codeOf(answer);
      if (code !== 0 && !isLeaving(placeOf(request).id)) showChangeError(reactionError(code));
      return answer;
    },

    /**
     * Pins messages to the top of a group, or unpins them. The list of pinned messages learns it
     * before the server's push.
     */
    async stickMessage(request: StickRequest): Promise<Rec> {
      const { msg } = io();
      const answer: Rec = await sendOnce(
        `top ${request.conversation_id}`,
        () => msg.GoStickMessage(request),
        onTop(request, true),
      );
      if (answer.err_code === ondrel.SUCCESS) {
        const datas = { ...request, ...record(answer.datas) };
        msg.ToMsgStickNotice.trigger({ push_msg: { content: { event: STUCK, datas } } });
      }
      return answer;
    },
    cancelStickMessage: (request: StickRequest): Promise<Rec> =>
      sendOnce(
        `top ${request.conversation_id}`,
        () => io().msg.GoCancelStickMessage(request),
        onTop(request, false),
      ),
    getStickMessage: (request: Parameters<Client['GoGetStickMessage']>[0]): Promise<Rec> =>
      io().msg.GoGetStickMessage(request),

    /** A page of the marked messages. */
    getPinMsgs: (page: { id: string; type?: string; ts?: number | string; size?: number }) =>
      io().msg.GoGetPinMsgs({
        conversation_id: page.id,
        conversation_type: page.type || '1',
        from_ts: page.ts || 0,
        size: page.size || 20,
      }),

    /** Presses a button of a message that an app has sent. */
    mesageButton: ({ message }: { message: unknown }): Promise<Rec> =>
      io().msg.GoActionMsg({ message }),
  };
}

function reactionError(code: number): string {
  if (code === 31) {
    return getText('messagePage.change.reactLater', '操作太频繁或参数异常，请稍后再试。');
  }
  if (code === 218) return getText('messagePage.change.reactions', '添加失败，表情已达上限。');
  return getText('messagePage.change.react', '表情回复操作失败！');
}
