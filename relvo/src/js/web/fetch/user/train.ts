import { changing, reading } from '../config';

// Messages that the user should not miss.
export const getAtMeMsgList = reading({ path: 'search/message/atme' });
export const getAtOthersMsgList = reading({ path: 'search/message/atOthers' });
export const getFollowMsgList = reading<'size' | 'search_after'>({
  path: 'search/message/follow',
  after: ({ size }) => ({ size: size || 20 }),
});
export const getLastFollowMsg = reading({ path: 'search/message/convLastFollow' });
export const getEmojiReactionMsg = reading({ path: 'search/message/emojiReaction' });

// People whose messages the user follows.
export const getFollowList = reading({ path: 'gointerface/client/follow/list' });
export const addFollow = changing<'target_uid' | 'target_cid'>({
  path: 'gointerface/client/follow/set',
});
export const delFollow = changing<'target_uid' | 'target_cid'>({
  path: 'gointerface/client/follow/cancel',
});

// Messages put aside to be dealt with later.
const queried = { host: 'web_go', method: 'GET' } as const;
const changed = { host: 'web_go', json: true } as const;

export const getDealLaterCount = reading({ path: 'dealLater/count', ...queried });
export const getDealLaterList = reading<'status' | 'order_id' | 'page_size'>({
  path: 'dealLater/list',
  ...queried,
  after: ({ status, order_id, page_size }) => ({
    status: status || 0,
    order_id: order_id || 0,
    page_size: page_size || 20,
  }),
});
export const addDealLater = changing<'conv_type' | 'conv_id' | 'msg' | 'remind_at'>({
  path: 'dealLater/add',
  ...changed,
});
export const removeDealLater = changing<'deal_id'>({ path: 'dealLater/remove', ...changed });
export const removeAllDealLater = changing<'status'>({ path: 'dealLater/removeall', ...changed });
export const doneDealLater = changing<'deal_id'>({ path: 'dealLater/done', ...changed });
export const completeDealLater = changing({ path: 'dealLater/complete', ...changed });
