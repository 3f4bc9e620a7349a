import { Menu } from 'component-kit';
import { type ChangeEvent, useRef } from 'react';
import { getText } from '../../../../shared/lang';
import { ToolButton } from '../../../../shared/tool-button';
import zxFuns from '../../../../shared/zx-funs';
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

window._wvq_choose_file_use_node ??= false;

/** What was chosen. The field is then as new, or the same file couldn't be chosen again. */
function take({ target }: ChangeEvent<HTMLInputElement>): File[] {
  const files = [...(target.files ?? [])];
  target.value = '';
  return files;
}

function FileTool({ sendFiles, atOnce, flipAtOnce }: ToolProps) {
  const files = useRef<HTMLInputElement>(null);
  const folder = useRef<HTMLInputElement>(null);
  const send = (items: readonly IntakeItem[]) => {
    if (items.length > 0 && !isFileCountErr(items.length)) sendFiles(items);
  };
  const chooseFiles = async () => {
    if (zxFuns.isDesktop && window._wvq_choose_file_use_node) send(await chooseFileEntrys());
    else files.current?.click();
  };
  const chooseFolder = async () => {
    if (zxFuns.isDesktop) send(await chooseDirEntrys());
    else folder.current?.click();
  };
  const sendFolder = (chosen: File[]) => {
    if (chosen.length > 0 && !isDirFileCountErr(chosen.length)) sendFiles([getDirBaseInfo(chosen)]);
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
      <input ref={files} type="file" multiple hidden onChange={(event) => send(take(event))} />
      <input
        ref={folder}
        type="file"
        hidden
        onChange={(event) => sendFolder(take(event))}
        webkitdirectory=""
      />
    </span>
  );
}

export const fileTool: FooterTool = { id: 'file', Tool: FileTool };
