import { endpoint } from '../config';

export const searchGroup = endpoint<'keyword' | 'from' | 'size' | 'search_public'>({
  path: 'cloud/search/allgroup',
});
/** The groups that the user shares with somebody. */
export const commonGroup = endpoint<'member_uid' | 'from' | 'size'>({
  path: 'search/group/common',
});
