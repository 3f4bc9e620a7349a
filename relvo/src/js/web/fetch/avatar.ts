import { toString as toText, uniq } from 'lodash-es';
import { isAnswered } from '../../helpers/outcome';
import type { Rec } from '../../types';
import { inTime } from '../../util/in-time';
import { isRecord } from '../../util/is-record';
import { texts } from '../../util/texts';
import { type EndpointData, reading } from './config';

const getAvatars = reading<'fids'>({ path: 'file/batch/get_avatar' });

/** Nobody waits longer for a picture. An address that comes later is there for the next call. */
const PATIENCE_MS = 10_000;

/** Nothing while the server hasn't told it; empty where it has none. */
type Url = string | undefined;

/** Addresses by file id, known or on their way, for as long as the page lives. */
const fidPromiseCache = new Map<string, Promise<Url>>();

function urlIn(answer: Rec, fid: string): Url {
  if (!isAnswered(answer)) return undefined;
  return isRecord(answer.datas) ? toText(answer.datas[fid]) : '';
}

async function urlOf(fid: string): Promise<Url> {
  const entry = fidPromiseCache.get(fid);
  const url = await entry;
  // A failed request is forgotten, so that the next call tries again.
  if (!url && fidPromiseCache.get(fid) === entry) fidPromiseCache.delete(fid);
  return url;
}

/**
 * The addresses of many pictures. Each is asked for once; those without one get an empty text. `unanswered` are those of
 * which the server has said nothing.
 */
export async function getImgUrls(data: EndpointData<'fids'> = {}): Promise<Rec> {
  const fids = uniq(texts(data.fids)).filter(Boolean);
  const unknown = fids.filter((fid) => !fidPromiseCache.has(fid));
  if (unknown.length > 0) {
    const answer = getAvatars({ ...data, fids: unknown });
    for (const fid of unknown) {
      const url = answer.then((found) => urlIn(found, fid));
      fidPromiseCache.set(fid, inTime(url, PATIENCE_MS));
      void url.then((late) => late && fidPromiseCache.set(fid, url));
    }
  }
  const urls = await Promise.all(fids.map(async (fid) => [fid, await urlOf(fid)] as const));
  const unanswered = urls.flatMap(([fid, url]) => (url === undefined ? fid : []));
  const datas = Object.fromEntries(urls.map(([fid, url = '']) => [fid, url]));
  return { err_code: '0', datas, ...(unanswered.length > 0 && { unanswered }) };
}
