import type { PickerItem, SelectionEntry } from './types';

/** Where an item stands: its number among the roots, then "children" and a number for each level. */
type TreePath = readonly (number | 'children')[];

/** The picker's own copy of an item, which knows its place. */
export interface PlacedItem extends PickerItem {
  treePath: TreePath;
  /** The JSON text of the path. */
  placeKey: string;
  /** The keys from the root down to the item itself. */
  treeIdPath: readonly string[];
  children?: PlacedItem[];
}

export interface PathState {
  isChildren: boolean;
  isExpand: boolean;
  expand: boolean;
  expandType?: string;
}

/** One place of a node. */
export interface PathRecord {
  /** The parent; roots have none. */
  pid?: string;
  path: TreePath;
  idPath: readonly string[];
  children: readonly PlacedItem[];
  state: PathState;
  self: PlacedItem;
}

/** 0 not ticked, 1 ticked, 2 some of those below are. */
type TypeChecked = 0 | 1 | 2;

/** One person, department or group, however often the tree shows it. */
export interface Children {
  key: string;
  self: PlacedItem;
  checked: boolean;
  typeChecked: TypeChecked;
  /** Ticked itself, and not only because all that the tree shows below it happen to be. */
  isWhole: boolean;
  isChangeChecked: boolean;
  isCheckedShow: boolean;
  isSelected: boolean;
  childrenNumber: number;
  /** Raised by every change of the node or below it: a row is drawn anew when it has moved. */
  treeUc: number;
  /** By the JSON text of the place. */
  paths: Map<string, PathRecord>;
  loading: boolean;
}

type Mark = Pick<Children, 'checked' | 'typeChecked' | 'isWhole'>;
export const TICKED: Mark = { checked: true, typeChecked: 1, isWhole: true };
export const EMPTY: Mark = { checked: false, typeChecked: 0, isWhole: false };

export type NodeTable = Map<string, Children>;

/** What decides how a node begins. */
export interface Rules {
  isRadio: boolean;
  selected: ReadonlyMap<string, SelectionEntry>;
  disableKeys: ReadonlySet<string>;
  disableChangeKeys: ReadonlySet<string>;
}

/** Marks nodes and everything above them as changed. */
export function setUc(list: NodeTable, keys: Iterable<string>): void {
  const seen = new Set<string>();
  const waiting = [...keys];
  for (let key = waiting.pop(); key !== undefined; key = waiting.pop()) {
    const node = list.get(key);
    if (!node || seen.has(key)) continue;
    seen.add(key);
    node.treeUc += 1;
    for (const { pid } of node.paths.values()) if (pid !== undefined) waiting.push(pid);
  }
}

function create(self: PlacedItem, rules: Rules): Children {
  const { key, isCheckedShow = true, isChangeChecked = true, childrenNumber = 1 } = self;
  const entry = rules.selected.get(key);
  const isDisabled = rules.disableKeys.has(key);
  const isFixed = isDisabled || rules.disableChangeKeys.has(key) || entry?.isDel === false;
  const checked = entry !== undefined || (!rules.isRadio && self.checked === true);
  return {
    key,
    self,
    checked,
    typeChecked: checked ? 1 : 0,
    isWhole: checked,
    isChangeChecked: isChangeChecked && !isFixed,
    isCheckedShow,
    isSelected: !isDisabled && (self.isSelected ?? isCheckedShow),
    childrenNumber: rules.isRadio ? 1 : childrenNumber,
    treeUc: 0,
    paths: new Map(),
    loading: false,
  };
}

/**
 * Adds a place to a node; answers whether its tick still has to reach those around it: the parent, or
 * whatever stands above and below it at its other places.
 */
function addPlace(list: NodeTable, node: Children, place: PathRecord, isRadio: boolean): boolean {
  const parent = place.pid === undefined ? undefined : list.get(place.pid);
  const { checked: wasChecked, isChangeChecked } = node;
  if (parent && !parent.isChangeChecked) node.isChangeChecked = false;
  // Ticking a department doesn't tick people in it whose choice can't change.
  const follows = isChangeChecked || parent?.isChangeChecked === false;
  if (parent?.checked && !isRadio && follows) Object.assign(node, TICKED);
  const id = place.self.placeKey;
  const before = node.paths.get(id);
  if (before) place.state.expand = before.state.expand;
  node.paths.set(id, place);
  if (isRadio || !parent || !node.checked) return false;
  return !parent.checked || (!wasChecked && node.paths.size > 1);
}

function stateOf(item: PickerItem): PathState {
  const isChildren = item.isChildren || (item.children?.length ?? 0) > 0;
  return {
    isChildren,
    isExpand: Boolean(item.isExpand || item.isChildren || isChildren),
    expand: item.expand === true,
    expandType: item.expandType,
  };
}

/** The place under which items are built; none for the roots. */
type Below = Pick<PathRecord, 'path' | 'idPath'> & { pid: string };

