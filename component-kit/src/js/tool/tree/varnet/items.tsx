import type { PickerItem, PickerItemType } from 'component-kit';
import { flag, type Rec, record, records, text } from './read';
import { TagCloudGroup, TagDeptGroup, TagPublicGroup } from './tags';

/** Where somebody works, in a few words. */
function companyOf(user: Rec): string {
  const [dept] = records(user.depts);
  const top = records(records(user.dept_list)[0]?.depts).at(-1);
  const [corp] = records(user.corp_list);
  const names = [dept?.name, top?.dept_name, corp?.name, user.corp_name];
  return names.map(text).find(Boolean) ?? '';
}

/** A person, from any of the records that the server has of people. */
export function getUserData(user: Rec, itemType: PickerItemType): PickerItem {
  const corps = records(user.corp_list).map(({ cid }) => text(cid));
  const company = companyOf(user);
  return {
    key: text(user.uid),
    account: text(user.account),
    name: text(user.name),
    email: text(user.email),
    avatarId: text(user.avatar),
    avatar: text(user.avatar_url),
    cids: corps.length === 0 && user.cid ? [text(user.cid)] : corps,
    companyName: company,
    dept: company,
    itemType,
    type: itemType,
    isRobot: flag(user.isBot) || Number(user.label) > 0,
    isOutter: user.isOutter === '1',
  };
}

interface DeptNode {
  id: unknown;
  name: unknown;
  /** How many people work there, when the server says it. */
  count?: unknown;
  type?: string;
  selectDept?: boolean;
}

export const deptNode = ({ id, name, count, type, selectDept = true }: DeptNode): PickerItem => ({
  key: text(id),
  name: text(name),
  isChildren: true,
  icon: 'folder',
  itemType: 'dept',
  selectDept,
  isCheckedShow: selectDept,
  type,
  small: text(count) && `(${text(count)})`,
  childrenNumber: Number(text(count)) || 0,
});

const OUTSIDE = '101';
const OF_DEPARTMENT = '100';

function groupTag(type: unknown, isPublic: unknown) {
  if (type === OUTSIDE) return <TagCloudGroup />;
  if (type === OF_DEPARTMENT) return <TagDeptGroup />;
  return flag(isPublic) ? <TagPublicGroup /> : undefined;
}

/** A group: of a search, of the user's list, or looked up by its id. */
export function groupItem(group: Rec): PickerItem {
  const type = group.type ?? group.group_type;
  return {
    key: text(group.gid ?? group.group_id),
    name: text(group.name ?? group.group_name),
    avatar: text(group.avatar_url),
    itemType: type === OUTSIDE ? 'cloudGroup' : 'internalGroup',
    small: groupTag(type, group.public ?? group.public_group),
  };
}

/** The row of a department in the organisation tree. */
export function deptOfRow(row: Rec, asked: Pick<DeptNode, 'type' | 'selectDept'>): PickerItem {
  const { dept_id: id, dept_name: name } = record(record(row.sync_data).dept_data);
  return deptNode({ ...asked, id, name, count: record(row.dept_datas).dept_mem_num });
}

export function userOfRow(row: Rec): PickerItem {
  const user = row.user_datas ?? record(row.sync_data).user_data;
  return getUserData(record(user), 'user');
}
