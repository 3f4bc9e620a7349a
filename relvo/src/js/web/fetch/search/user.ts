import { reading } from '../config';

type Page = 'keyword' | 'from' | 'size';

export const searchUser = reading<Page | 'did'>({ path: 'search/user' });
export const searchGroupUser = reading<'gid' | 'keyword'>({ path: 'cloud/search/group/user' });
/** Own people and external contacts in one list. */
export const searchContacts = reading<Page | 'did' | 'key'>({ path: 'cloud/search/alluser' });
export const searchExactUsers = reading<Page | 'did' | 'key'>({ path: 'search/cloud/user/exact' });
