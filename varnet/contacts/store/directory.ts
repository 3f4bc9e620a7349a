import { action, runInAction } from 'mobx';
import { isResSuccess } from '../../shared/answer';
import { packConfig } from '../../shared/app-config';
import type { Latest } from '../../shared/latest';
import { io, mainAction } from '../../shared/page';
import { list, number, type Rec, record, text } from '../../shared/read';
import { userInfoFormat } from '../../shared/records';
import type { RecordMap } from '../../shared/state';
import type { Navigation } from './navigation';
import { BRANCH, type DirectoryNode, LEAF, OWN_DEPTS, ROOT, VISIBLE_DEPTS } from './nodes';
import { sharedLoad } from './shared-load';
import type { ContactsState } from './states';

/** The server's fields for lists: no posts, no logos. */
export const SCENE = 'contacts_ferrow';

const HIDDEN = '1';

/** Where a level of the tree comes from, and into which tree it goes. */
export interface LevelQuery {
  id?: string;
  type?: string | number;
  sceneName?: string;
  /** Below the user's own departments. */
  isMydept?: boolean;
  /** Below those made visible to the user. */
  isVisible?: boolean;
  /** The partner organisation. */
  isColl?: string;
}

type Place = Pick<DirectoryNode, 'pid' | 'order'>;

const membersOf = ({ dept_mem_num, fdept_disabled_num }: Rec): number =>
  number(dept_mem_num) - number(fdept_disabled_num);

function deptNode(dept: Rec, place: Place = {}): DirectoryNode | undefined {
  const id = text(dept.dept_id);
  if (!id) return undefined;
  const data = { name: text(dept.dept_name) ?? '' };
  return { ...place, id, type: BRANCH, number: membersOf(dept), data };
}

function personNode(user: Rec, place: Place = {}): DirectoryNode | undefined {
  const data = userInfoFormat(user);
  return data.uid ? { ...place, id: data.uid, type: LEAF, number: 0, data } : undefined;
}

const nodeOf = (type: unknown, dept: unknown, user: unknown, place?: Place) =>
  text(type) === BRANCH ? deptNode(record(dept), place) : personNode(record(user), place);

function levelNode(row: Rec): DirectoryNode | undefined {
  if (row.hide_flag === HIDDEN) return undefined;
  const place = { pid: text(row.pid), order: number(row.order) };
  return nodeOf(row.type, row.dept_datas, row.user_datas, place);
}

/** Replaces one level. What was loaded below its departments stays. */
function setLevel(
  nodes: RecordMap<DirectoryNode>,
  parent: string,
  level: readonly DirectoryNode[],
): void {
  for (const node of level) {
    const known = nodes.get(node.id);
    const children = known?.type === BRANCH ? known.children : undefined;
    nodes.set(node.id, node.type === BRANCH ? { ...node, children } : node);
    if (node.type === LEAF) mainAction()?.userInfo.update({ key: node.id, data: node.data });
  }
  const above = nodes.get(parent);
  const dept = above?.type === BRANCH ? above : { number: 0, data: { name: '' } };
  const children = level.map(({ id }) => id);
  nodes.set(parent, { ...dept, id: parent, type: BRANCH, children });
}

const isNode = (node?: DirectoryNode): node is DirectoryNode => node !== undefined;

/** The organisation's departments and people, level by level. */
export function directory(
  { contactsList, deptList, visibleList, colconList }: ContactsState,
  { setLeftNavData }: Pick<Navigation, 'setLeftNavData'>,
  answers: Latest,
) {
  function treeOf({ isVisible, isMydept, isColl }: LevelQuery) {
    if (isVisible) return visibleList;
    if (isMydept) return deptList;
    return isColl ? colconList.get(isColl)?.nodes : contactsList;
  }

  return {
    getCorpInfo: action('更新company数据', async (query: LevelQuery = {}): Promise<Rec> => {
      const { sceneName, type = ROOT, id = ROOT, isColl } = query;
      const counts = answers.join();
      const answer: Rec = await io().contacts.GoGetCorpData({
        ...{ sceneName, type: String(type), ids: [id] },
        ...(isColl && { other_cid: isColl }),
      });
      const tree = treeOf(query);
      if (!isResSuccess(answer) || !counts() || !tree) return answer;
      const level = list(answer.datas).map((row) => levelNode(record(row)));
      runInAction(() => setLevel(tree, id, level.filter(isNode)));
      return answer;
    }),

    getVisibleDept: action(
      '获取隐藏可见部门列表',
      sharedLoad(async (): Promise<Rec> => {
        const counts = answers.join();
        const answer: Rec = await io().contacts.GoGetVisibleCollapse();
        if (!isResSuccess(answer) || !counts()) return answer;
        const level = list(answer.datas).map((row) => {
          const { type, sync_data } = record(row);
          const { dept_data, user_data } = record(sync_data);
          return nodeOf(type, dept_data, user_data);
        });
        const nodes = level.filter(isNode);
        runInAction(() => {
          setLeftNavData({ id: 'MyDept', data: { number: nodes.length > 0 ? 2 : 1 } });
          if (nodes.length > 0) setLevel(visibleList, VISIBLE_DEPTS, nodes);
          else visibleList.delete(VISIBLE_DEPTS);
        });
        return answer;
      }),
    ),

    getSelfDept: action(
      '获取所在部门列表',
      sharedLoad(async (): Promise<Rec> => {
        const counts = answers.join();
        const { showDepartmentNumbers } = packConfig.main;
        const query = { sceneName: SCENE, showDepartmentNumbers };
        const answer: Rec = await io().contacts.GoGetUserDeptList(query);
        if (!isResSuccess(answer) || !counts()) return answer;
        const level = list(answer.dept_list).map((value) => {
          const dept = record(value);
          // The first of the chain above it is the department itself.
          const { dept_name } = record(list(dept.depts)[0]);
          return deptNode({ ...dept, dept_name }, { pid: ROOT });
        });
        runInAction(() => setLevel(deptList, OWN_DEPTS, level.filter(isNode)));
        return answer;
      }),
    ),
  };
}
