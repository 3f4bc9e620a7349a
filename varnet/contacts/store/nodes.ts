/** What opens and closes in a tree, and what doesn't. */
export const BRANCH = '1';
export const LEAF = '2';

/** The whole of an organisation. */
export const ROOT = '0';
/** The departments that the user belongs to, and those that were made visible to him. */
export const OWN_DEPTS = '-1';
export const VISIBLE_DEPTS = '-4';

/** A department. People have no node: the shell's store knows them, and thousands may stand in one. */
export interface DeptNode {
  id: string;
  name: string;
  /** Who works there, without the accounts that are disabled. */
  number: number;
  /** Ids of the people and of the departments right below, once they were loaded. */
  people?: readonly string[];
  children?: readonly string[];
}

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
