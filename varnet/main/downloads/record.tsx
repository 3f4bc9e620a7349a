/*
 * Draws one row of the download list: the file with its path, size and time, then either its
 * progress or its outcome. The state alone chooses between the two, `progressing` giving Running
 * and any other value Ended. Cancelling and opening go through inDesktop, so outside the desktop
 * client those links do nothing. An opening that the host answers with false leads to
 * tellNotOpened, which may mark the record in the store as missing; the row then loses its links
 * for opening.
 */
import { classNames } from 'component-kit/class-names';
import { getText } from '../../shared/lang';
import { dateFormat, fileSizeFromat, getFileExt } from '../../shared/shared-utils';
import type { DownloadInfo } from '../../shared/types';
import { table } from '../../shared/values/read';
import { FileIcon } from '../../shared/widgets/file-icon';
import { toast } from '../../shared/widgets/toast';
import { inDesktop } from '../desktop';
import { store } from '../store';

const WARNING_SECONDS = 4;

interface RecordProps {
  fid: string;
  info: Readonly<DownloadInfo>;
}

/**
 * Splits at both kinds of slash, so `C:\tmp\a.pdf` and `/tmp/a.pdf` both give `a.pdf`.
 */
const nameOf = ({ savePath }: RecordProps['info']): string => savePath.split(/[\\/]/).at(-1) ?? '';

const STATES = table({
  progressing: '下载中',
  completed: '下载完毕',
  cancelled: '取消下载',
  interrupted: '下载中断',
});

/**
 * The state becomes part of the text key. One that the table lacks has an empty default.
 */
const stateText = (state: string): string =>
  getText(`downloads.state.${state}`, STATES[state] ?? '');

const Action = ({
  label,
  title,
  onClick,
}: {
  label: string;
  title?: string;
  onClick: () => void;
}) => (
  <button type="button" className="panel-link-default" title={title} onClick={onClick}>
    {label}
  </button>
);

/** The host opens nothing when the file has gone, or when no program is there for it. */
async function tellNotOpened({ fid, info }: RecordProps): Promise<void> {
  const name = nameOf(info);
  if (await inDesktop((host) => host.pathExist(info.savePath))) {
    const content = getText('error.notOpened', '无法打开 {text}，请检查系统的默认程序。', {
      text: name,
    });
    toast.warning({ content, duration: WARNING_SECONDS });
    return;
  }
  const content = getText('downloads.gone', '文件“{text}”已被删除或移动位置，无法打开。', {
    text: name,
  });
  toast.warning({ content, duration: WARNING_SECONDS });
  // Read again after the wait instead of spreading `info`: changes made meanwhile are kept, and a
  // record that was deleted meanwhile isn't put back.
  const known = store.state.file.downloadInfo.get(fid);
  if (known) store.action.file.updateDownloadInfo(fid, { ...known, exist: false });
}

function forget(fid: string): void {
  const { deleteDownloadInfo, updateDownloadInfo } = store.action.file;
  // The list merges two maps, so the fid of a row needn't be in `downloadInfo`. Such a one goes to
  // updateDownloadInfo without an info.
  if (store.state.file.downloadInfo.has(fid)) deleteDownloadInfo(fid);
  else updateDownloadInfo(fid);
}

function Running({ fid, info }: RecordProps) {
  // 512 of 2048 bytes give 25. While both numbers are 0 the division gives NaN, which `|| 0` turns
  // into 0.
  const percent = Math.round((info.receivedBytes / info.totalBytes) * 100) || 0;
  return (
    <>
      {stateText(info.state)}({percent}%)...
      <Action
        label={getText('downloads.cancel', '取消下载')}
        onClick={() => void inDesktop((host) => host.cancelDownload(fid))}
      />
    </>
  );
}

function Ended(props: RecordProps) {
  const { fid, info } = props;
  const open = async (how: 'openFile' | 'showFileInFolder') => {
    const isOpen = await inDesktop((host) => host[how](info.savePath));
    // Compares with false itself, because inDesktop answers undefined outside the client, and that
    // must not bring a warning.
    if (isOpen === false) await tellNotOpened(props);
  };
  return (
    <>
      {info.exist && info.state === 'completed' && (
        <>
          <Action
            label={getText('downloads.open', '打开文件')}
            onClick={() => void open('openFile')}
          />
          <Action
            label={getText('downloads.openFolder', '打开文件夹')}
            onClick={() => void open('showFileInFolder')}
          />
        </>
      )}
      {info.exist && info.state !== 'completed' && stateText(info.state)}
      {!info.exist && getText('downloads.missing', '文件已被移动或删除')}
      <Action
        label={getText('downloads.forget', '删除记录')}
        title={getText('downloads.forgetTip', '本操作仅删除下载记录，不会删除文件')}
        onClick={() => forget(fid)}
      />
    </>
  );
}

/** A file that was downloaded, or is on its way. */
export function DownloadRecord(props: RecordProps) {
  const { info } = props;
  const isRunning = info.state === 'progressing';
  const name = nameOf(info);
  return (
    <li className={classNames(!isRunning && !info.exist && 'is-missing')}>
      <FileIcon ext={getFileExt(name)} />
      <div className="download-file">
        <div className="one-line" title={name}>
          {name}
        </div>
        <small className="one-line" title={info.savePath}>
          {info.savePath}
        </small>
      </div>
      <div className="download-state">
        <small>
          <span>{fileSizeFromat(info.receivedBytes)}</span>
          <time>{dateFormat(info.ts, 2)}</time>
        </small>
        <small>{isRunning ? <Running {...props} /> : <Ended {...props} />}</small>
      </div>
    </li>
  );
}
