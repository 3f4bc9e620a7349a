import type { World } from './world';

export const OWNER = '104';
export const MANAGER = '109';
export const MEMBER = '110';

export const DEPARTMENT_GROUP = '100';
export const INTERNAL_GROUP = '105';
/** What every group is to people of another organisation. */
export const EXTERNAL_GROUP = '101';

export interface Member {
  uid: string;
  role: string;
  joined: number;
  /** Version of the member list in which this entry last changed. */
  version: number;
}

export interface GroupSettings {
  /** "1": new members can read earlier messages. */
  history: string;
  /** "1": whom a member invites waits for a manager's word; "2": only owner and managers invite. */
  validate: string;
  /** "1": only owner and managers may mention everybody. */
  atAll: string;
  displayDept: string;
  /** "1": only owner and managers may change name and picture. */
  updateOnly: string;
  isPublic: string;
}

export interface Group {
  id: string;
  cid: string;
  type: string;
  dept: string;
  name: string;
  icon: string;
  /** Written by clients: the text, who wrote it and when, as JSON text. */
  announce: string;
  members: Map<string, Member>;
  /** Who left, with the version of the member list in which that happened. */
  left: Map<string, number>;
  settings: GroupSettings;
  memberVersion: number;
  infoVersion: number;
  created: number;
  updated: number;
  dismissed: boolean;
}

export const DEFAULT_SETTINGS: GroupSettings = {
  history: '1',
  validate: '0',
  atAll: '0',
  displayDept: '1',
  updateOnly: '0',
  isPublic: '0',
};

export const MEMBER_LIMIT = 500;

export function roleIn(group: Group, uid: string): string | undefined {
  return group.members.get(uid)?.role;
}

export function ownerOf(group: Group): string {
  return [...group.members.values()].find((member) => member.role === OWNER)?.uid ?? '';
}

export function leads(group: Group, uid: string): boolean {
  const role = roleIn(group, uid);
  return role === OWNER || role === MANAGER;
}

export function groupsOf(world: World, uid: string): Group[] {
  return [...world.groups.values()].filter((group) => !group.dismissed && group.members.has(uid));
}

export function setMember(group: Group, uid: string, role: string, now: number): void {
  group.memberVersion += 1;
  const joined = group.members.get(uid)?.joined ?? now;
  group.members.set(uid, { uid, role, joined, version: group.memberVersion });
  group.left.delete(uid);
}

export function removeMember(group: Group, uid: string): void {
  group.memberVersion += 1;
  group.members.delete(uid);
  group.left.set(uid, group.memberVersion);
}
