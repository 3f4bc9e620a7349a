/*
 * Holds the one way in which groups and member lists are written to and read from the observable
 * state. A group's member list and its counter share one map under two keys, so they have to be
 * set and deleted together.
 */
import { action } from 'mobx';
import { patch } from '../../../shared/state';
import type { States } from '../states';
import type { GroupInfo, GroupMemberRecord } from './state';

const counterKey = (id: string): string => `${id}_uc`;

/** What is known of groups and of their members. */
export function groupRecords({ group: state }: Pick<States, 'group'>) {
  // An empty `counter` leaves the stored one as it is, so a list can change without claiming a
  // newer version.
  const setMembers = action((id: string, members: readonly GroupMemberRecord[], counter = '') => {
    state.groupMembers.set(id, members);
    if (counter) state.groupMembers.set(counterKey(id), counter);
  });

  /** Without a record the group is forgotten, with its members. */
  const setGroupInfo = action('更新群信息', (id: string, group?: Partial<GroupInfo>): void => {
    if (!group) {
      state.groupInfo.delete(id);
      state.groupMembers.delete(id);
      state.groupMembers.delete(counterKey(id));
      return;
    }
    const known = state.groupInfo.get(id);
    // An update without a number keeps the known one. For a new group the defaults come first and
    // `id` last, so the record's id is always its key.
    if (known) patch(state.groupInfo, id, { ...group, number: group.number || known.number });
    else state.groupInfo.set(id, { status: '1', isOut: false, isInGroup: false, ...group, id });
  });

  return {
    setGroupInfo,
    setMembers,

    mergeGroupInfo: action('增量更新群信息', (id: string, fields: Partial<GroupInfo>): void => {
      // Fields for an unknown group are dropped, since they would otherwise create a record with
      // most of its details missing.
      if (state.groupInfo.has(id)) setGroupInfo(id, fields);
    }),

    getGroupData(id: string): GroupInfo | undefined {
      const group = state.groupInfo.get(id);
      return group && { ...group };
    },

    // An unknown group reads as no members and counter "0", which `sync` sends as a request
    // without a known list.
    membersOf(id: string): { members: readonly GroupMemberRecord[]; counter: string } {
      const members = state.groupMembers.get(id);
      const counter = state.groupMembers.get(counterKey(id));
      return {
        members: typeof members === 'object' ? members : [],
        counter: typeof counter === 'string' ? counter : '0',
      };
    },
  };
}

export type GroupRecords = ReturnType<typeof groupRecords>;
