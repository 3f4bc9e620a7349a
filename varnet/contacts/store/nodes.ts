import type { UserRecord } from '../../shared/types';

/** What opens and closes in a tree, and what doesn't. */
export const BRANCH = '1';
export const LEAF = '2';

/** The whole of an organisation. */
export const ROOT = '0';
/** The departments that the user belongs to, and those that were made visible to him. */
export const OWN_DEPTS = '-1';
export const VISIBLE_DEPTS = '-4';

interface Placed {
  id: string;
  pid?: string;
  order?: number;
}

export interface DeptNode extends Placed {
  type: typeof BRANCH;
  /** People who work there and whose accounts aren't disabled. */
  number: number;
  data: { name: string };
  /** Ids, once they were loaded. */
  children?: readonly string[];
}

export interface PersonNode extends Placed {
  type: typeof LEAF;
  number: 0;
  data: UserRecord;
}

export type DirectoryNode = DeptNode | PersonNode;

export interface GroupData {
  name: string;
  /** File id and address of the picture. */
  avatar: string;
  url: string;
  groupType: string;
  isPublic: boolean;
  /** Organisation that the group belongs to; empty when nobody told. */
  cid: string;
  /** How the user belongs to it. */
  userType: string;
}

export interface GroupNode {
  id: string;
  type: typeof LEAF;
  pid: GroupClassId;
  data: GroupData;
}

/** The groups that the user manages, and those that he only joined. */
export const GROUP_CLASSES = ['admin', 'ordinary'] as const;
export type GroupClassId = (typeof GROUP_CLASSES)[number];

export interface GroupClass {
  id: GroupClassId;
  type: typeof BRANCH;
  pid: typeof ROOT;
  number: number;
  /** The name is the key of a text. */
  data: { name: string };
  children: readonly string[];
}
