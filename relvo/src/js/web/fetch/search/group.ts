import { reading } from '../config';

export const searchGroup = reading<'keyword' | 'from' | 'size' | 'search_public'>({
  path: 'cloud/search/allgroup',
});
/** The groups that the user shares with somebody. */
export const commonGroup = reading<'member_uid' | 'from' | 'size'>({
  path: 'search/group/common',
});
