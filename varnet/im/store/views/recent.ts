import ondrel from 'ondrel';
import { loginText } from '../../../shared/page';
import type { PickerItem } from '../../../shared/types';
import { getAvatarUrl } from './avatar';
import type { SessionView } from './rows';

/** A conversation to choose in a picker. */
export type PickerSessionItem = PickerItem;

const ITEM_TYPES: Readonly<Record<string, PickerItem['itemType']>> = {
  [ondrel.CONVERSATION_TYPE_SINGLE]: 'user',
  [ondrel.CONVERSATION_TYPE_GROUP]: 'group',
  [ondrel.CONVERSATION_TYPE_APP]: 'app',
};

function isOneCompany({ host_cid, isOneCompany: told }: SessionView): string | undefined {
  const ownCid = loginText('cid');
  if (!ownCid || !host_cid) return told;
  return ownCid === host_cid ? '1' : '0';
}

/** Who can be written to: has a name, and still works here. */
const isOffered = ({ title, isIdleUser }: SessionView): boolean => Boolean(title) && !isIdleUser;

export const personItem = (row: SessionView): PickerSessionItem => ({
  key: row.id,
  account: row.account,
  name: row.title,
  avatarId: row.avatar,
  avatar: getAvatarUrl(row.avatar, row.avatarUrl, row.id),
  itemType: ITEM_TYPES[row.type ?? ''],
  is_external_user: row.isExternalUser,
  is_one_company: isOneCompany(row),
  isRobot: Number(row.label) === 1,
});

const anyItem = (row: SessionView): PickerSessionItem => ({
  ...personItem(row),
  isPublicGroup: row.isPublicGroup,
  isDeptGroup: row.groupType === ondrel.GROUP_TYPE_DEPT,
});

/** Walks down the list as long as `goesOn` holds, and takes what `isMeant` lets through. */
export function walk<Item>(
  rows: readonly SessionView[],
  goesOn: (row: SessionView) => boolean,
  isMeant: (row: SessionView) => boolean,
  item: (row: SessionView) => Item,
): Item[] {
  const items: Item[] = [];
  for (const row of rows) {
    if (isMeant(row)) items.push(item(row));
    if (!goesOn(row)) break;
  }
  return items;
}

/** The first ones of the list that can be chosen. */
export function recent(
  rows: readonly SessionView[],
  limit: number,
  isMeant: (row: SessionView) => boolean,
  item: (row: SessionView) => PickerSessionItem = anyItem,
): PickerSessionItem[] {
  let taken = 0;
  const take = (row: SessionView): PickerSessionItem => {
    taken += 1;
    return item(row);
  };
  return walk(
    rows,
    () => taken < limit,
    (row) => isOffered(row) && isMeant(row),
    take,
  );
}
