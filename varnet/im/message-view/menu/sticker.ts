import { store } from '../../store';
import type { Sticker } from '../../store/emo/state';
import type { Subject } from './subject';

type Wanted = Pick<Sticker, 'mid' | 'md5'> & Partial<Sticker>;

function decoded(address: string): string {
  try {
    return decodeURIComponent(address);
  } catch {
    return address;
  }
}

/** A name in the address says more than the message: pictures are converted on their way. */
function extensionOf(picture: HTMLImageElement, ext: string): string {
  const address = decoded(picture.src);
  const [, quoted] = /filename="([^"]*)"/.exec(address) ?? [];
  const [, last] = /([^/?]*)\?/.exec(address) ?? [];
  const name = quoted || last || '';
  const told = name.includes('.') && name.slice(name.lastIndexOf('.') + 1);
  return told || picture.dataset.ext || ext || 'png';
}

/** The picture under the pointer as a sticker; nothing when it is one, or too little is known of it. */
export function stickerOf({ picture, file }: Subject): Wanted | undefined {
  if (!picture || !file || store.action.emo.hasImgEmoji(file.fid)) return undefined;
  const { md5, size, width, height } = picture.dataset;
  const sides = {
    width: Number(width) ? width : String(picture.naturalWidth || ''),
    height: Number(height) ? height : String(picture.naturalHeight || ''),
  };
  if (!md5 || !Number(size) || !sides.width || !sides.height) return undefined;
  return { mid: file.fid, md5, size, ...sides, ext: extensionOf(picture, file.ext) };
}
