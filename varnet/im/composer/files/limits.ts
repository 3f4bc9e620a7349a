import { MAX_DIR_ITEMS_COUNT, MAX_FILE_SIZE } from '../../../../host/channel';
import { fill, getText } from '../../../shared/lang';
import { toast } from '../../../shared/widgets/toast';

/** Items that are sent at once, and pictures in one message. */
export const MAX_FILE_COUNT = 9;

const TOAST_SECONDS = 5;

/** Each tells the user why, unless it is told not to. */
export function isSizeErr(size: number, tells = true): boolean {
  if (size <= MAX_FILE_SIZE) return false;
  const content = getText('sendFile.tooLarge', '超出最大传输2G的限制，无法发送。');
  if (tells) toast.error({ content, duration: TOAST_SECONDS, animate: true });
  return true;
}

/** `tells` may be the words to say, with "{maxLen}" for the limit. */
export function isFileCountErr(count: number, tells: boolean | string = true): boolean {
  if (count <= MAX_FILE_COUNT) return false;
  const standard = () => getText('sendFile.tooMany', '单次发送内容不能超过 {maxLen} 个。');
  const words = typeof tells === 'string' && tells ? tells : standard();
  const content = fill(words, { maxLen: MAX_FILE_COUNT });
  if (tells) toast.error({ content, duration: TOAST_SECONDS, animate: true });
  return true;
}

export const folderTooFull = (): string =>
  getText('sendFile.folderTooFull', '文件夹内容超出了最多 10000 个的限制。');

export function isDirFileCountErr(count: number, tells = true): boolean {
  if (count <= MAX_DIR_ITEMS_COUNT) return false;
  if (tells) toast.error({ content: folderTooFull(), duration: TOAST_SECONDS });
  return true;
}
