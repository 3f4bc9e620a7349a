import { get, pick } from 'lodash-es';
import { isSuccess } from '../../../helpers/is-success';
import type { CallHandle, Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import { records } from '../../../util/records';
import { reading } from '../config';

type Fields<Name extends string> = { [Field in Name]?: unknown };

/** A search that sends the fields of its defaults and no others. */
export function search<Name extends string>(path: string, defaults: Record<Name, string | number>) {
  const call = reading<string>({ path, before: defaults });
  return (data: Fields<Name> = {}): CallHandle => call(pick(data, Object.keys(defaults)));
}

const searchOwn = search('cloud/search/contactor', { keyword: '', size: 5 });

/** Searches among the external contacts, so whoever is found is one. */
export async function searchContacts(data?: Parameters<typeof searchOwn>[0]): Promise<Rec> {
  const answer = await searchOwn(data);
  if (!isSuccess(answer)) return answer;
  const hits = records(get(answer, 'datas.hits')).map((hit) => ({ ...hit, is_external_user: '1' }));
  return { ...answer, datas: { ...(isRecord(answer.datas) && answer.datas), hits } };
}

export const searchGroup = search('cloud/search/group', { keyword: '', from: '0', size: 5 });

/** The first hits in each organisation of the cluster. */
export const searchCorpsUser = search('cloud/search/user', { keyword: '', size: 5 });

/** The hits in one organisation, page by page. */
export const searchCorpUser = search('cloud/search/corp/user', {
  target_cid: '',
  keyword: '',
  size: 5,
  from: 0,
});
