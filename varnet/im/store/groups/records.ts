import { action } from 'mobx';
import { patch } from '../../../shared/state';
import type { GroupRecord } from '../../../shared/types';
import type { States } from '../states';

/** By which key `groupMembers` holds the version of a group's list. */
export const counterKey = (id: string): string => `${id}_uc`;

/** What is known of groups. */
export function groupRecords({ group: state }: Pick<States, 'group'>) {
  /** Without a record the group is forgotten, with its members. */
  const setGroupInfo = action('更新群信息', (id: string, group?: Partial<GroupRecord>): void => {
    if (!group) {
      state.groupInfo.delete(id);
      state.groupMembers.delete(id);
      state.groupMembers.delete(counterKey(id));
      return;
    }
    const known = state.groupInfo.get(id);
    if (known) patch(state.groupInfo, id, { ...group, number: group.number || known.number });
    else state.groupInfo.set(id, { status: '1', isOut: false, isInGroup: false, ...group, id });
  });

  return {
    setGroupInfo,
    mergeGroupInfo: action('增量更新群信息', (id: string, fields: Partial<GroupRecord>): void => {
      if (state.groupInfo.has(id)) setGroupInfo(id, fields);
    }),
    getGroupData: (id: string) => {
      const group = state.groupInfo.get(id);
      return group && { ...group };
    },
  };
}

export type GroupRecords = ReturnType<typeof groupRecords>;
