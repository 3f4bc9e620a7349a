import { getText } from '../lang';
import { toast } from '../widgets/toast';
import zxFuns from './zx-funs';

const WARNING_SECONDS = 4;

/**
 * Opens a file that was downloaded, or its folder, and answers whether it has gone. The host opens nothing
 * either when no program is there for it: the user then hears of that.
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
