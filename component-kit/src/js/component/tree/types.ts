import type { MouseEvent, ReactNode, SyntheticEvent } from 'react';
import type { ModalButton } from '../modal';
import type { LayerProps } from '../super-dom';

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
  /** An item with an icon has no picture. */
  icon?: string;
  itemType?: PickerItemType;
  /** How the data source loads the children: "dept", "user", "dept-user", "user-dept" or "group". */
  type?: string;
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
  isOutter?: boolean;
  /** Second line of a search hit. */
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
  /** False: the user can't take it away. */
  isDel?: boolean;
  account?: string;
  path?: (Partial<PickerItem> & { path?: readonly (string | number)[] })[];
  email?: string;
  type?: string;
  itemType?: PickerItemType;
}

/** What a search found, under its title. */
export interface HitGroup {
  title?: string;
  children?: PickerItem[];
}

export interface SearchAnswer {
  /** What was searched for: a text, or the record of a search within departments. */
  val: unknown;
  hits: HitGroup[];
  /** Where the next page begins. */
  from?: string;
}

/** Shows what was found. A text searches among the nodes that the picker holds. */
export type ShowHits = (answer?: SearchAnswer | string) => void;

export type SearchHandler = (text: string, show: ShowHits, event: SyntheticEvent) => unknown;

/**
 * Loads the children of a node: hands them over, or answers them. False says that nothing was loaded;
 * the next opening then tries again.
 */
export type ExpandHandler = (
  item: PickerItem,
  show: (children?: PickerItem[]) => void,
  node: { checked: boolean; loading: boolean },
) => unknown;

export interface PickerButton extends ModalButton {
  key?: string;
}

export interface TreeProps extends LayerProps {
  /** Another value than at the last build makes the picker begin anew with its properties. */
  uc?: unknown;
  title?: ReactNode;
  className?: string;
  zIndex?: string;
  type?: 'check' | 'radio';
  /** Most people that can be chosen; 0 is no limit. */
  max?: number | string;
  onExceedMax?: string;
  tree?: PickerItem[];
  /** Shown above the roots. */
  treeBefore?: PickerItem[];
  selectedList?: readonly (string | SelectionEntry)[];
  /** Neither the choice nor the tick of these changes. */
  disableKeys?: readonly string[];
  disableChangeKeys?: readonly string[];
  robotDisable?: boolean;
  /** "1": a press on a row opens or closes it where it can; else it ticks it. */
  expandType?: string;
  isIntegration?: boolean;
  /** False: without the column of what is chosen. */
  isSelect?: boolean;
  /** A ticked department stands for its people, who are loaded and ticked one by one. */
  deptFlat2Users?: boolean;
  searchShow?: boolean;
  searchPlaceholder?: string;
  onSearchChange?: SearchHandler;
  onExpand?: ExpandHandler;
  defAvatar?: string;
  hideCompanyNumbers?: boolean;
  hideDepartmentNumbers?: boolean;
  lang?: Record<string, string>;
  watermark?: string | readonly string[];
  bottomBtn?: readonly PickerButton[];
  onSelectedChange?: (selection: { list: SelectionEntry[] }) => void;
  onClickBtn?: (button: PickerButton, list: SelectionEntry[]) => void;
  onClose?: () => void;
  onMouseDown?: (event: MouseEvent) => void;
}

/** What the picker begins with: "0" the organisation, "-1" the user's departments and so on. */
export interface RootRequest {
  key?: string;
  /** Whether departments below it can be ticked. */
  selectDept?: boolean;
  /** Fields of the root itself. */
  props?: Partial<PickerItem>;
  [field: string]: unknown;
}

/** The operations that feed a picker. Each works when it is handed around alone. */
export interface DataSource {
  /** The roots; some sources have only one. */
  initData(roots?: readonly RootRequest[]): Promise<PickerItem | PickerItem[]>;
  onExpand: ExpandHandler;
  getSearch: SearchHandler;
  getUserInfo?(query: { users: string[]; sceneName?: string }): Promise<PickerItem[]>;
  getDeptInfo?(query: { depts: string[] }): Promise<PickerItem[]>;
  getGroupInfo?(query: { groups: string[] }): Promise<PickerItem[]>;
}

/** A picker whose data source loads what isn't given. */
export interface SourceProps<Source extends DataSource = DataSource>
  extends Omit<TreeProps, 'onSearchChange'> {
  init?: readonly RootRequest[];
  show?: boolean;
  onSearchChange?: (text: string, show: ShowHits, source: Source, event: SyntheticEvent) => unknown;
}
