import { packConfig } from '../../shared/app-config';
import type { RecordMap } from '../../shared/state';
import { store } from '../store';
import { type LevelQuery, SCENE } from '../store/directory';
import { DEPT } from '../store/navigation';
import type { DeptNode } from '../store/nodes';
import type { TreeItem } from '../tree';

/** The number of people, where the organisation lets it be seen. */
export const countOf = (count: unknown): number | undefined =>
  packConfig.main.showDepartmentNumbers ? Number(count) || 0 : undefined;

function showDept({ id, name, number }: DeptNode): void {
  store.action.contacts.setDetail({ type: DEPT, id: 'dept', _id: id, data: { name, number } });
}

/** Who and what stands below a department; opening one of its departments asks for the next level. */
export function departments(
  nodes: RecordMap<DeptNode>,
  parent: string,
  query: LevelQuery = {},
): readonly TreeItem[] {
  const { people = [], children = [] } = nodes.get(parent) ?? {};
  return [
    ...people.map((id) => ({ id })),
    ...children.flatMap((id): TreeItem[] => {
      const node = nodes.get(id);
      if (!node) return [];
      return [
        {
          id,
          name: node.name,
          count: countOf(node.number),
          below: () => departments(nodes, id, query),
          load: () => store.action.contacts.getCorpInfo({ ...query, id, sceneName: SCENE }),
          onToggle: () => showDept(node),
        },
      ];
    }),
  ];
}
