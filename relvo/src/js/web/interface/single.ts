import { toString as toText } from 'lodash-es';
import type { Leaf, Rec } from '../../types';
import { msgStatus, msgType } from '../const';
import { geData } from '../data-handle/main/ge-data';
import { type ClientItem, encode, type Mention } from '../data-handle/msg-analysis';
import { explicitFlag } from '../mask/msg';
import { req } from './base-request';

export type MsgSendData = {
  /** The client's own id of the message, by which the server drops repeats. */
  cli_msg_id?: Leaf;
  msg?: string | ClientItem | readonly ClientItem[];
  /** Else the first item tells it. */
  msg_type?: Leaf;
  at?: readonly Mention[];
  /** The message that is quoted. */
  rf?: Rec;
  sync_type?: Leaf;
};

const rangeEnds: Readonly<Record<string, string>> = { '2': '0', '3': '-1' };

/** The start of every message that is sent: the content becomes a body in JSON text. */
export function MsgSend<Data extends MsgSendData>(data: Data) {
  const { msg = '', at, rf, sync_type } = data;
  const body = encode(msg, { at, type: toText(data.msg_type) });
  if (rf) body.rf = rf;
  const msg_type = data.msg_type || body.r.type;
  const given: Rec = {};
  for (const [name, value] of Object.entries(data)) if (value !== undefined) given[name] = value;
  const srv_msg_id_end = rangeEnds[toText(sync_type)];
  // V8 takes ten times as long for a spread with fields after it, and this is for every message.
  return Object.assign(given, srv_msg_id_end && { srv_msg_id_end }, {
    msg: JSON.stringify(body),
    msg_type,
    send_dev_type: geData.dev_type,
    modify_msg_id: '',
    modify_status: msgStatus.ORIGIN,
    explicit_flag: explicitFlag.Get({
      at_msg: body.at,
      audio_msg: String(msg_type) === msgType.AUDIO,
    }),
    req,
  });
}

export type MsgData = MsgSendData & { to_uid?: Leaf };

export const Msg = (data: MsgData = {}) => MsgSend(data);

export type SyncMsgData = {
  /** "1" new messages, "2" history, "3" system messages. */
  sync_type?: Leaf;
  srv_msg_id_start?: Leaf;
  srv_msg_id_end?: Leaf;
  /** 1 to 500. */
  limit?: Leaf;
};

/** The start of every pull of messages. */
export const SyncMsg = <Data extends SyncMsgData>(data: Data) => ({
  sync_type: '1',
  srv_msg_id_start: '',
  limit: '20',
  ...data,
  req,
});

export type SingleSyncMsgData = SyncMsgData & { from_uid?: Leaf };

export const SingleSyncMsg = (data: SingleSyncMsgData = {}) => SyncMsg(data);

type ReadMessage = {
  /** Who sent the message. */
  uid?: Leaf;
  srv_msg_id?: Leaf;
  msg_order?: Leaf;
};

export type SetMsgReadStatusData = {
  from_id?: Leaf;
  /** "1" single, "2" group, "3" application. */
  conversation_type?: Leaf;
  msg_read_list?: readonly ReadMessage[];
  /** The sender of the messages that don't name theirs. */
  uid?: Leaf;
};

export const SetMsgReadStatus = (data: SetMsgReadStatusData = {}) => ({
  conversation_type: '1',
  ...data,
  req,
  msg_read_list: (data.msg_read_list ?? []).map(({ uid, srv_msg_id, msg_order }) => ({
    uid: uid || data.uid,
    srv_msg_id,
    msg_order,
  })),
});

export type GetMsgReadStatusData = {
  /** The peer or the group. */
  to_id?: Leaf;
  conversation_type?: Leaf;
  /** "1" the number of readers, "2" who they are. */
  get_type?: Leaf;
  data_limit?: Leaf;
  /** With the number of readers that is known, so that the server tells the difference. */
  msg_ids?: readonly { srv_msg_id?: Leaf; read_user_num?: Leaf }[];
};

export const GetMsgReadStatus = (data: GetMsgReadStatusData = {}) => ({
  conversation_type: '1',
  get_type: '0',
  data_limit: '1000',
  msg_ids: [{ srv_msg_id: '', read_user_num: '' }],
  ...data,
  req,
});
