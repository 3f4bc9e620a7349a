import { endpoint } from '../config';

export const searchApp = endpoint<'keyword'>({ path: 'search/app' });
/** Articles of one app, or the first few of each. */
export const searchAppMsg = endpoint<'keyword' | 'from' | 'size' | 'app_id' | 'part_size'>({
  path: 'search/appmsg',
});
