import type { Children, NodeTable } from './nodes';
import type { PickerItem, SelectionEntry } from './types';

export type Selection = Map<string, SelectionEntry>;

/** Whether a department's people are chosen in its place, which needs them to be loaded. */
const isFlat = ({ self, paths }: Children): boolean =>
  self.itemType === 'dept' && [...paths.values()].some(({ self: { children } }) => children);

function entryOf({ key, self, isChangeChecked }: Children): SelectionEntry {
  const { name, icon, avatar, avatarId, account } = self;
  return { key, name, icon, avatar, avatarId, account, isDel: isChangeChecked, path: [self] };
}

/**
 * Brings the chosen entries in line with the ticks. People below a chosen department get no entry
 * of their own: they would be sent and counted twice. With `deptFlat2Users`, they get one, and the
 * department doesn't.
 */
export function getSelected(list: NodeTable, selected: Selection, deptFlat2Users = false): void {
  const covered = new Map<string, boolean>();
  const stands = (node: Children): boolean =>
    node.isWhole && node.isSelected && !(deptFlat2Users && isFlat(node));
  const isCovered = (node: Children): boolean => {
    const known = covered.get(node.key);
    if (known !== undefined) return known;
    // Nothing can stand below itself, but a server's data may say so.
    covered.set(node.key, false);
    let found = false;
    for (const { pid } of node.paths.values()) {
      const parent = pid === undefined ? undefined : list.get(pid);
      found ||= parent !== undefined && (stands(parent) || isCovered(parent));
    }
    covered.set(node.key, found);
    return found;
  };
  for (const node of list.values()) {
    if (!node.isSelected) continue;
    if (!stands(node) || isCovered(node)) {
      selected.delete(node.key);
      continue;
    }
    const known = selected.get(node.key);
    if (!known) selected.set(node.key, entryOf(node));
    else if (known.isDel !== node.isChangeChecked || known.icon !== node.self.icon) {
      const { icon } = node.self;
      selected.set(node.key, { ...known, isDel: node.isChangeChecked, icon });
    }
  }
}

/** The entries as screens get them: each tells all places where it stands. */
export function entriesOf(list: NodeTable, selected: Selection): SelectionEntry[] {
  return [...selected.values()].map((entry) => {
    const node = list.get(entry.key);
    if (node) {
      // As with the nodes, `assign` is far quicker than a spread that adds something.
      const places = [...node.paths.values()];
      const path = places.map(({ self, path }) => Object.assign({}, self, { path }));
      return Object.assign({}, entry, { path });
    }
    // A screen tells people, departments and groups apart by the first of these.
    return entry.path?.[0]?.itemType ? entry : { ...entry, path: [itemFor(entry)] };
  });
}

const KINDS: Record<string, PickerItem['itemType']> = { dept: 'dept', group: 'internalGroup' };

function itemFor({ path, ...entry }: SelectionEntry): PickerItem {
  const itemType = entry.itemType ?? KINDS[entry.type ?? ''] ?? 'user';
  return { ...entry, ...path?.[0], itemType, key: entry.key };
}

/** How many people the entries count for. */
export function selectedSize(list: NodeTable, entries: Iterable<{ key: string }>): number {
  let size = 0;
  for (const { key } of entries) {
    const node = list.get(key);
    size += node ? Number(node.childrenNumber) || 0 : 1;
  }
  return size;
}
