/*
 * Works out which navigation items stand where and which are hidden, from plain records and
 * without touching state or storage. Both exported functions return new records and leave their
 * input as it was, so a change can be applied again to another stored order.
 */
import type { NavConfs } from './state';

const FAVORITES = 'favorite';
const WORKBENCH = 'workbench';
const CONTACTS = 'contact';

/** The stored order, brought in line with the items that there are now. */
export function mergeOrder(
  stored: NavConfs,
  builtIn: string[],
  cloud: string[],
  insteadOfContacts: string | undefined,
): { confs: NavConfs; moved: boolean } {
  const known = new Set([...builtIn, ...cloud]);
  const missing = (keys: string[]) => keys.filter((key) => !stored.sortArr.includes(key));
  const kept = stored.sortArr.filter((key) => known.has(key));
  // New built-in items go to the front and new apps to the end. Favorites are not in the known
  // keys, so an old entry is filtered out above and exactly one is put last.
  const sortArr = [...missing(builtIn), ...kept, ...missing(cloud), FAVORITES];
  const hideConf = Object.fromEntries(
    Object.entries(stored.hideConf).filter(([key]) => known.has(key) || key === FAVORITES),
  );
  // The workbench is moved once per stored order. The flag is then set, so a place that the user
  // gives it later stays.
  const moved = !stored.workbenchPosReseted;
  return {
    confs: {
      hideConf,
      sortArr: moved ? afterContacts(sortArr, insteadOfContacts) : sortArr,
      workbenchPosReseted: true,
    },
    moved,
  };
}

function afterContacts(order: string[], insteadOfContacts = CONTACTS): string[] {
  // The workbench is taken out before the index is looked up, or the index could be off by one.
  const rest = order.filter((key) => key !== WORKBENCH);
  return rest.toSpliced(rest.indexOf(insteadOfContacts) + 1, 0, WORKBENCH);
}

interface Drop {
  dragged: string;
  /** Absent when it was dropped on the "more" button. */
  target?: string;
  before: boolean;
  intoOther: boolean;
}

export function applyDrop(confs: NavConfs, drop: Drop, now: number): NavConfs {
  const { [drop.dragged]: _, ...rest } = confs.hideConf;
  const order = confs.sortArr.filter((key) => key !== drop.dragged);
  // The index counts in the order without the dragged item: in a,b,c, dropping a after b finds b
  // at 0 and gives b,a,c. An absent or unknown target puts the item last.
  const at = drop.target === undefined ? -1 : order.indexOf(drop.target);
  const place = at < 0 ? order.length : drop.before ? at : at + 1;
  return {
    ...confs,
    hideConf: drop.intoOther ? { ...rest, [drop.dragged]: now } : rest,
    sortArr: order.toSpliced(place, 0, drop.dragged),
  };
}
