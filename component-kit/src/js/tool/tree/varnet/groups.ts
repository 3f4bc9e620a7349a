import type { PickerItem } from 'component-kit';
import ondrel from 'ondrel';
import { word } from '../web-pc-lang';
import { type Io, SCENE } from './io';
import { getUserData, groupItem } from './items';
import { isDone, type Rec, records, text } from './read';

const LEADERS: readonly string[] = [
  ondrel.GROUP_MEMBER_TYPE_HOST,
  ondrel.GROUP_MEMBER_TYPE_MANAGER,
];

const leads = ({ mem_type }: Rec): boolean => LEADERS.includes(text(mem_type));

/** A press on a group ticks it, and its caret shows the members. */
const withMembers = (item: PickerItem): PickerItem => ({
  ...item,
  type: 'group',
  isChildren: true,
  expandType: '2',
});

export function groups(io: Io) {
  return {
    /** The groups that the user leads, and those that he is in. */
    async getGroupList(): Promise<PickerItem[]> {
      const own = records((await io.group.GoGetList()).groups);
      const lists: [string, Rec[]][] = [
        ['myAdminGroup', own.filter(leads)],
        ['myJoinGroup', own.filter((group) => !leads(group))],
      ];
      return lists.map(([key, found]) => ({
        key,
        name: word(key),
        icon: 'group',
        itemType: 'groupList',
        isCheckedShow: false,
        isExpand: true,
        children: found.map((group) => withMembers(groupItem(group))),
      }));
    },

    async getGroupUser(group_id: string): Promise<PickerItem[] | undefined> {
      const answer = await io.group.GoSyncGroupMemberList({ group_id, sceneName: SCENE });
      if (!isDone(answer)) return undefined;
      return records(answer.members).map((member) => getUserData(member, 'groupUser'));
    },
  };
}
