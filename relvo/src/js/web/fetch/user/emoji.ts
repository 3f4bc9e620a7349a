import { endpoint } from '../config';

export const getEmojiTabList = endpoint({ path: 'im/user/emoji/tabList' });

/** The emojis of one tab, or of all. */
export const getEmojiDetailList = endpoint<'tab_id'>({
  path: 'im/user/emoji/detailList',
  before: { tab_id: '' },
});
export const collectEmoji = endpoint<'fid' | 'tips'>({
  path: 'im/user/emoji/collect',
  before: { fid: '', tips: '' },
});
export const removeEmoji = endpoint<'tab_id' | 'fid'>({
  path: 'im/user/emoji/remove',
  before: { tab_id: '', fid: '' },
});
