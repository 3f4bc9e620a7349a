import { allItems, kindOf, straight } from '../../../shared/messages';
import { loginText, mainState } from '../../../shared/page';
import { verifyFileUrl } from '../../../shared/shared-utils';
import type { MessageBody } from '../../../shared/types';
import { number, text } from '../../../shared/values/read';
import { downloadOf } from '../bubbles/files/use-download';

/** The file that a menu is about: that of the message, or the picture under the pointer. */
export interface MenuFile {
  fid: string;
  /** Empty when nobody knows it. */
  ext: string;
  name: string;
  /** Bytes; 0 when nobody knows them. */
  size: number;
  /** Empty before the login has told where files lie. */
  address: string;
  isComing: boolean;
  /** Where it lies on this machine. */
  savePath?: string;
}

const endOf = (name: string): string => name.slice(name.lastIndexOf('.') + 1).toLowerCase();

const addressOf = (fid: string): string => {
  const prefix = loginText('imgUrlPrefix');
  // An expired address is left out: the link would lead nowhere.
  return (
    verifyFileUrl(mainState()?.file.fileInfo.get(fid)) ||
    (prefix && prefix + encodeURIComponent(fid))
  );
};

export function fileOf(msg: MessageBody, type: string, pressed?: string): MenuFile | undefined {
  const { isFile, hasPictures } = kindOf(type);
  const items = pressed || isFile ? allItems(msg) : [];
  const item = items.find(({ mid }) => (pressed ? text(mid) === pressed : text(mid)));
  const fid = pressed || text(item?.mid);
  if (!fid) return undefined;
  const ext = item ? text(item.ext) || (hasPictures ? 'png' : '') : '';
  const name = straight(text(item?.name) || fid);
  const download = downloadOf(fid);
  const isComing = download !== undefined && download.receivedBytes < download.totalBytes;
  return {
    fid,
    ext,
    size: number(item?.size),
    address: addressOf(fid),
    isComing,
    name: ext && endOf(name) !== ext.toLowerCase() ? `${name}.${ext}` : name,
    savePath: download && !isComing ? download.savePath : undefined,
  };
}

/** Bytes of the first thing in the message. */
export const sizeOf = (msg: MessageBody): number => number(allItems(msg)[0]?.size);
