/*
 * Gives a group's members from the store, or one shared empty list while no list is there.
 */
import { store } from '../store';
import type { GroupMemberRecord } from '../store/groups/state';

const NOBODY: readonly GroupMemberRecord[] = [];

/** The owner first, then the managers. */
export function membersOf(id: string): readonly GroupMemberRecord[] {
  const members = store.state.group.groupMembers.get(id);
  return typeof members === 'object' ? members : NOBODY;
}
