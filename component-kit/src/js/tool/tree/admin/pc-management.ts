import type { HitGroup, PickerItem, RootRequest, SearchAnswer } from 'component-kit';
import { records, text } from '../varnet/read';
import { ask, byTitle, isDone, type Query, type Rec, type Show, searchFields } from './ask';

/** What is asked of a department or a group. */
export interface Request {
  key: string;
  type?: string;
  /**
   * The children that are shown already: departments among them keep what was loaded below them.
   */
  children?: readonly PickerItem[];
}

type List = (request: Request, show?: Show<PickerItem[]>) => Promise<PickerItem[]>;

const userNode = ({ uid, name }: Rec, type: string): PickerItem => ({
  key: text(uid),
  name: text(name),
  type,
});

export async function getDept({ key }: { key: string }, show?: Show<Rec>): Promise<Rec> {
  const [dept] = records((await ask('manage.dept.get', { did: key })).datas);
  if (!dept) throw new Error(`There is no department ${key}`);
  show?.(dept);
  return dept;
}

export const getUserList: List = async ({ key, type = 'user' }, show) => {
  const { datas } = await ask('manage.user.list', { did: key });
  const nodes = records(datas).map((user) => userNode(user, type));
  show?.(nodes);
  return nodes;
};

export const getDeptList: List = async ({ key, type = 'dept', children }, show) => {
  const { datas } = await ask('manage.dept.list', { did: key });
  const nodes = records(datas).map(({ did, name }) => ({
    key: text(did),
    name: text(name),
    isChildren: true,
    icon: 'folder',
    type,
    children: children?.find((known) => known.key === text(did))?.children,
  }));
  show?.(nodes);
  return nodes;
};

export const getDeptAndUserList: List = async (request, show) => {
  const both = { ...request, type: 'dept-user' };
  const nodes = (await Promise.all([getDeptList(both), getUserList(both)])).flat();
  show?.(nodes);
  return nodes;
};

export const getGroup: List = async ({ key, type = 'group' }, show) => {
  const { datas } = await ask('manage.group.getUserlist', { group_id: key });
  const nodes = records(datas).map((user) => userNode(user, type));
  show?.(nodes);
  return nodes;
};

/** Departments are named by their whole path, with the organisation in front. */
const corpOf = (dept: Rec): string => text(dept.name).split('-')[0] ?? '';

/** Somebody who works for several organisations is listed under each. */
export async function getSearch(
  query: Query,
  show?: Show<SearchAnswer>,
): Promise<HitGroup[] | undefined> {
  const fields = searchFields(query);
  if (!fields) return undefined;
  const answer = await ask('search.user.get', fields);
  if (!isDone(answer)) return undefined;
  const found = records(answer.hits).flatMap(({ name, uid, depts }) =>
    records(depts).map((dept) => ({ name: text(name), key: text(uid), title: corpOf(dept) })),
  );
  const hits = byTitle(found);
  show?.({ from: '0', hits, val: fields.keyword });
  return hits;
}

const LISTS: Readonly<Record<string, List>> = {
  group: getGroup,
  'dept-user': getDeptAndUserList,
  dept: getDeptList,
  user: getUserList,
};

export async function onExpand(
  item: Request,
  show?: Show<PickerItem[]>,
): Promise<PickerItem[] | false> {
  return LISTS[item.type ?? '']?.(item, show) ?? false;
}

const isList = (value: unknown): value is readonly unknown[] => Array.isArray(value);

/** The only root, with its first level. A list of roots, as other pickers have it, means the usual one. */
export async function initData(
  request: RootRequest | readonly RootRequest[] = {},
): Promise<PickerItem> {
  const { key = '0', type: wanted } = isList(request) ? {} : request;
  const type = text(wanted) || 'dept-user';
  const { did, name } = await getDept({ key });
  const id = text(did);
  const children = await onExpand({ key: id, type });
  return {
    key: id,
    name: text(name),
    isChildren: true,
    type,
    icon: id === '0' ? 'company' : 'folder',
    expand: true,
    children: children || [],
  };
}
