/*
 * Loads departments and people from the server and files them in flat maps of nodes, one level per
 * answer. The loaders turn the rows into departments and users and pass them to setLevel. The
 * trees hang together by ids: a node lists its `children` and `people`, the child nodes lie in the
 * same map, and the people's records go to keepUsers. getCorpInfo picks its map by the query,
 * while the loaders for visible and own departments have a fixed map and root. An answer that
 * fails or no longer counts leaves the maps alone.
 */
import { action, runInAction } from 'mobx';
import { isResSuccess } from '../../shared/answers/answer';
import type { Latest } from '../../shared/answers/latest';
import { packConfig } from '../../shared/app-config';
import { io } from '../../shared/page';
import type { RecordMap } from '../../shared/state';
import {
  isRecord,
  list,
  number,
  type Rec,
  record,
  shortText,
  text,
} from '../../shared/values/read';
import { keepUsers, markNews } from './keep-users';
import type { Navigation } from './navigation';
import { type DeptNode, OWN_DEPTS, ROOT, VISIBLE_DEPTS } from './nodes';
import { sharedLoad } from './shared-load';
import type { ContactsState } from './states';

/** The server's fields for lists: no posts, no logos. */
export const SCENE = 'contacts_ferrow';

const HIDDEN = '1';
const DEPT_ROW = '1';

/** Where a level of the tree comes from, and into which tree it goes. */
export interface LevelQuery {
  /**
   * `id` and `type` both fall back to ROOT in getCorpInfo, so an empty query asks for the
   * organisation's top level.
   */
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

/** What stands right below a department. */
interface Level {
  depts: DeptNode[];
  users: Rec[];
}

/**
 * 40 members with 3 disabled ones count as 37.
 */
const membersOf = ({ dept_mem_num, fdept_disabled_num }: Rec): number =>
  number(dept_mem_num) - number(fdept_disabled_num);

/**
 * Gives a list of one node or none, so that callers can spread it. A row without an id is dropped,
 * because the maps are keyed by id.
 */
function deptNode(value: unknown): DeptNode[] {
  const dept = record(value);
  const id = text(dept.dept_id);
  return id ? [{ id, name: shortText(dept.dept_name) ?? '', number: membersOf(dept) }] : [];
}

/** Where a row has what is known of its department or user. */
type Details = (row: Rec) => { dept?: unknown; user?: unknown };

/**
 * Sorts the rows into departments and users and keeps their order within each. `detailsOf` says
 * where an answer holds the data; if it gives `{}`, the row drops out. So does a user without a
 * `uid`.
 */
function levelOf(answered: unknown, detailsOf: Details): Level {
  const level: Level = { depts: [], users: [] };
  for (const row of list(answered).filter(isRecord)) {
    const { dept, user } = detailsOf(row);
    // Rows name their kind by a number or a text.
    if (text(row.type) === DEPT_ROW) level.depts.push(...deptNode(dept));
    else if (isRecord(user) && user.uid) level.users.push(user);
  }
  return level;
}

/** Replaces one level. What was loaded below its departments stays. */
function setLevel(
  nodes: RecordMap<DeptNode>,
  parent: string,
  { depts, users }: Level,
  newsOf?: ReturnType<typeof markNews>,
  cid?: string,
): void {
  // The old node is spread first: the new name and number win, and `children` and `people`
  // survive, because deptNode names neither.
  for (const node of depts) nodes.set(node.id, { ...nodes.get(node.id), ...node });
  keepUsers(users, newsOf, cid);
  // A parent that isn't in the map yet, as a root on its first load, gets a node without a name
  // and with number 0. Its `people` and `children` are replaced, not added to, so whoever is
  // missing from the answer leaves the level.
  nodes.set(parent, {
    ...(nodes.get(parent) ?? { id: parent, name: '', number: 0 }),
    people: users.map(({ uid }) => text(uid) ?? ''),
    children: depts.map(({ id }) => id),
  });
}

/** The organisation's departments and people, level by level. */
export function directory(
  { contactsList, deptList, visibleList, colconList }: ContactsState,
  { setLeftNavData }: Pick<Navigation, 'setLeftNavData'>,
  answers: Latest,
) {
  // The order decides if several flags are set: visible, own, partner, then the whole
  // organisation. A partner that isn't in colconList gives undefined, and getCorpInfo then files
  // nothing.
  function treeOf({ isVisible, isMydept, isColl }: LevelQuery) {
    if (isVisible) return visibleList;
    if (isMydept) return deptList;
    return isColl ? colconList.get(isColl)?.nodes : contactsList;
  }

  return {
    getCorpInfo: action('更新company数据', async (query: LevelQuery = {}): Promise<Rec> => {
      const { sceneName, type = ROOT, id = ROOT, isColl } = query;
      const counts = answers.join();
      const newsOf = markNews();
      const answer: Rec = await io().contacts.GoGetCorpData({
        sceneName,
        type: String(type),
        ids: [id],
        ...(isColl && { other_cid: isColl }),
      });
      // Looked up after the wait, since the partner's entry in colconList may have changed
      // meanwhile.
      const tree = treeOf(query);
      if (!isResSuccess(answer) || !counts() || !tree) return answer;
      // A row with the hide flag gives no details and so never reaches the level.
      const level = levelOf(answer.datas, ({ hide_flag, dept_datas, user_datas }) =>
        hide_flag === HIDDEN ? {} : { dept: dept_datas, user: user_datas },
      );
      // `isColl` goes along as `cid`, so that keepUsers gets the partner to whom these people
      // belong. For the user's own organisation it is undefined.
      runInAction(() => setLevel(tree, id, level, newsOf, isColl));
      return answer;
    }),

    getVisibleDept: action(
      '获取隐藏可见部门列表',
      sharedLoad(async (): Promise<Rec> => {
        const counts = answers.join();
        const newsOf = markNews();
        const answer: Rec = await io().contacts.GoGetVisibleCollapse();
        if (!isResSuccess(answer) || !counts()) return answer;
        const level = levelOf(answer.datas, ({ sync_data }) => {
          const { dept_data: dept, user_data: user } = record(sync_data);
          return { dept, user };
        });
        const isThere = level.depts.length + level.users.length > 0;
        runInAction(() => {
          // One visible department or user is enough for the number 2; with none it is 1. In that
          // case the root is deleted below, so that the level of an earlier answer doesn't stay.
          setLeftNavData({ id: 'MyDept', data: { number: isThere ? 2 : 1 } });
          if (isThere) setLevel(visibleList, VISIBLE_DEPTS, level, newsOf);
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
        // The name from the chain is laid over the row before deptNode reads it: `dept_id` '5'
        // with 'Sales' first in `depts` gives node '5' named 'Sales'. Id and member counts come
        // from the row itself.
        const depts = list(answer.dept_list).flatMap((value) => {
          const dept = record(value);
          // The first of the chain above it is the department itself.
          const { dept_name } = record(list(dept.depts)[0]);
          return deptNode({ ...dept, dept_name });
        });
        // The root gets no people here. getCorpInfo with `isMydept` fills the same map further
        // down.
        runInAction(() => setLevel(deptList, OWN_DEPTS, { depts, users: [] }));
        return answer;
      }),
    ),
  };
}
