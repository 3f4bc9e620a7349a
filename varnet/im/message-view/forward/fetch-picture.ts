/*
 * Fetches a picture and answers with its blob, type, name and address, or with a message for the
 * user. Failed requests and unreadable bodies become such a message instead of an exception. The
 * address, the response and the content are checked in turn before a name is made.
 */
import { promptFetch } from '../../../shared/answers/prompt-fetch';
import { getSnipName } from '../../../shared/host/named-files';
import { getText } from '../../../shared/lang';

/**
 * The optional undefined errMsg lets callers tell both cases apart by comparing errMsg with
 * undefined.
 */
export type FetchedPicture =
  | { blob: Blob; type: string; fileName: string; url: string; errMsg?: undefined }
  | { errMsg: string };

/** Names of others may hold a stray "%". */
function decoded(name: string): string {
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

function nameOf(url: string, disposition: string | null, type: string): string {
  if (url.startsWith('blob:')) return '';
  // Matches only a quoted filename at the very end of the header; otherwise the last part of the
  // address is used.
  const [, told] = /filename="([^"]*)"$/.exec(disposition ?? '') ?? [];
  const last =
    url
      .replace(/[?#].*$/, '')
      .split('/')
      .pop() ?? '';
  const name = told === undefined ? last : decoded(told);
  // A name without a dot is replaced by one made from the type: image/jpeg gives image.jpeg.
  return /\../.test(name) ? name : `image.${type.split('/')[1] || 'png'}`;
}

const failed = (errMsg: string): FetchedPicture => ({ errMsg });

/** The picture behind an address, as a file could be made of it. */
export async function fetchImgBlob(address?: string): Promise<FetchedPicture> {
  if (!address) return failed(getText('sendFile.noAddress', '缺少图片资源URL'));
  const response = await promptFetch(address).catch(() => undefined);
  const blob = response?.status === 200 && (await response.blob().catch(() => undefined));
  if (!response || !blob) return failed(getText('sendFile.notLoaded', '图片资源加载失败'));

  const url = response.url || address;
  // Under a blob address, text/plain is taken as a missing type and the picture as a PNG.
  const isNameless = url.startsWith('blob:') && blob.type === 'text/plain';
  const type = isNameless ? 'image/png' : blob.type;
  if (!type.startsWith('image/') || blob.size === 0) {
    return failed(getText('sendFile.noPicture', '无效的图片资源'));
  }
  const name = nameOf(url, response.headers.get('content-disposition'), type);
  return { blob, type, fileName: getSnipName(name), url };
}
