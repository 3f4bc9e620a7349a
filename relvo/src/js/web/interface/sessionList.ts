import type { Leaf } from '../../types';
import { geData } from '../data-handle/main/ge-data';
import { req } from './base-request';

export type SyncSessionListData = {
  /** The list's version and the largest message id of an earlier answer; empty for the whole list. */
  cli_conversation_uc?: Leaf;
  cli_max_msg_id?: Leaf;
  limit?: Leaf;
};

export const SyncSessionList = (data: SyncSessionListData = {}) => ({
  cli_conversation_uc: '',
  cli_max_msg_id: '',
  limit: '500',
  ...data,
  req,
});

export type SelSessionListData = {
  conversation_type?: Leaf;
  conversation_id?: Leaf;
  conversation_max_msg_id?: Leaf;
  /** "1" clears the whole list. */
  del_all_flag?: Leaf;
};

/** Deletes a conversation from the list. */
export const SelSessionList = (data: SelSessionListData = {}) => ({
  conversation_type: '',
  conversation_id: '',
  conversation_max_msg_id: '',
  del_all_flag: '',
  ...data,
  req,
});

export const SyncSession = (data: { peer_id?: Leaf } = {}) => ({
  peer_id: '',
  ...data,
  req,
});

export type UpdateSessionData = {
  conversation_type?: Leaf;
  conversation_id?: Leaf;
  /** Names the fields below that are to be written. */
  update_mask?: Leaf;
  explicit_flag?: Leaf;
  unread_msg_num?: Leaf;
  last_msg?: unknown;
  active_flag?: Leaf;
};

export const UpdateSession = (data: UpdateSessionData = {}) => ({
  conversation_type: '3',
  conversation_id: '',
  ...data,
  send_dev_type: geData.dev_type,
  req,
});
