/*
 * Shows two headings, the user's own departments and those made visible to him, each drawn from a
 * map of its own. Both are requested together, but only the answer about his own decides whether
 * the list counts as loaded. The query given to a heading travels down with its departments, so
 * deeper levels are asked for in the same way.
 */
import { observer } from 'mobx-react';
import { overdue } from '../../shared/answers/overdue';
import { getText } from '../../shared/lang';
import type { RecordMap } from '../../shared/state';
import type { Rec } from '../../shared/values/read';
import { store } from '../store';
import type { LevelQuery } from '../store/directory';
import { type DeptNode, OWN_DEPTS, VISIBLE_DEPTS } from '../store/nodes';
import type { TreeItem } from '../tree';
import { departments } from './departments';
import { type ListProps, LoadedTree } from './loaded-tree';
import { Person, showPerson } from './person';

async function load(): Promise<Rec> {
  const { getSelfDept, getVisibleDept } = store.action.contacts;
  // Waits for both, then drops the second answer: without visible departments the list is still
  // usable.
  const [own] = await Promise.all([
    getSelfDept(),
    overdue.ask('visible departments', getVisibleDept),
  ]);
  return own;
}

/** A branch that holds departments, but is none itself. */
function heading(
  id: string,
  name: string,
  nodes: RecordMap<DeptNode>,
  query: LevelQuery,
): TreeItem {
  // Built once and used for both the count and the content. The count covers direct entries only:
  // 2 people and 3 known departments give 5, whatever stands below them.
  const items = departments(nodes, id, query);
  return { id, name, count: items.length, below: () => items };
}

/** Departments that the user belongs to, and whoever else was made visible to him. */
export const MyDeptList = observer(function MyDeptList({ title, ...props }: ListProps) {
  const { deptList, visibleList } = store.state.contacts;
  const own = getText('contactsLeft.InDept', '所在部门');
  const visible = getText('contactsLeft.visibleDept', '可见部门');
  // This heading is there even when it holds nothing, so the list is never empty and needs no text
  // for that case.
  const items = [heading(OWN_DEPTS, own, deptList, { isMydept: true })];
  // The second heading appears only once its root node is in the store.
  if (visibleList.has(VISIBLE_DEPTS)) {
    items.push(heading(VISIBLE_DEPTS, visible, visibleList, { isVisible: true }));
  }
  return (
    <LoadedTree
      {...props}
      items={items}
      load={load}
      label={title}
      Leaf={Person}
      onSelect={showPerson}
      none=""
    />
  );
});
