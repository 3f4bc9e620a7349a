/** What stands in a tree: a leaf is drawn by its id alone. */
interface TreeLeaf {
  id: string;
}

export interface TreeBranch extends TreeLeaf {
  name: string;
  /** How many belong to it, where that is to be seen. */
  count?: number;
  /** What lies below, as far as it was loaded. */
  below(): readonly TreeItem[];
  /** Asks for it, each time that the branch is opened. */
  load?(): Promise<unknown>;
  onToggle?(isOpen: boolean): void;
}

export type TreeItem = TreeLeaf | TreeBranch;

export const isBranch = (item: TreeItem): item is TreeBranch => 'below' in item;

/** What an open branch shows while nothing is known below it: that it waits, or why there is nothing. */
export type Opened = 'waits' | 'empty' | 'failed';

/** A row of the tree as it stands open now. */
export interface TreeRow {
  /** The same department may stand in several places. */
  place: string;
  depth: number;
  item: TreeItem;
  opened?: Opened;
  /** Stands below its branch in place of what isn't there. */
  note?: Exclude<Opened, 'waits'>;
}

export function rowsOf(roots: readonly TreeItem[], opened: ReadonlyMap<string, Opened>): TreeRow[] {
  const rows: TreeRow[] = [];
  const add = (items: readonly TreeItem[], above: string, depth: number): void => {
    for (const item of items) {
      const place = `${above}/${item.id}`;
      const state = opened.get(place);
      rows.push({ place, depth, item, opened: state });
      if (!state || !isBranch(item)) continue;
      const below = item.below();
      if (below.length > 0) add(below, place, depth + 1);
      else if (state !== 'waits') {
        rows.push({ place: `${place}/`, depth: depth + 1, item, note: state });
      }
    }
  };
  add(roots, '', 1);
  return rows;
}

/** People and groups have a picture, everything else is a line of text. */
const BRANCH_PX = 36;
const LEAF_PX = 44;
export const heightOf = ({ item }: TreeRow): number => (isBranch(item) ? BRANCH_PX : LEAF_PX);
