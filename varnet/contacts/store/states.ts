import type { IconProps } from 'component-kit';
import { guardState, type RecordMap, recordMap } from '../../shared/state';
import type { UserRecord } from '../../shared/types';
import type { DeptNode, GroupClass, GroupNode } from './nodes';

/** An organisation of the cluster, with as much of its tree as was opened. */
export interface PartnerOrg {
  cid: string;
  cn_name: string;
  user_num?: string;
  mark: number | boolean;
  nodes: RecordMap<DeptNode>;
}

/** A list of the left column. */
export interface NavEntry {
  id: string;
  /** The key of a text; organisations have their own name here. */
  title: string;
  /** Which kind of panel tells of it. */
  type: string;
  groupType?: string;
  /** Unknown until the list has come. */
  number?: number;
  visible: boolean;
  mark?: number | boolean;
}

/** Of all panels; each reads its own. */
export interface DetailData {
  name?: string;
  number?: number | null;
  groupId?: string;
  notice?: string;
  avatar?: string;
  avatar_url?: string;
  groupNumber?: string;
  groupType?: string;
  groupAdmin?: string;
  showOutside?: boolean;
  isPublic?: boolean;
}

/** What the right half shows. */
export interface ContactsDetail {
  /** "user", "dept", "group", or the list that was chosen. */
  id: string;
  /** The id that is marked in the lists. */
  _id?: string;
  type: string | null;
  groupType: string;
  data: DetailData;
}

export const NOTHING_CHOSEN: ContactsDetail = {
  id: '',
  _id: '',
  type: '',
  groupType: '1',
  data: {},
};

export class ContactsState {
  readonly contactsList = recordMap<DeptNode>();
  readonly colconList = recordMap<PartnerOrg>();
  readonly deptList = recordMap<DeptNode>();
  readonly visibleList = recordMap<DeptNode>();
  readonly groupList = recordMap<GroupNode | GroupClass>();
  contactsDetail = NOTHING_CHOSEN;
  collapseList: readonly NavEntry[] = [];
  followList: readonly Partial<UserRecord>[] = [];

  constructor() {
    guardState(this);
  }
}

/** Somebody of another organisation whom the user may write to. */
export interface ExternalContact {
  uid: string;
  name: string;
  avatar: string;
  avatar_url: string;
  mark?: number;
}

/** A button below the title of a list. */
export interface PageNav {
  id: string;
  /** The key of its text. */
  text: string;
  icon: IconProps['type'];
  mark: number;
}

export class ContactsCloudState {
  cloudList: readonly ExternalContact[] = [];
  cloudPageNav: readonly PageNav[] = [];

  constructor() {
    guardState(this);
  }
}

export interface States {
  contacts: ContactsState;
  cloud: ContactsCloudState;
}
