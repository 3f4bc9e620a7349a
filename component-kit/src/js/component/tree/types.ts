import type { ReactNode } from 'react';
import type { ModalButton } from '../modal';
import type { ShowDom } from '../super-dom';

export type PickerItemType =
  | 'user'
  | 'cloudUser'
  | 'dept'
  | 'internalGroup'
  | 'cloudGroup'
  | 'group'
  | 'groupUser'
  | 'account'
  | 'groupList'
  | 'app';

/** A node of the data that the picker shows. */
export interface PickerItem {
  key: string;
  name?: string;
  account?: string;
  email?: string;
  avatar?: string;
  avatarId?: string;
  /** Grey note after the name. */
  small?: ReactNode;
  icon?: string;
  itemType?: PickerItemType;
  /** How the data source loads the children. */
  type?: 'dept' | 'user' | 'dept-user' | 'user-dept' | 'group';
  children?: PickerItem[];
  /** It has children that may not be loaded yet. */
  isChildren?: boolean;
  isExpand?: boolean;
  expand?: boolean;
  expandType?: string;
  checked?: boolean;
  isCheckedShow?: boolean;
  isChangeChecked?: boolean;
  isSelected?: boolean;
  /** How many people it counts for against `max`. */
  childrenNumber?: number;
  selectDept?: boolean;
  isRobot?: boolean;
  isOutter?: string;
  dept?: string;
  cids?: string[];
  companyName?: string;
}

/** What a picker hands back for one choice; `path[0]` describes it. */
export interface SelectionEntry {
  key: string;
  name?: string;
  icon?: string;
  avatar?: string;
  avatarId?: string;
  isDel?: boolean;
  account?: string;
  path?: (PickerItem & { path?: (string | number)[] })[];
  email?: string;
  type?: string;
  itemType?: PickerItemType;
}

export interface TreeProps {
  visible?: boolean;
  rdom?: ShowDom;
  title?: ReactNode;
  className?: string;
  zIndex?: string;
  type?: 'check' | 'radio';
  max?: number;
  onExceedMax?: string;
  tree?: PickerItem[];
  treeBefore?: PickerItem[];
  selectedList?: (string | SelectionEntry)[];
  disableKeys?: string[];
  disableChangeKeys?: string[];
  expandType?: string;
  isIntegration?: boolean;
  deptFlat2Users?: boolean;
  searchShow?: boolean;
  defAvatar?: string;
  lang?: Record<string, string>;
  bottomBtn?: (ModalButton & { key: string })[];
  onSelectedChange?: (selection: { list: SelectionEntry[] }) => void;
  onClickBtn?: (button: ModalButton & { key: string }, list: SelectionEntry[]) => void;
  onClose?: () => void;
}

export interface WebImProps extends TreeProps {
  /** The messaging client. */
  io: unknown;
  init?: {
    key: string;
    selectDept?: boolean;
    props?: Partial<PickerItem>;
    [field: string]: unknown;
  }[];
  sceneName?: string;
  hideCompanyNumbers?: boolean;
  hideDepartmentNumbers?: boolean;
  robotDisable?: boolean;
}