interface Build {
  list: NodeTable;
  rules: Rules;
  /** Ticked nodes whose parents don't know of it yet. */
  unsettled: string[];
  /** Some of those below them are ticked. */
  partly: Children[];
  seenAgain: string[];
}

function place(build: Build, items: readonly PickerItem[], below?: Below): PlacedItem[] {
  const { list, rules, unsettled, partly, seenAgain } = build;
  const prefix: TreePath = below ? [...below.path, 'children'] : [];
  const begin = below ? `${JSON.stringify(prefix).slice(0, -1)},` : '[';
  return items.filter(Boolean).map((item, index) => {
    const { key } = item;
    const path = [...prefix, index];
    const idPath = [...(below?.idPath ?? []), key];
    // `Object.assign` is ten times as fast as a spread with added fields. With thousands of people,
    // users notice.
    const self: PlacedItem = Object.assign({}, item, {
      children: undefined,
      treePath: path,
      placeKey: `${begin}${index}]`,
      treeIdPath: idPath,
    });
    let node = list.get(key);
    if (node) seenAgain.push(key);
    else {
      node = create(self, rules);
      list.set(key, node);
    }
    const record = { pid: below?.pid, path, idPath, children: [], state: stateOf(item), self };
    if (addPlace(list, node, record, rules.isRadio)) unsettled.push(key);
    else if (node.typeChecked === 2) partly.push(node);
    if (item.children?.length)
      attach(record, place(build, item.children, { pid: key, path, idPath }));
    return self;
  });
}

function attach(at: PathRecord, children: PlacedItem[]): void {
  at.children = children;
  at.self.children = children;
}

/** Puts items into the table, as roots or below a place. */
export function getData(
  list: NodeTable,
  rules: Rules,
  items: readonly PickerItem[],
  parent?: PathRecord,
): PlacedItem[] {
  const build: Build = { list, rules, unsettled: [], partly: [], seenAgain: [] };
  const below = parent && { pid: parent.self.key, path: parent.path, idPath: parent.idPath };
  const placed = place(build, items, below);
  if (parent) attach(parent, placed);
  setUc(list, build.seenAgain);
  setChecked(list, build.unsettled, true);
  settle(list, build.partly);
  return placed;
}

/** What nodes were before a change, so that it can be taken back. */
export type Journal = Map<Children, Mark>;

function mark(node: Children, next: Mark, journal?: Journal): void {
  const { checked, typeChecked, isWhole } = node;
  if (journal && !journal.has(node)) journal.set(node, { checked, typeChecked, isWhole });
  Object.assign(node, next);
}

export function takeBack(list: NodeTable, journal: Journal): void {
  for (const [node, before] of journal) Object.assign(node, before);
  setUc(
    list,
    [...journal.keys()].map(({ key }) => key),
  );
}

/** The parent's tick, as it follows from its children; undefined if none of them counts. */
function typeOf(list: NodeTable, parent: Children): TypeChecked | undefined {
  let type: TypeChecked | undefined;
  for (const { children } of parent.paths.values()) {
    for (const { key } of children) {
      const child = list.get(key);
      if (!child) continue;
      if (!child.isChangeChecked) {
        if (child.checked && type === undefined) type = 1;
        continue;
      }
      if (child.typeChecked === 2 || (type !== undefined && type !== child.typeChecked)) return 2;
      type = child.typeChecked;
    }
  }
  return type;
}

/** Everything above some nodes, at all places where it stands; each comes before what is above it. */
function aboveOf(list: NodeTable, nodes: Iterable<Children>): Children[] {
  const found = new Set<Children>();
  const above: Children[] = [];
  const climb = (node: Children): void => {
    for (const { pid } of node.paths.values()) {
      const parent = pid === undefined ? undefined : list.get(pid);
      if (!parent || found.has(parent)) continue;
      found.add(parent);
      climb(parent);
      above.push(parent);
    }
  };
  for (const node of nodes) climb(node);
  return above.reverse();
}

/** Brings those above some nodes in line with them. */
function settle(list: NodeTable, nodes: Iterable<Children>, journal?: Journal): void {
  for (const node of aboveOf(list, nodes)) {
    const type = typeOf(list, node);
    if (type !== undefined && type !== node.typeChecked) {
      mark(node, { typeChecked: type, checked: type === 1, isWhole: false }, journal);
    }
    node.treeUc += 1;
  }
}

/** Ticks or unticks nodes with everything below them, and brings those above in line. */
export function setChecked(
  list: NodeTable,
  keys: Iterable<string>,
  value: boolean,
  journal?: Journal,
): void {
  const reached = new Set<Children>();
  const goDown = (key: string, seen: Set<string>): void => {
    const node = list.get(key);
    if (!node || seen.has(key)) return;
    seen.add(key);
    reached.add(node);
    if (node.isChangeChecked) mark(node, value ? TICKED : EMPTY, journal);
    node.treeUc += 1;
    for (const { children } of node.paths.values()) {
      for (const child of children) goDown(child.key, seen);
    }
  };
  for (const key of new Set(keys)) goDown(key, new Set());
  settle(list, reached, journal);
}
