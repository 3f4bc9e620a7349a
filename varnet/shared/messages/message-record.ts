import { companyConfig } from '../page';
import type {
  MessageBody,
  MessageRecord,
  MessageRoot,
  MessageSender,
  Person,
  QuoteDraft,
  Reaction,
} from '../types';
import { type Rec, text } from '../values/read';
import { readBody } from './body';
import { msgValue2ClientDt } from './client-items';

/** A message entry of an answer or a push, its body decoded, as the stores keep it. */
export function messageInfoFormat(entry: Rec): MessageRecord {
  // The client library has decoded it.
  const msg = readBody(entry.msg);
  return {
    clientId: text(entry.cli_msg_id),
    isCall: entry.explicit_flag,
    fromId: text(entry.from_uid),
    groupId: text(entry.group_id),
    modifyId: text(entry.modify_msg_id),
    modifyStatus: text(entry.modify_status),
    msg,
    msgOrder: text(entry.msg_order),
    userNumber: text(entry.msg_total_user_num),
    readNumber: text(entry.msg_read_user_num),
    time: typeof entry.msg_time === 'number' ? entry.msg_time : text(entry.msg_time),
    serverId: text(entry.srv_msg_id),
    toUid: text(entry.to_uid),
    type: text(msg.r?.type) ?? '',
  };
}

interface OutgoingMessage {
  messageType: string;
  data: Omit<MessageRecord, 'msg' | 'type'> & { r: MessageRoot; u: MessageSender; at?: Person[] };
  /** What the composer gives for the type. */
  value: unknown;
  quote?: QuoteDraft;
}

/** The record of a message that the user is sending. */
export function sendMessageFormat({
  messageType,
  data,
  value,
  quote,
}: OutgoingMessage): MessageRecord {
  const { r, u, at } = data;
  const msg: MessageBody = { r, u };
  if (at?.length) msg.client_at = at;
  msg.client_dt = msgValue2ClientDt(messageType, value);
  if (quote) {
    msg.rf = {
      srvMsgId: quote.serverId,
      srvRootMsgId: quote.srvRootMsgId,
      origtxt: { v: quote.origtxt },
      originJson: quote.originJson,
    };
  }
  return {
    clientId: data.clientId,
    isCall: data.isCall,
    fromId: data.fromId,
    groupId: data.groupId,
    modifyId: data.modifyId,
    modifyStatus: data.modifyStatus,
    msg,
    msgOrder: data.msgOrder,
    userNumber: data.userNumber,
    readNumber: data.readNumber,
    time: data.time,
    serverId: data.serverId,
    toUid: data.toUid,
    type: messageType,
  };
}

type WithBody = Pick<MessageRecord, 'msg'>;

export const getEmojiReplys = (message: WithBody): Reaction[] => message.msg.reactions ?? [];

export const hasEmojiReplys = (message: WithBody): boolean => getEmojiReplys(message).length > 0;

/** Whether the organisation lets people react to messages. */
export const isOpenEmojiReply = (): boolean => companyConfig().switch_conf?.emoji_reaction === 1;
