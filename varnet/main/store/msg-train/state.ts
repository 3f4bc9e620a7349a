import { makeAutoObservable } from 'mobx';
import { guardState } from '../../../shared/state';
import type { ConvClass } from './conv-class';
import { defaultItems, type MsgTrainItem } from './items';
import type { QuickReplyClass } from './quick-replies';

export interface FollowedUser {
  uid: string;
  cid: string;
  [field: string]: unknown;
}

/** The classes of the conversation list. */
export interface ConvGroup {
  /** Of the stored value, as the server gave it. */
  md5: string;
  /** Null stands for the first class, which holds all. */
  currClsId: string | null;
  list: ConvClass[];
}

export interface FoldConv {
  /** "group" while the list shows the folded groups. */
  curr: 'group' | null;
  md5: string;
  value: { group?: string[]; [member: string]: unknown };
}

export interface QuickReplyConf {
  key: string;
  md5: string;
  value: { classifys?: QuickReplyClass[]; [member: string]: unknown };
}

/** The user's own layer over the conversations: messages that ask for attention, and how the list is sorted. */
export class MsgTrainState {
  /** Whose panel is open; empty for none. */
  currItemKey = '';
  items: MsgTrainItem[] = [];
  readonly defItems = defaultItems();
  followUsers = new Map<string, FollowedUser>();
  convGroup: ConvGroup = { md5: '', currClsId: null, list: [] };
  foldConv: FoldConv = { curr: null, md5: '', value: {} };
  quickReplyConf: QuickReplyConf = { key: '', md5: '', value: {} };
  currQuickReplyClsId = '1';

  constructor() {
    makeAutoObservable(this, { defItems: false });
    guardState(this);
  }
}
