import { type RecordMap, recordMap, valueMap } from '../../../shared/state';
import type { GroupRecord } from '../../../shared/types';

export interface GroupMemberRecord {
  uid: string;
  /** "104" the owner, "109" a manager, "110" everybody else. */
  memtype?: string;
  avatar?: string;
  [field: string]: unknown;
}

export type GroupInfo = GroupRecord & {
  /** When the server last told it, in seconds. */
  reqTs?: number;
};

export class GroupState {
  readonly groupInfo: RecordMap<GroupInfo> = recordMap();
  /** By group id its members; by group id and "_uc" the version of that list. */
  readonly groupMembers = valueMap<readonly GroupMemberRecord[] | string>();
}
