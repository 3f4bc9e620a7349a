import { changing, reading } from '../config';

export const getEmojiTabList = reading({ path: 'im/user/emoji/tabList' });

/** The emojis of one tab, or of all. */
export const getEmojiDetailList = reading<'tab_id'>({
  path: 'im/user/emoji/detailList',
  before: { tab_id: '' },
});
export const collectEmoji = changing<'fid' | 'tips'>({
  path: 'im/user/emoji/collect',
  before: { fid: '', tips: '' },
});
export const removeEmoji = changing<'tab_id' | 'fid'>({
  path: 'im/user/emoji/remove',
  before: { tab_id: '', fid: '' },
});
