import type { PickerItem } from 'component-kit';
import { createElement } from 'react';
import { type Io, SCENE } from './io';
import { deptNode, getUserData, groupItem } from './items';
import { isDone, type Rec, record, records, text } from './read';
import { TagCloudUser } from './tags';

const usersOf = (answer: Rec, itemType: 'user' | 'account'): PickerItem[] =>
  isDone(answer) ? records(answer.users).map((user) => getUserData(user, itemType)) : [];

const plainDept = ({ datas }: Rec): PickerItem => {
  const { dept_id: id, dept_name: name } = record(datas);
  const { key, icon, itemType } = deptNode({ id, name });
  return { key, name: text(name), icon, itemType };
};

/** One answer may get lost, and a picker isn't opened again for a name that is missing. */
async function twice(ask: () => Promise<Rec>): Promise<Rec> {
  const answer = await ask();
  return isDone(answer) ? answer : ask();
}

/** What is known of people, departments and groups by their ids. */
export function people(io: Io) {
  const getUserInfo = async ({ users }: { users: string[]; sceneName?: string }) =>
    usersOf(await twice(() => io.user.GoGetUserInfo({ uids: users, if_dept_list: '0' })), 'user');

  const getDeptInfo = async ({ depts }: { depts: string[] }): Promise<PickerItem[]> => {
    const mask = ['dept_name', 'dept_id'];
    const answer = await twice(() => io.contacts.GoGetDeptInfo({ dept_ids: depts, mask }));
    return isDone(answer) ? records(answer.depts).map(plainDept) : [];
  };

  return {
    getUserInfo,
    getDeptInfo,

    getUserInfoAcc: async ({ account }: { account: string[] }) =>
      usersOf(
        await twice(() => io.user.GoGetUserInfoAcc({ account, if_dept_list: '0' })),
        'account',
      ),

    /** Callers know groups by the id of the group or of its conversation, and find them by either. */
    async getGroupInfo({ groups }: { groups: string[] }): Promise<PickerItem[]> {
      const mask = ['session_id', 'name', 'icon', 'type'];
      const answer = await twice(() => io.group.GoGetInfos({ group_ids: groups, mask }));
      if (!isDone(answer)) return [];
      return records(answer.groups).map((group) => {
        const ids = [text(group.session_id), text(group.id)];
        const key = ids.find((id) => groups.includes(id)) ?? ids.find(Boolean) ?? '';
        return { ...groupItem(group), key, small: undefined };
      });
    },

    async getUserAndDeptInfo(query: { users: string[]; depts: string[] }) {
      const [users, depts] = await Promise.all([getUserInfo(query), getDeptInfo(query)]);
      return { users, depts };
    },

    /** The user's contacts outside the organisation. */
    async getCloudUserList(query: { sceneName?: string } = {}): Promise<PickerItem[]> {
      const { sceneName = SCENE } = query;
      const answer = await twice(() => io.cloudContacts.GoGetUserList({ sceneName }));
      const small = createElement(TagCloudUser);
      return records(answer.datas).map((user) => ({ ...getUserData(user, 'cloudUser'), small }));
    },
  };
}
