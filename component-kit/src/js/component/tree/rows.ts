/*
 * Flattens the open part of the tree into one ordered list, depth first, so that it can be drawn
 * and walked by index. The small rules beside it tell from a row alone how high it is, whether it
 * can be ticked and whether a press opens it.
 */
import type { Children, NodeTable, PathRecord, PlacedItem } from './nodes';

/** A row of the tree as it stands open now. */
export interface Row {
  id: string;
  item: PlacedItem;
  node: Children;
  place: PathRecord;
  /** Roots stand at 0. */
  depth: number;
}

export function rowsOf(list: NodeTable, roots: readonly PlacedItem[]): Row[] {
  const rows: Row[] = [];
  const add = (items: readonly PlacedItem[], depth: number) => {
    for (const item of items) {
      const node = list.get(item.key);
      const { placeKey: id } = item;
      const place = node?.paths.get(id);
      // An item that is passed over here takes everything below it along, as its children are only
      // reached through its own place.
      if (!item.key || !node || !place || (depth === 0 && !item.name)) continue;
      rows.push({ id, item, node, place, depth });
      if (place.state.isChildren && place.state.expand) add(place.children, depth + 1);
    }
  };
  add(roots, 0);
  return rows;
}

/** People have a picture, everything else a line of text. */
const ROW_PX = 36;
const PERSON_PX = 48;
export const heightOf = ({ item }: Row): number => (item.icon ? ROW_PX : PERSON_PX);

export const canTick = ({ node }: Row): boolean => node.isCheckedShow && node.isChangeChecked;

export const opensByPress = ({ item, place }: Row, expandType?: string): boolean =>
  place.state.isExpand &&
  ((place.state.expandType || expandType) === '1' || item.isCheckedShow === false);
