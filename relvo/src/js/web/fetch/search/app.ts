import { reading } from '../config';

export const searchApp = reading<'keyword'>({ path: 'search/app' });
/** Articles of one app, or the first few of each. */
export const searchAppMsg = reading<'keyword' | 'from' | 'size' | 'app_id' | 'part_size'>({
  path: 'search/appmsg',
});
