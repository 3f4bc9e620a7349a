import type { PickerItem, RootRequest, SearchAnswer } from 'component-kit';
import type { Texts } from '../../../helpers/lang-table';
import { record, records, text } from '../varnet/read';
import { table } from '../web-pc-lang';
import { ask, byTitle, isDone, type Query, type Rec, type Show, searchFields } from './ask';

export interface Corp {
  cid: string;
  cn_name: string;
  user_num: string;
}

interface AuditOptions {
  /** The organisations to choose from. */
  cids: readonly Corp[];
  lang?: Texts;
}

/** What is asked of a department: its people, its departments, or both, in the order of the name. */
interface AuditRequest {
  key: string;
  type?: string;
  selectDept?: boolean;
}

const DISABLED = '0';

/** Keys of roots that only other pickers have. */
const ELSEWHERE: readonly string[] = ['-1', '-2'];

const counted = (count: string) => ({
  small: count && `(${count})`,
  childrenNumber: Number(count),
});

const userNode = ({ uid, name, furl, status }: Rec, type: string) => ({
  key: text(uid),
  name: text(name),
  avatar: text(furl),
  itemType: 'user' as const,
  type,
  status: text(status),
});

function deptNode({ did, name, user_num, dept_num }: Rec, type: string, selectDept?: boolean) {
  const isEmpty = text(user_num) === '0' && text(dept_num) === '0';
  const node = {
    key: text(did),
    name: text(name),
    isChildren: true,
    icon: 'folder',
    itemType: 'dept' as const,
    selectDept,
    isCheckedShow: selectDept,
    type,
    children: !isEmpty,
    ...counted(text(user_num)),
  };
  // Pages that use this node read from `children` whether there is anything to load, so it is a
  // boolean here. The picker takes that for a node without children.
  return node as unknown as PickerItem;
}

const isList = <Item>(value: Item | readonly Item[]): value is readonly Item[] =>
  Array.isArray(value);

async function getUserList(
  { key, type = 'user' }: AuditRequest,
  show?: Show<PickerItem[]>,
): Promise<PickerItem[]> {
  const answer = await ask('audit.tree.getUser', { did: key });
  const users = isDone(answer) ? records(answer.datas) : [];
  const nodes = users
    .map((user) => userNode(user, type))
    .filter(({ status }) => status !== DISABLED);
  show?.(nodes);
  return nodes;
}

async function getDeptList(
  { key, type = 'dept', selectDept }: AuditRequest,
  show?: Show<PickerItem[]>,
): Promise<PickerItem[]> {
  const answer = await ask('audit.tree.getDept', { did: key });
  const depts = isDone(answer) ? records(answer.datas) : [];
  const nodes = depts.map((dept) => deptNode(dept, type, selectDept));
  show?.(nodes);
  return nodes;
}

async function getDeptAndUserList(
  request: AuditRequest,
  show?: Show<PickerItem[]>,
): Promise<PickerItem[]> {
  const { type = 'user-dept' } = request;
  const [users, depts] = await Promise.all([
    getUserList({ ...request, type }),
    getDeptList({ ...request, type }),
  ]);
  const nodes = type === 'dept-user' ? [...depts, ...users] : [...users, ...depts];
  show?.(nodes);
  return nodes;
}

async function search(query: Query, show?: Show<SearchAnswer>): Promise<SearchAnswer | undefined> {
  const fields = searchFields(query);
  if (!fields) return undefined;
  const answer = await ask('audit.tree.search', fields);
  if (!isDone(answer)) return undefined;
  const found = records(record(answer.datas).hits).map(({ name, cid, uid, furl, corp_name }) => ({
    name: text(name),
    cids: [text(cid)],
    itemType: 'user' as const,
    key: text(uid),
    avatar: text(furl),
    title: text(corp_name),
  }));
  const answered = { from: '0', hits: byTitle(found), val: fields.keyword };
  show?.(answered);
  return answered;
}

function getSearch(...query: Parameters<typeof search>): ReturnType<typeof search>;
/** Answers a search among those who work in the departments. */
function getSearch(depts: string[]): typeof search;
function getSearch(query: Query | string[], show?: Show<SearchAnswer>) {
  if (!Array.isArray(query)) return search(query, show);
  const within: typeof search = (inner, showInner) =>
    search({ ...(typeof inner === 'string' ? { key: inner } : inner), did: query }, showInner);
  return within;
}

const LISTS: Readonly<Record<string, typeof getUserList>> = {
  'dept-user': getDeptAndUserList,
  'user-dept': getDeptAndUserList,
  dept: getDeptList,
  user: getUserList,
};

async function onExpand(
  item: AuditRequest,
  show?: Show<PickerItem[]>,
  { checked = false, loading = false } = {},
): Promise<PickerItem[] | false> {
  const load = LISTS[item.type ?? ''];
  if (!load || loading || checked || ELSEWHERE.includes(item.key)) return false;
  return load(item, show);
}

/** The audit console as a picker's data source, with or without `new`. */
export function AuditPlatform({ cids, lang }: AuditOptions) {
  const corps = new Map(cids.map((corp) => [corp.cid, corp]));
  table.data = lang;

  /** An organisation as the department that stands for all of it. */
  const getDept = async ({ key }: { key: string }) => {
    const corp = corps.get(key);
    if (!corp) throw new Error(`There is no organisation ${key} to choose from`);
    return { id: '0', name: corp.cn_name, userNum: corp.user_num };
  };

  const rootOf = async (request: RootRequest): Promise<PickerItem> => {
    const { key = '0', selectDept = true } = request;
    const type = text(request.type) || 'user-dept';
    const { id, name, userNum } = await getDept({ key });
    const children = await onExpand({ key: id, type, selectDept });
    return {
      key: id,
      name,
      itemType: 'dept',
      isChildren: true,
      isCheckedShow: selectDept,
      type,
      icon: 'company',
      expand: true,
      children: children || [],
      ...counted(userNum),
    };
  };

  function initData(request?: RootRequest): Promise<PickerItem>;
  function initData(requests?: readonly RootRequest[]): Promise<PickerItem[]>;
  function initData(requests: RootRequest | readonly RootRequest[] = {}) {
    return isList(requests) ? Promise.all(requests.map(rootOf)) : rootOf(requests);
  }

  return { getDept, getUserList, getDeptList, getDeptAndUserList, getSearch, onExpand, initData };
}
