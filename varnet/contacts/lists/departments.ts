import { packConfig } from '../../shared/app-config';
import type { RecordMap } from '../../shared/state';
import { store } from '../store';
import { type LevelQuery, SCENE } from '../store/directory';
import { DEPT } from '../store/navigation';
import { BRANCH, type DeptNode, type DirectoryNode } from '../store/nodes';
import type { TreeItem } from '../tree';

/** The number of people, where the organisation lets it be seen. */
export const countOf = (count: unknown): number | undefined =>
  packConfig.main.showDepartmentNumbers ? Number(count) || 0 : undefined;

function showDept({ id, number, data: { name } }: DeptNode): void {
  store.action.contacts.setDetail({ type: DEPT, id: 'dept', _id: id, data: { name, number } });
}

/** What was loaded below a department; opening one of its departments asks for the next level. */
export function departments(
  nodes: RecordMap<DirectoryNode>,
  parent: string,
  query: LevelQuery = {},
): readonly TreeItem[] | undefined {
  const above = nodes.get(parent);
  const ids = above?.type === BRANCH ? above.children : undefined;
  return ids?.flatMap((id): TreeItem[] => {
    const node = nodes.get(id);
    if (node?.type !== BRANCH) return node ? [node] : [];
    return [
      {
        id,
        name: node.data.name,
        count: countOf(node.number),
        below: () => departments(nodes, id, query),
        load: () => store.action.contacts.getCorpInfo({ ...query, id, sceneName: SCENE }),
        onToggle: () => showDept(node),
      },
    ];
  });
}
