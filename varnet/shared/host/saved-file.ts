import { getText } from '../lang';
import { toast } from '../widgets/toast';
import zxFuns from './zx-funs';

const WARNING_SECONDS = 4;

/**
 * Opens a downloaded file, or its folder. Answers whether the file has gone. If it is still there,
 * the host has no program for it, and the user is told so.
 */
export async function hasGone(
  path: string,
  open: (path: string) => Promise<unknown>,
): Promise<boolean> {
  if ((await open(path)) !== false) return false;
  if ((await zxFuns.pathExist(path)) !== true) return true;
  const name = path.split(/[\\/]/).at(-1) ?? '';
  const content = getText('error.notOpened', '无法打开 {text}，请检查系统的默认程序。', {
    text: name,
  });
  toast.warning({ content, duration: WARNING_SECONDS });
  return false;
}
