import { straight } from '../../../words/direction';
import { getText } from '../lang';
import { getFileExt } from '../shared-utils';
import { confirmDialog } from '../widgets/dialogs';
import { toast } from '../widgets/toast';
import { mayOpen } from './openable';
import zxFuns from './zx-funs';

const WARNING_SECONDS = 4;

const nameIn = (path: string): string => path.split(/[\\/]/).at(-1) ?? '';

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
  const content = getText('error.notOpened', '无法打开 {text}，请检查系统的默认程序。', {
    text: nameIn(path),
  });
  toast.warning({ content, duration: WARNING_SECONDS });
  return false;
}

/**
 * The file's kind as its name would be saved: some systems refuse signs in names, and drop dots and blanks at
 * their end.
 */
const kindOf = (name: string): string | undefined =>
  getFileExt(
    straight(name)
      .replace(/[. ]+$/, '')
      .replace(/[<>:"|?*\p{Cc}]/gu, '_'),
  );

/**
 * Opens what was saved under the id that a message gives. Anybody can send that id with another name, so the
 * user is asked when the file is of another kind than he has seen. Pictures and films show no name.
 */
export async function openSaved(path: string, shownName = ''): Promise<unknown> {
  const shown = kindOf(shownName);
  const isExpected = kindOf(nameIn(path)) === shown || (!shown && mayOpen(path));
  if (isExpected || (await isMeant(path))) return zxFuns.openFile(path);
}

async function isMeant(path: string): Promise<boolean> {
  const content = getText(
    'messagePage.file.otherKind',
    '该文件保存在本机的名称为“$0”，类型与消息中显示的不同。确定打开吗？',
    [nameIn(path)],
  );
  return (await confirmDialog({ content, btnType: 'danger' })) === 'enter';
}
