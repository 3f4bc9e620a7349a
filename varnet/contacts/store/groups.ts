/*
 * Holds the user's groups as a small tree in one flat map: two class nodes, for groups that he
 * manages and for those where he is a plain member, and a leaf for each group. A leaf names its
 * class in `pid` and the class lists the leaf in `children`; join, leave and update keep both
 * sides and the class's number in step. getSelfGroup rebuilds the tree from the server's list. The
 * actions for a single group report to onNews, so that a load under way doesn't undo them.
 */
import { pickBy } from 'lodash-es';
import { action, runInAction } from 'mobx';
import ondrel from 'ondrel';
import { freshAnswers } from '../../shared/answers/fresh-answers';
import type { Latest } from '../../shared/answers/latest';
import { io } from '../../shared/page';
import {
  type GroupNews,
  type GroupRole,
  type NewGroup,
  readGroup,
} from '../../shared/records/group-news';
import { list, type Rec, record, text } from '../../shared/values/read';
import {
  BRANCH,
  GROUP_CLASSES,
  type GroupClass,
  type GroupClassId,
  type GroupData,
  type GroupNode,
  LEAF,
  ROOT,
} from './nodes';
import type { ContactsState } from './states';

const YES = '1';

const CLASS_TITLES: Record<GroupClassId, string> = {
  admin: 'contactsLeft.groupAdmin',
  ordinary: 'contactsLeft.groupIn',
};

const emptyClass = (id: GroupClassId): GroupClass => ({
  id,
  type: BRANCH,
  pid: ROOT,
  number: 0,
  data: { name: CLASS_TITLES[id] },
  children: [],
});

/**
 * Any role but the plain member's counts as managing, and so does the empty text of a missing one.
 */
const classFor = (userType: string): GroupClassId =>
  userType === ondrel.GROUP_MEMBER_TYPE_NORMAL ? 'ordinary' : 'admin';

/** What of a group's entry somebody has told. Empty texts say nothing. */
function told(group: GroupNews): Partial<GroupData> {
  const {
    name,
    icon: avatar,
    avatar_url: url,
    type: groupType,
    public_group,
    host_cid: cid,
  } = group;
  // pickBy drops empty values: a name 'A' with an empty icon gives only the name, and the known
  // avatar survives the merge. `isPublic` is added separately, because pickBy would drop a false.
  return {
    ...pickBy({ name, avatar, url, groupType, cid }),
    // The address of the old picture shows the old picture.
    ...(avatar && !url && { url: '' }),
    ...(public_group && { isPublic: public_group === YES }),
  };
}

/**
 * The defaults make the leaf complete, since `told` holds only the fields that were sent.
 */
const nodeOf = (id: string, pid: GroupClassId, data: Partial<GroupData>): GroupNode => ({
  id,
  type: LEAF,
  pid,
  data: {
    name: '',
    avatar: '',
    url: '',
    groupType: '',
    isPublic: false,
    cid: '',
    userType: '',
    ...data,
  },
});

