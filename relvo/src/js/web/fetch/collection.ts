import { geData } from '../data-handle/main';
import { changing, type EndpointData, reading } from './config';

const favourites = {
  host: 'web_go',
  json: true,
  after: ({ target_uid }: EndpointData<'target_uid'>) => ({ target_uid: target_uid || geData.uid }),
} as const;

export const addCollection = changing<'target_uid' | 'object_id' | 'object_type' | 'msgs'>({
  path: 'collection/add',
  ...favourites,
});
export const getCollectionList = reading<'target_uid' | 'last_id' | 'page_size'>({
  path: 'collection/list',
  ...favourites,
});
export const searchCollectionList = reading<
  'target_uid' | 'from' | 'size' | 'keyword' | 'msg_type'
>({ path: 'search/message/collection' });
export const getCollectionMsgList = reading<'target_uid' | 'collect_id'>({
  path: 'collection/msglist',
  ...favourites,
});
export const removeCollection = changing<'target_uid' | 'collect_id'>({
  path: 'collection/remove',
  ...favourites,
});
