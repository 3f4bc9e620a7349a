import { base64Text, msgParse } from 'relvo';
import { readBody } from '../../../shared/messages/body';
import { messageFormat } from '../../../shared/messages/summary';
import type { MessageBody } from '../../../shared/types';
import { beginningOf } from '../../../shared/values/beginning';
import { list, type Rec, record, shortText, text } from '../../../shared/values/read';

/** What every record shows of its message: the parsed body, and one line that sums it up. */
interface Shown {
  json?: MessageBody;
  text?: string;
}

/** A mention, or a message of somebody who is followed. */
export interface TrainMsgRecord extends Shown {
  svr_msg_id: string;
  /** "0" for a message between two people. */
  to_gid: string;
  from_uid: string;
  from_name?: string;
  avatar?: string;
  /** The conversation's. */
  name?: string;
  /** Seconds, as text or number. */
  send_time: string | number;
  /** "1": read. */
  readstatus: string | number;
  msg_type?: string;
  msg_body?: string;
  /** Pushed messages bring their summary here. */
  content?: string;
  issingle?: unknown;
  type?: string;
}

/** One of the user's messages, with the emojis that others gave it. */
export interface EmojiReplyRecord extends Shown {
  svr_msg_id: string;
  to_gid: string;
  to_uid: string;
  name?: string;
  /** Seconds, as text or number. */
  update_time: string | number;
  msg_type?: string;
  msg_body?: string;
  isCurrSession?: boolean;
  isSelfReply?: boolean;
  isAddEmoji?: boolean;
}

export interface DealLaterRecord {
  deal_id: string;
  conv_id: string;
  /** "1" one person, "2" group. */
  conv_type: string;
  msg: Shown & {
    msg_srv_id?: string;
    msg_cli_id?: string;
    msg_type?: string;
    msg_time?: string | number;
    sender_cid?: string;
    sender_uid?: string;
    msg_content?: string;
  };
  /** Seconds, both. */
  update_at?: string | number;
  remind_at?: string | number;
}

/** Cards of applications carry these as JSON text. */
const CARD_PARTS = ['head', 'body', 'fields', 'footer'].map((name) => `dt.0.attachment.${name}`);

export const shown = (json: MessageBody): Required<Shown> => ({
  json,
  text: beginningOf(messageFormat({ msg: json, hideCard: true }).text),
});

const parsed = (body: unknown): MessageBody => readBody(msgParse(body, ...CARD_PARTS));

/** What a search found. */
export const hitsOf = (answer: Rec): unknown[] => list(record(answer.datas).hits);

const id = (value: unknown): string => text(value) ?? '';

export function trainMessage(hit: unknown): TrainMsgRecord {
  const found = record(hit);
  return {
    ...found,
    svr_msg_id: id(found.svr_msg_id),
    name: shortText(found.name),
    from_name: shortText(found.from_name),
    content: shortText(found.content),
    to_gid: text(found.to_gid) || '0',
    from_uid: id(found.from_uid),
    send_time: id(found.send_time),
    readstatus: id(found.readstatus),
    ...shown(parsed(found.msg_body)),
  };
}

export function emojiReply(hit: unknown): EmojiReplyRecord {
  const found = record(hit);
  return {
    ...found,
    svr_msg_id: id(found.svr_msg_id),
    name: shortText(found.name),
    to_gid: text(found.to_gid) || '0',
    to_uid: text(found.to_uid) || '0',
    update_time: id(found.update_time),
    ...shown(parsed(found.msg_body)),
  };
}

export function dealLater(entry: unknown): DealLaterRecord {
  const found: Rec = record(entry);
  const msg = record(found.msg);
  return {
    ...found,
    deal_id: id(found.deal_id),
    conv_id: id(found.conv_id),
    conv_type: id(found.conv_type),
    msg: { ...msg, ...shown(parsed(base64Text(id(msg.msg_content)))) },
  };
}
