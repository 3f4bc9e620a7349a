import { toString as toText } from 'lodash-es';
import type { Leaf, Rec } from '../../types';
import { records } from '../../util/records';
import { geData } from '../data-handle/main/ge-data';
import { type ClientItem, encode } from '../data-handle/msg-analysis';
import { req } from './base-request';

type ModifyData = {
  /** The peer, group or application of the conversation. */
  object_id?: Leaf;
  conv_type?: Leaf;
  cli_msg_id?: Leaf;
  modify_msg_id?: Leaf;
  modify_msg_order?: Leaf;
  modify_status?: Leaf;
  modify_msg_type?: Leaf;
};

export type SetMsgData = ModifyData & {
  new_msg: ClientItem | readonly ClientItem[];
  /** The body as it was sent; the new one keeps its root, sender and mentions. */
  old_msg: { r?: Rec; u?: Rec; at?: unknown };
};

/** Replaces the content of a message. */
export function SetMsg(data?: SetMsgData) {
  const { new_msg = [], old_msg = {}, ...fields } = data ?? {};
  const at = records(old_msg.at).map(({ uid, n, name = n }) => ({
    uid: toText(uid),
    name: toText(name),
  }));
  return {
    ...fields,
    modify_msg_type: old_msg.r?.type,
    modify_msg_content: JSON.stringify(encode(new_msg, { ...old_msg, at })),
    send_dev_type: geData.dev_type,
    req,
  };
}

export type EmojiReplyMsgData = ModifyData & {
  /** JSON text: an emoji reply, or a whole new body. */
  modify_msg_content?: string;
};

export const EmojiReplyMsg = (data: EmojiReplyMsgData = {}) => ({
  ...data,
  send_dev_type: geData.dev_type,
  req,
});

export type GetAtMsgReadStatusData = {
  group_id?: Leaf;
  /** No users means all members of the group. */
  msgs?: readonly { srv_msg_id?: Leaf; uids?: readonly string[] | '' }[];
};

export const GetAtMsgReadStatus = (data: GetAtMsgReadStatusData = {}) => ({
  group_id: '',
  msgs: [{ srv_msg_id: '', uids: '' }],
  ...data,
  req,
});
