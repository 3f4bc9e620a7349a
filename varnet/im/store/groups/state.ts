import { observable } from 'mobx';
import { type RecordMap, recordMap } from '../../../shared/state';
import type { GroupRecord } from '../../../shared/types';

export interface GroupMemberRecord {
  uid: string;
  /** "104" the owner, "109" a manager, "110" everybody else. */
  memtype?: string;
  avatar?: string;
  [field: string]: unknown;
}

export class GroupState {
  readonly groupInfo: RecordMap<GroupRecord & { reqTs?: number }> = recordMap();
  /** By group id its members; by group id and "_uc" the version of that list. */
  readonly groupMembers = observable.map<string, readonly GroupMemberRecord[] | string>(undefined, {
    deep: false,
  });
}
