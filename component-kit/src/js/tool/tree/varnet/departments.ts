import type { PickerItem } from 'component-kit';
import { type Io, SCENE, type Show } from './io';
import { deptNode, deptOfRow, userOfRow } from './items';
import { isDone, type Rec, record, records } from './read';

interface DeptRequest {
  key?: string;
  /** What of the department is wanted, and in which order. */
  type?: string;
  selectDept?: boolean;
  sceneName?: string;
  /**
   * The children that are shown already: departments among them keep what was loaded below them.
   */
  children?: readonly PickerItem[];
}

type Items = PickerItem[] | undefined;

const DEPTS = 1;
const USERS = 2;

export function departments(io: Io) {
  const rowsOf = async (type: number, request: DeptRequest): Promise<Rec[] | undefined> => {
    const { key = '0', sceneName = SCENE } = request;
    const answer = await io.contacts.GoGetCorpData({ type, ids: [key], sceneName });
    return isDone(answer) ? records(answer.datas) : undefined;
  };

  const getUserList = async (request: DeptRequest, show?: Show<Items>): Promise<Items> => {
    const users = (await rowsOf(USERS, request))?.map(userOfRow);
    show?.(users);
    return users;
  };

  const getDeptList = async (request: DeptRequest, show?: Show<Items>): Promise<Items> => {
    const { type = 'dept', selectDept, children } = request;
    const depts = (await rowsOf(DEPTS, request))?.map((row) => {
      const node = deptOfRow(row, { type, selectDept });
      const known = children?.find(({ key }) => key === node.key)?.children;
      return known ? { ...node, children: known } : node;
    });
    show?.(depts);
    return depts;
  };

  const both = async (request: DeptRequest): Promise<[depts: Items, users: Items]> => {
    const type = request.type ?? 'user-dept';
    return Promise.all([getDeptList({ ...request, type }), getUserList({ ...request, type })]);
  };

  const inOrder = ({ type }: DeptRequest, depts: PickerItem[], users: PickerItem[]) =>
    type === 'dept-user' ? [...depts, ...users] : [...users, ...depts];

  return {
    getUserList,
    getDeptList,

    async getDeptAndUserList(request: DeptRequest, show?: Show<PickerItem[]>) {
      const [depts = [], users = []] = await both(request);
      const items = inOrder(request, depts, users);
      show?.(items);
      return items;
    },

    /**
     * All departments and people of a department. If one of the two can't be loaded, undefined:
     * half of them would pass for all.
     */
    async getWhole(request: DeptRequest): Promise<Items> {
      if (request.type === 'dept') return getDeptList(request);
      if (request.type === 'user') return getUserList(request);
      const [depts, users] = await both(request);
      return depts && users && inOrder(request, depts, users);
    },

    /** A department, without the disabled accounts among its members. */
    async getDept(key: string, show?: Show<Rec>): Promise<Rec> {
      const [found] = records((await io.contacts.GoGetDeptInfo({ dept_ids: [key] })).depts);
      const dept = record(found?.datas);
      const count = Number(dept.dept_mem_num) - (Number(dept.fdept_disabled_num) || 0);
      // If the server doesn't tell the number, it stays unknown instead of 0.
      const counted = Number.isNaN(count) ? dept : { ...dept, dept_mem_num: String(count) };
      show?.(counted);
      return counted;
    },

    /**
     * The user's own departments, always with their numbers: the picker needs them to count people.
     */
    async getSelfDept(
      { type, selectDept, sceneName = SCENE }: DeptRequest,
      show?: Show<PickerItem[]>,
    ): Promise<PickerItem[]> {
      const answer = await io.contacts.GoGetUserDeptList({
        sceneName,
        showDepartmentNumbers: true,
      });
      const nodes = records(answer.dept_list).map(({ depts, dept_mem_num: count }) => {
        const [{ dept_id: id, dept_name: name } = {} as Rec] = records(depts);
        return deptNode({ id, name, count, type, selectDept });
      });
      show?.(nodes);
      return nodes;
    },
  };
}
