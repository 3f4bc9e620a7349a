/*
 * Supplies the links on a file's card, for a file still to be fetched, one on its way and one
 * already saved. A download starts in DownloadLink, which packs what the host must know into the
 * part of the address behind the "#" and, on the desktop, hands the link over instead of letting
 * the engine follow it. Saved files are opened through run, which also deals with a file that has
 * vanished from the disk. The figures of a download come from percentOf and isComplete, which the
 * card shares.
 */
import type { MouseEvent, ReactNode } from 'react';
import { hasGone, openSaved } from '../../../../shared/host/saved-file';
import zxFuns from '../../../../shared/host/zx-funs';
import { getText } from '../../../../shared/lang';
import { bus, loginText, mainAction } from '../../../../shared/page';
import { preventRepeatClick } from '../../../../shared/shared-utils';
import type { DownloadInfo } from '../../../../shared/types';
import { toast } from '../../../../shared/widgets/toast';

const WARNING_SECONDS = 4;

/**
 * A total of 0 gives 0 instead of a division by zero. 3 of 8 bytes are 37.5 percent and round to
 * 38.
 */
export const percentOf = ({ receivedBytes, totalBytes }: DownloadInfo): number =>
  totalBytes > 0 ? Math.round((receivedBytes / totalBytes) * 100) : 0;

export const isComplete = ({ receivedBytes, totalBytes }: DownloadInfo): boolean =>
  receivedBytes === totalBytes;

interface ActionProps {
  onClick(): void;
  children: ReactNode;
}

export const FileAction = ({ onClick, children }: ActionProps) => (
  <button type="button" className="panel-link-default" onClick={onClick}>
    {children}
  </button>
);

/** The server doesn't know the file any more, or not right now. */
export const LostFile = ({ onClick }: { onClick(): void }) => (
  <button
    type="button"
    className="file-lost"
    title={getText('button.retry', '重试')}
    onClick={onClick}
  >
    {getText('messagePage.file.lost', '文件异常，可能已清理')}
  </button>
);

interface ShownFile {
  fid: string;
  name: string;
}

/** Opens a file that is on this machine, or shows where it is. */
export function SavedFileActions({ fid, name, savePath }: ShownFile & { savePath: string }) {
  // Shared by both buttons, which differ in the function that gets the path. If the file has gone,
  // the download's entry is deleted, so the client stops counting it as saved, and a warning names
  // the file.
  const run = async (open: (path: string) => Promise<unknown>) => {
    if (!(await hasGone(savePath, open))) return;
    mainAction()?.file.deleteDownloadInfo(fid);
    const content = getText('messagePage.file.gone', '文件“$0”不存在，请重新下载。', [name]);
    toast.warning({ content, duration: WARNING_SECONDS });
  };
  return (
    <>
      <FileAction onClick={() => void run((path) => openSaved(path, name))}>
        {getText('messagePage.file.open', '打开文件')}
      </FileAction>
      <FileAction onClick={() => void run(zxFuns.showFileInFolder)}>
        {getText('messagePage.file.openFolder', '打开文件夹')}
      </FileAction>
    </>
  );
}

/** A download on its way. */
export const RunningActions = ({ fid, progress }: { fid: string; progress: DownloadInfo }) => (
  <>
    <FileAction onClick={() => void zxFuns.cancelDownload(fid)}>
      {getText('button.no', '取消')}
    </FileAction>
    <span>{getText('messagePage.file.downloading', '下载中($0%)...', [percentOf(progress)])}</span>
  </>
);

interface ComingFile extends ShownFile {
  address: string;
  /** Bytes, as the message tells. */
  size: number;
}

interface DownloadLinkProps extends ComingFile {
  /** Where it is saved without asking. */
  folder?: string;
  className?: string;
  title?: string;
  children: string;
}

/** What stands behind the "#" tells the host what it saves, and where. */
export function DownloadLink(props: DownloadLinkProps) {
  const { fid, name, size, address, folder, children, className = 'panel-link-default' } = props;
  // path is present only with a folder that isn't empty; its absence is what tells "save as" from
  // a plain download.
  const params = { fid, uid: loginText('uid'), ...(folder && { path: folder }) };
  const link = `${address}#${new URLSearchParams(params)}`;
  const start = (event: MouseEvent) => {
    // A repeated click ends here, before the event and the host call, so neither happens twice.
    if (preventRepeatClick(event)) return;
    // The event carries the fid in its name, so a listener hears of this one file. It goes out
    // before the check below, in a browser as well, where the link's own href then does the
    // download.
    bus()?.emit(`fileMsgDownload${fid}`);
    if (!zxFuns.isDesktop) return;
    // The engine would open a file of another server in a window.
    event.preventDefault();
    // Name and size go to the host alone and are not in href. A "&" can join them because the part
    // behind the "#" already starts with fid; the name is encoded, so "a&b.pdf" stays one value.
    const expected = new URLSearchParams({ filename: name, size: String(size) });
    void zxFuns.downloadURL(`${link}&${expected}`);
  };
  const hint = getText('messagePage.file.folderHint', '设置中可修改下载目录');
  return (
    <a
      href={link}
      download={name}
      target="_blank"
      rel="noreferrer"
      className={className}
      title={props.title ?? (zxFuns.isDesktop ? hint : children)}
      onClick={start}
    >
      {children}
    </a>
  );
}

/**
 * Two links to the same file: the first names the user's download folder, the second leaves it
 * out, so the place is not settled beforehand. The second is for the desktop alone, where a host
 * reads these entries.
 */
export const DownloadActions = (file: ComingFile) => (
  <>
    <DownloadLink {...file} folder={loginText('downloadPath')}>
      {getText('messagePage.file.download', '下载')}
    </DownloadLink>
    {zxFuns.isDesktop && (
      <DownloadLink {...file}>{getText('messagePageNav.save', '另存为')}</DownloadLink>
    )}
  </>
);
