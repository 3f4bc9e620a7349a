import { endpoint } from '../config';

type Page = 'keyword' | 'from' | 'size';

export const searchUser = endpoint<Page | 'did'>({ path: 'search/user' });
export const searchGroupUser = endpoint<'gid' | 'keyword'>({ path: 'cloud/search/group/user' });
/** Own people and external contacts in one list. */
export const searchContacts = endpoint<Page | 'did' | 'key'>({ path: 'cloud/search/alluser' });
export const searchExactUsers = endpoint<Page | 'did' | 'key'>({ path: 'search/cloud/user/exact' });
