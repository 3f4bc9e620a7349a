import { im } from '../../../shared/page/event-names';
import { event } from '../../event/bus';
import type { DealLaterRecord, EmojiReplyRecord, TrainMsgRecord } from './records';

/** Mentions of the user by others, or of others by the user. */
export type AtType = 'atMe' | 'atOthers';

/** A list that grows as the user scrolls. */
export interface Page<Entry> {
  readonly size: number;
  readonly datas: readonly Entry[];
  readonly noMore: boolean;
  readonly loading: boolean;
}

export interface LaterPage extends Page<DealLaterRecord> {
  /** 0: still to be dealt with, 1: done. */
  type: number;
  /** Where the next page begins. */
  next_order_id?: string;
}

interface Item {
  icon: string;
  text: string;
  /** The user's setting that shows it. */
  field?: string;
  visible: boolean;
  /** Something new is there. */
  active: boolean;
  /** The server couldn't be asked for the list. */
  hasFailed?: boolean;
  /** Runs in place of opening a panel. */
  click?: () => void;
}

/** Seconds by the server's clock when the user last looked. */
interface Looked {
  clickTs: number;
}

interface AtItem extends Item, Looked {
  key: 'at';
  type: AtType;
  list: readonly TrainMsgRecord[];
  loading: boolean;
}

interface FollowItem extends Item, Looked {
  key: 'follow';
  list: Page<TrainMsgRecord>;
}

interface TodoItem extends Item {
  key: 'todo';
  list: LaterPage;
}

interface FavItem extends Item, Looked {
  key: 'fav';
}

interface EmojiItem extends Item, Looked {
  key: 'emoji';
  list: readonly EmojiReplyRecord[];
}

interface SetItem extends Item {
  key: 'set';
}

/** One of the shortcuts above the conversation list. */
export type MsgTrainItem = AtItem | FollowItem | TodoItem | FavItem | EmojiItem | SetItem;
export type ItemKey = MsgTrainItem['key'];
export type ItemOf<Key extends ItemKey> = Extract<MsgTrainItem, { key: Key }>;

const PAGE_SIZE = 20;

const emptyPage = { size: PAGE_SIZE, datas: [], noMore: false, loading: false };
const unseen = { visible: false, active: false };

/** In the order in which they stand. */
export const DEFAULT_ITEMS: readonly MsgTrainItem[] = [
  {
    ...unseen,
    key: 'at',
    icon: 'iconat',
    text: '@消息',
    field: 'msgTrain_atmeSwitch',
    clickTs: 0,
    type: 'atMe',
    list: [],
    loading: false,
  },
  {
    ...unseen,
    key: 'follow',
    icon: 'icontebieguanzhu',
    text: '特别关注',
    field: 'msgTrain_folSwitch',
    clickTs: 0,
    list: emptyPage,
  },
  {
    ...unseen,
    key: 'todo',
    icon: 'iconshaohouzaiban',
    text: '稍后处理',
    field: 'msgTrain_dealLaterSwitch',
    list: { type: 0, ...emptyPage },
  },
  {
    ...unseen,
    key: 'fav',
    icon: 'iconshoucang1',
    text: '我的收藏',
    field: 'msgTrain_colSwitch',
    clickTs: 0,
    click: () => event.emit(im.mycollection),
  },
  {
    ...unseen,
    key: 'emoji',
    icon: 'iconbiaoqing',
    text: '表情回复',
    field: 'msgTrain_emojiReactionSwitch',
    clickTs: 0,
    list: [],
  },
  {
    ...unseen,
    key: 'set',
    icon: 'icongengduo',
    text: '偏好设置',
    visible: true,
    click: () => event.emit('setting'),
  },
];
