import { toString as toText } from 'lodash-es';
import type { Leaf } from '../../types';
import type { Mention } from '../data-handle/msg-analysis';
import { req } from './base-request';
import { MsgSend, type MsgSendData, SyncMsg, type SyncMsgData } from './single';

// All 64 bits set: everybody in the group.
const ALL_MEMBERS = '18446744073709551615';

function mentioned(at: readonly Mention[] = []): string[] {
  const uids = at.map(({ uid }) => toText(uid));
  return uids.includes('0') ? [ALL_MEMBERS] : uids;
}

export type MsgData = MsgSendData & { group_id?: Leaf; to_uid?: Leaf };

export const Msg = ({ group_id, ...data }: MsgData = {}) => ({
  ...MsgSend(data),
  to_group_id: group_id,
  explicit_uid_list: mentioned(data.at),
});

export type GroupSyncMsgData = SyncMsgData & { group_id?: Leaf };

export const GroupSyncMsg = ({ group_id, ...data }: GroupSyncMsgData = {}) => ({
  ...SyncMsg(data),
  from_group_id: group_id,
});

export type GetUserListData = { group_id?: Leaf; mask?: Leaf; begin_id?: Leaf; limit?: Leaf };

/** All members of a group. */
export const GetUserList = ({ limit, ...data }: GetUserListData = {}) => ({
  group_id: '',
  mask: '255',
  begin_id: '0',
  data_limit: limit || '20',
  ...data,
  mem_type: '0',
  req,
});

export type SyncGroupMemberListData = {
  group_id?: Leaf;
  /** Version of the list that the client holds; within a pull, of the page before. */
  client_uc?: Leaf;
  begin_id?: Leaf;
  /** Sum of all uids that the client holds: shows the server a list that went wrong. */
  uc_verify?: Leaf;
};

/** What has changed in a group's members since a version. */
export const SyncGroupMemberList = (data: SyncGroupMemberListData = {}) => ({
  group_id: '',
  mask: '255',
  begin_id: '0',
  data_limit: '200',
  client_uc: '0',
  uc_verify: '0',
  uc_correct: '0',
  ...data,
  req,
});

/** The most groups that the server answers in one request. */
export const GROUPS_AT_ONCE = 20;

type GetInfoData = { group_ids?: readonly string[]; mask?: Leaf };

export const GetInfo = (data: GetInfoData = {}) => ({
  group_ids: [],
  ...data,
  _size: GROUPS_AT_ONCE,
  req,
});

/** Who waits to be let in. */
export const GetValidate = (data: { group_id?: Leaf; mask?: Leaf } = {}) => ({
  group_id: '',
  mask: '',
  ...data,
  req,
});

export type GetListUcData = { client_uc?: Leaf; begin_id?: Leaf };

/** The user's groups, page by page. */
export const GetListUc = (data: GetListUcData = {}) => ({
  client_uc: '',
  begin_id: '0',
  ...data,
  data_limit: '50',
  req,
});

/** The user's groups of other clouds. */
export const GetList = (data: { group_ids?: readonly string[] } = {}) => ({
  ...data,
  req,
});
