import type { ReactNode } from 'react';

/** One entry of the people picker's tree, as screens and data sources hand it over. */
export interface PickerItem {
  key: string;
  name?: string;
  account?: string;
  email?: string;
  avatar?: string;
  avatarId?: string;
  /** Small note after the name: a text or a tag. */
  small?: ReactNode;
  icon?: string;
  itemType?: string;
  /** How the data source loads the children. */
  type?: string;
  children?: PickerItem[];
  isChildren?: boolean;
  isExpand?: boolean;
  expand?: boolean;
  expandType?: string;
  checked?: boolean;
  isCheckedShow?: boolean;
  isChangeChecked?: boolean;
  isSelected?: boolean;
  /** How many people the entry counts for. */
  childrenNumber?: number;
  is_external_user?: string;
  is_one_company?: string;
  isRobot?: boolean;
  isPublicGroup?: boolean;
  isDeptGroup?: boolean;
  path?: Partial<PickerItem>[];
  [field: string]: unknown;
}

/** One chosen entry. The first element of `path` tells people, departments and groups apart. */
export interface SelectionEntry {
  key: string;
  name?: string;
  icon?: string;
  avatar?: string;
  avatarId?: string;
  isDel?: boolean;
  account?: string;
  path?: Partial<PickerItem>[];
  [field: string]: unknown;
}

/** Whether one department is open can differ between the places where it stands. */
export interface PathState {
  isChildren: boolean;
  isExpand: boolean;
  expand: boolean;
  expandType?: string;
}

/** One place of a node in the tree. */
export interface PathRecord {
  pid: unknown;
  path: (string | number)[];
  children?: PickerItem[];
  idPath: string[];
  state: PathState;
  self: PickerItem;
}

/** The one node of a key, whatever the number of its places. */
export interface Children {
  self: PickerItem;
  key: string;
  account?: string;
  name?: string;
  avatar?: string;
  avatarId?: string;
  small?: ReactNode;
  icon?: string;
  checked: boolean;
  /** 0 none, 1 whole, 2 in part. */
  typeChecked: 0 | 1 | 2;
  isChangeChecked: boolean;
  isCheckedShow: boolean;
  isSelected: boolean;
  childrenNumber: number;
  treeUc: number;
  paths: Map<string, PathRecord>;
  loading: boolean;
}
