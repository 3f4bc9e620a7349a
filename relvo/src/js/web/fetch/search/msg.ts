import { reading } from '../config';

type Page = 'keyword' | 'from' | 'size';
type Span = 'start_time' | 'finish_time';
/** One conversation's messages, from a message on upwards or downwards. */
type Records = Page | Span | 'from_uid' | 'svr_msg_id' | 'up' | 'msg_type' | 'search_all_url';

export const searchSingleMsg = reading<Records | 'to_uid'>({ path: 'search/message/single' });
export const searchGroupMsg = reading<Records | 'gid'>({ path: 'search/message/group' });
export const searchGroupAndSingMsg = reading<Page | 'part_size'>({ path: 'search/message/aggs' });
export const searchMsgAggs = reading<Page | 'part_size'>({ path: 'v2/search/msg/aggs' });
export const v1SearchMsg = reading<Page | 'msg_type'>({ path: 'v1/search/msg' });
/** How many messages were found on each day. */
export const searchAggsByDate = reading<
  Span | 'keyword' | 'object_type' | 'object_id' | 'msg_type' | 'from_uid'
>({ path: 'search/message/aggsByDate' });
