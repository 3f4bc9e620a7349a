/*
 * Loads a picture, turns it into base64 and has the recogniser read it; a picture that can't be
 * loaded is answered with a code and not thrown.
 */
import { promptFetch } from '../../../shared/answers/prompt-fetch';
import { list, record, text } from '../../../shared/values/read';
import { io } from '../../io';

/** `datas` is what the recogniser found; its first element lists the lines. */
interface ImageText {
  err_code: unknown;
  err_msg: string;
  datas?: unknown;
}

function dataUrl(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });
}

async function base64Of(address: string): Promise<string | undefined> {
  try {
    const answer = await promptFetch(address);
    if (!answer.ok) return undefined;
    // Of 'data:image/png;base64,AAAA' only 'AAAA' is sent. An empty picture leaves nothing here
    // and is treated like a failed load.
    return (await dataUrl(await answer.blob())).split('base64,')[1];
  } catch {
    return undefined;
  }
}

/** Reads the words in a picture. */
export async function textOfImage(address: string): Promise<ImageText> {
  const image = await base64Of(address);
  if (!image) return { err_code: '-333', err_msg: '获取图片 Base64 字串失败' };
  const answer = await io.file.GoImageOcr({ img_datas: [image] });
  const { errno, errmsg, extra_info } = record(list(answer.result)[0]);
  // errno is tested by type because 0 is a valid code, which || would pass over.
  const err_code = answer.err_code || (typeof errno === 'number' ? errno : answer.code);
  const message = text(answer.err_msg) || text(errmsg) || '';
  // A text here explains a failure; anything else is the result.
  if (typeof extra_info !== 'string') return { err_code, err_msg: message, datas: extra_info };
  return { err_code, err_msg: [message, extra_info].filter(Boolean).join(' '), datas: '' };
}
