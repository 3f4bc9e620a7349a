import { guardState, recordMap } from '../../../shared/state';
import type { ConvClass } from './conv-class';
import { DEFAULT_ITEMS, type MsgTrainItem } from './items';
import type { QuickReplyClass } from './quick-replies';

interface FollowedUser {
  uid: string;
  cid: string;
  [field: string]: unknown;
}

/** The classes of the conversation list. */
interface ConvGroup {
  /** Of the stored value, as the server gave it. */
  readonly md5: string;
  /** Null stands for the first class, which holds all. */
  readonly currClsId: string | null;
  readonly list: readonly ConvClass[];
}

export interface FoldConv {
  /** "group" while the list shows the folded groups. */
  readonly curr: 'group' | null;
  readonly md5: string;
  readonly value: { readonly group?: readonly string[]; readonly [member: string]: unknown };
}

interface QuickReplyConf {
  readonly key: string;
  readonly md5: string;
  readonly value: {
    readonly classifys?: readonly QuickReplyClass[];
    readonly [member: string]: unknown;
  };
}

/** The user's own layer over the conversations: messages that ask for attention, and how the list is sorted. */
export class MsgTrainState {
  /** Whose panel is open; empty for none. */
  currItemKey = '';
  items: readonly MsgTrainItem[] = [];
  readonly defItems = DEFAULT_ITEMS;
  readonly followUsers = recordMap<FollowedUser>();
  convGroup: ConvGroup = { md5: '', currClsId: null, list: [] };
  foldConv: FoldConv = { curr: null, md5: '', value: {} };
  quickReplyConf: QuickReplyConf = { key: '', md5: '', value: {} };
  currQuickReplyClsId = '1';

  constructor() {
    guardState(this);
  }
}
