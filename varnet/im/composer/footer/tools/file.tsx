/*
 * Lets the user choose files or a folder and passes them to `sendFiles`. On the desktop the choice
 * can come from the host's dialogs, elsewhere it comes from two hidden inputs. Both ways end in
 * the same `send`, which drops an empty choice and one that fails the count check.
 */
import { Menu } from 'component-kit';
import { useStable } from 'component-kit/use-stable';
import { type RefObject, useEffect, useRef } from 'react';
import zxFuns from '../../../../shared/host/zx-funs';
import { getText } from '../../../../shared/lang';
import { ToolButton } from '../../../../shared/widgets/tool-button';
import {
  chooseDirEntrys,
  chooseFileEntrys,
  getDirBaseInfo,
  type IntakeItem,
  isDirFileCountErr,
  isFileCountErr,
} from '../../files';
import { CheckItem, More } from './more';
import type { FooterTool, ToolProps } from './tool';

declare global {
  interface Window {
    /** On the desktop files are chosen in the host's dialog, not in the page's own. */
    _wvq_choose_file_use_node?: boolean;
  }
}

// Keeps a value that was set before this module loaded; only null and undefined become false.
window._wvq_choose_file_use_node ??= false;

/**
 * A file input that keeps working after its component has gone: another conversation may have
 * opened before the user has chosen, and React no longer hears its events.
 */
function useChooser(take: (files: File[]) => void): RefObject<HTMLInputElement | null> {
  const field = useRef<HTMLInputElement>(null);
  const takeAll = useStable(take);
  useEffect(() => {
    // The element is taken while the component is mounted, because React empties the ref on
    // unmount and the listener must still reach the input then. For the same reason the effect
    // returns no cleanup.
    const { current } = field;
    current?.addEventListener('change', () => {
      // Copied before the value is reset, since the reset also empties the input's selection.
      const files = [...(current.files ?? [])];
      // Else the same file couldn't be chosen again.
      current.value = '';
      takeAll(files);
    });
  }, [takeAll]);
  return field;
}

function FileTool({ sendFiles, atOnce, flipAtOnce }: ToolProps) {
  const send = (items: readonly IntakeItem[]) => {
    if (items.length > 0 && !isFileCountErr(items.length)) sendFiles(items);
  };
  const files = useChooser(send);
  const folder = useChooser((chosen) => {
    // A folder is checked by the number of its files and then travels as one item: with 30 files
    // in it, the folder check gets 30 and the check in `send` gets 1.
    if (chosen.length > 0 && !isDirFileCountErr(chosen.length)) send([getDirBaseInfo(chosen)]);
  });
  const chooseFiles = async () => {
    // The flag is read at each click, so it may change while the tool is on the page. Folders
    // don't depend on it.
    if (zxFuns.isDesktop && window._wvq_choose_file_use_node) send(await chooseFileEntrys());
    else files.current?.click();
  };
  const chooseFolder = async () => {
    if (zxFuns.isDesktop) send(await chooseDirEntrys());
    else folder.current?.click();
  };

  const title = getText('messagePage.footer.button.file', '发送文件');
  return (
    <span className="tool-pair">
      <ToolButton icon="iconfasongwenjian" title={title} onClick={() => void chooseFiles()} />
      <More title={getText('footerTools.fileChoices', '选择文件或文件夹')}>
        <Menu.Item onClick={() => void chooseFiles()}>
          {getText('footerTools.chooseFile', '选择文件')}
        </Menu.Item>
        <Menu.Item onClick={() => void chooseFolder()}>
          {getText('footerTools.chooseFolder', '选择文件夹')}
        </Menu.Item>
        <Menu.Divider />
        <CheckItem checked={atOnce} onClick={flipAtOnce}>
          {getText('footerTools.sendAtOnce', '选择文件直接发送')}
        </CheckItem>
      </More>
      <input ref={files} type="file" multiple hidden />
      <input ref={folder} type="file" hidden webkitdirectory="" />
    </span>
  );
}

export const fileTool: FooterTool = { id: 'file', Tool: FileTool };
