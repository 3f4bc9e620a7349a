import { guardState } from '../../../shared/state';
import { REPLY_TIPS } from './table';

/** A small picture that texts name in square brackets. */
export interface Emoji {
  tips: string;
  url?: string;
}

export interface EmojiTab {
  _id: string;
  tab_type: number;
  tab_icon: string;
  tab_name: string;
}

/** A picture that lies on the server and is sent as a message. Sizes are texts, as the server has them. */
export interface Sticker {
  mid: string;
  md5: string;
  size: string;
  ext: string;
  width: string;
  height: string;
  name: string;
  /** It goes into the text in place of being sent at once. */
  inline: boolean;
}

export interface StickerSet {
  /** "custom" for the user's own. */
  type: string;
  iconFid: string;
  tabName: string;
  emojis: readonly Sticker[];
}

export class EmoState {
  emoInfo: Readonly<Record<string, Emoji | undefined>> = {};
  emoTabs: readonly EmojiTab[] = [];
  gifStickers: readonly StickerSet[] = [];
  /** What a message can be answered with. */
  replyTips: readonly string[] = REPLY_TIPS;

  constructor() {
    guardState(this);
  }
}