/** The user's groups, by whether he manages them. */
export function groups({ groupList }: ContactsState, answers: Latest) {
  const { onNews, ask } = freshAnswers();

  // Class nodes lie in the same map, so their ids must not pass for groups.
  function find(id: string): GroupNode | undefined {
    const node = groupList.get(id);
    return node?.type === LEAF ? node : undefined;
  }

  // Builds the class node anew, so that `number` always follows from the children. A missing class
  // starts without any.
  function setChildren(id: GroupClassId, change: (ids: readonly string[]) => readonly string[]) {
    const known = groupList.get(id);
    const children = change(known?.type === BRANCH ? known.children : []);
    groupList.set(id, { ...emptyClass(id), children, number: children.length });
  }

  // Appends without looking for duplicates, so the group must not be in the class yet. Callers
  // make sure by find, leave or clear.
  const join = (group: GroupNode): void => {
    groupList.set(group.id, group);
    setChildren(group.pid, (ids) => [...ids, group.id]);
  };

  const leave = ({ id, pid }: GroupNode): void => {
    setChildren(pid, (ids) => ids.filter((one) => one !== id));
    groupList.delete(id);
  };

  /** The user's role decides the group's class, so a new role may move the group. */
  function update(known: GroupNode, news: Partial<GroupData>): void {
    const data = { ...known.data, ...news };
    const pid = news.userType ? classFor(news.userType) : known.pid;
    // leave has to run before join: it deletes the id from the map, and in the other order the new
    // node would be lost. A moved group goes to the end of its new class; without a move it keeps
    // its place.
    if (pid !== known.pid) {
      leave(known);
      join({ ...known, pid, data });
    } else groupList.set(known.id, { ...known, data });
  }

  const clear = (): void => {
    groupList.replace(GROUP_CLASSES.map((id) => [id, emptyClass(id)]));
  };

  const setSelfGroup = action(
    '更新群数据',
    ({ pid, datas }: { pid: GroupClassId; datas: readonly Rec[] }): void => {
      const nodes = datas.map((entry) => {
        const group = readGroup(entry);
        return nodeOf(group.group_id, pid, {
          ...told(group),
          userType: text(entry.mem_type) ?? '',
        });
      });
      for (const node of nodes) groupList.set(node.id, node);
      // The class gets exactly these ids, in the order of `datas`.
      setChildren(pid, () => nodes.map(({ id }) => id));
    },
  );

  return {
    clear,
    setSelfGroup,

    getSelfGroup: action('获取所在群', async (): Promise<Rec> => {
      const counts = answers.join();
      const { answer, isOld } = await ask<Rec>(() => io().group.GoGetList());
      // Without an array in `groups` the tree stays as it was. An empty array is a real answer and
      // leaves only the groups that had news meanwhile.
      if (!counts() || !Array.isArray(answer.groups)) return answer;
      const told = list(answer.groups).map(record);
      // For groups with news during the request the map is right and the answer is not. One that
      // was deleted meanwhile is skipped here and isn't in the map either, so it doesn't come
      // back.
      const all = told.filter((entry) => !isOld(readGroup(entry).group_id));
      runInAction(() => {
        // Collected before clear, which empties the map that this reads.
        const newer = [...groupList.keys()].flatMap((id) => (isOld(id) && find(id)) || []);
        clear();
        for (const pid of GROUP_CLASSES) {
          const datas = all.filter(({ mem_type }) => classFor(text(mem_type) ?? '') === pid);
          setSelfGroup({ pid, datas });
        }
        for (const node of newer) join(node);
      });
      return answer;
    }),

    addSelfGroup: action('添加群', (group: NewGroup): void => {
      const { group_id: id, userType: role } = group;
      if (!id) return;
      onNews(id);
      const known = find(id);
      const data = told(group);
      // Only the dialog that makes groups names no role. The server's own news may come before it.
      const userType = role ?? ondrel.GROUP_MEMBER_TYPE_HOST;
      // For a known group a named role is ignored and only the host's default is applied. If the
      // server's news has listed a new group as ordinary, the dialog's call moves it to 'admin';
      // if the news comes second, its member role doesn't take the host's away.
      if (known) update(known, role ? data : { ...data, userType });
      else join(nodeOf(id, classFor(userType), { ...data, userType }));
    }),

    setGroupData: action('更新群数据信息', (group: GroupNews): boolean => {
      const known = find(group.group_id);
      // An unknown group is not reported by its id: getSelfGroup would then skip it in the answer
      // and find nothing in the map to put in its place.
      onNews(known ? known.id : []);
      if (!known) return false;
      update(known, told(group));
      return true;
    }),

    setGroupType: action('更新群分类', (group: GroupRole): boolean => {
      const known = find(group.group_id);
      onNews(known ? known.id : []);
      if (!known) return false;
      const { user_type: userType } = group;
      // News without a role leaves the group in its class.
      update(known, { ...told(group), ...(userType && { userType }) });
      return true;
    }),

    deleteSelfGroup: action('删除我的群聊数据', (id: string): boolean => {
      // Reported even if the group is unknown, because a load under way may still bring it.
      onNews(id);
      const known = find(id);
      if (!known) return false;
      leave(known);
      return true;
    }),
  };
}
