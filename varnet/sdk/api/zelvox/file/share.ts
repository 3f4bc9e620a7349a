import { handsFree } from '../../../../shared/answers/free-hands';
import { imServices, loginText } from '../../../../shared/page';
import { getImg, isImgFile } from '../../../../shared/shared-utils';
import { record, text } from '../../../../shared/values/read';
import type { Handler } from '../../types';

const PICTURE = '4';
const FILE = '13';

/** Sends a file of the server into conversations that the user chooses. */
export const share: Handler = async (data) => {
  const { ext, fid, name, size, md5 } = record(data);
  if (!ext || !fid || !name || !Number(size)) return { _code: 1 };
  const mayAsk = handsFree();
  const address = loginText('imgUrlPrefix') + encodeURIComponent(text(fid) ?? '');
  const picture = isImgFile(text(name)) ? await getImg(address).catch(() => null) : null;
  const item = { mid: text(fid), name: text(name), ext: text(ext), size: text(size), md5 };
  const message = picture
    ? { r: { type: PICTURE }, dt: [{ img: { ...item, ...picture } }] }
    : { r: { type: FILE }, dt: [{ file: item }] };
  return new Promise((resolve) => {
    const onCallback = (isSent: boolean) =>
      resolve(isSent ? { _code: 0, errmsg: 'ok' } : { _code: -1, errmsg: 'cancel' });
    const forward = imServices()?.forwardMessage;
    if (forward && mayAsk()) forward({ messages: [message], onCallback });
    else onCallback(false);
  });
};
