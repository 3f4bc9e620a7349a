import { toString as toText, uniq } from 'lodash-es';
import { isSuccess } from '../../helpers/is-success';
import type { Rec } from '../../types';
import { isRecord } from '../../util/is-record';
import { texts } from '../../util/texts';
import { type EndpointData, reading } from './config';

const getAvatars = reading<'fids'>({ path: 'file/batch/get_avatar' });

/** Addresses by file id, known or on their way, for as long as the page lives. */
const fidPromiseCache = new Map<string, Promise<string>>();

const urlIn = (answer: Rec, fid: string): string =>
  isSuccess(answer) && isRecord(answer.datas) ? toText(answer.datas[fid]) : '';

async function urlOf(fid: string): Promise<string> {
  const entry = fidPromiseCache.get(fid);
  const url = (await entry) ?? '';
  // A failed request is forgotten, so that the next call tries again.
  if (!url && fidPromiseCache.get(fid) === entry) fidPromiseCache.delete(fid);
  return url;
}

/** The addresses of many pictures. Each is asked for once; those without one get an empty text. */
export async function getImgUrls(data: EndpointData<'fids'> = {}): Promise<Rec> {
  const fids = uniq(texts(data.fids)).filter(Boolean);
  const unknown = fids.filter((fid) => !fidPromiseCache.has(fid));
  if (unknown.length > 0) {
    const answer = getAvatars({ ...data, fids: unknown });
    for (const fid of unknown)
      fidPromiseCache.set(
        fid,
        answer.then((found) => urlIn(found, fid)),
      );
  }
  const urls = await Promise.all(fids.map(async (fid) => [fid, await urlOf(fid)]));
  return { err_code: '0', datas: Object.fromEntries(urls) };
}
