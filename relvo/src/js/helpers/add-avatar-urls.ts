import type { Rec } from '../types';
import { records } from '../util/records';
import type { Socket } from '../web/data-handle/main';
import { getApi } from './get-api';

/** Copies of the records, each with the address of the picture whose file id stands in `field`. */
export async function addAvatarUrls(facade: Socket, list: Rec[], field: string): Promise<Rec[]> {
  const user = getApi(facade)('user');
  const lookUp: unknown = Reflect.get(Object(user), '_getUserAvatarUrls');
  if (list.length === 0 || typeof lookUp !== 'function') {
    return list.map((record) => ({ ...record, avatar_url: '' }));
  }
  return records(await lookUp(list, field));
}
