import type { DownloadProgress } from '../../../../host/channel';
import { getText } from '../../lang';
import { bus, mainAction } from '../../page';
import { verifyFileUrl } from '../../shared-utils';
import { toast } from '../../widgets/toast';
import { hasMacKeys } from '../mac-keys';

const WARNING_SECONDS = 4;
const ENDS = ['completed', 'cancelled', 'interrupted'];

function warn(url: string | undefined, refreshKey: string): void {
  const hasExpired = url && !verifyFileUrl(url);
  const content = hasExpired
    ? getText('download.expired', '文件下载地址已过期，请 $0+R 刷新后重试。', [refreshKey])
    : getText('download.failed', '文件下载失败！');
  toast.warning({ content, duration: WARNING_SECONDS, animate: true });
}

/** How far a download has come. Where it was given up, nothing is known of its place and size. */
export interface DownloadNews
  extends Pick<Partial<DownloadProgress>, 'fid' | 'url' | 'fileName'>,
    Pick<DownloadProgress, 'state'>,
    Partial<Pick<DownloadProgress, 'savePath' | 'totalBytes' | 'receivedBytes' | 'ts'>> {
  /** The batch that it belongs to. */
  taskId?: string;
}

/** Tells the modules, and the shell's list of downloads, how far a download has come. */
export function onDownload(message: Partial<DownloadProgress>): void {
  const { tid, fid, url, fileName, state = 'cancelled' } = message;
  const goesOn = state === 'progressing' || state === 'completed';
  const { savePath = '', totalBytes = 0, receivedBytes = 0, ts = 0 } = message;
  const progress = goesOn ? { state, savePath, totalBytes, receivedBytes, ts } : null;
  if (fid && state === 'interrupted') warn(url, hasMacKeys() ? 'Command' : 'Ctrl');

  const record: DownloadNews = { taskId: tid, fid, url, fileName, state, ...progress };
  bus()?.emit('downloadProgress', record);
  if (ENDS.includes(state)) bus()?.emit(`download_done_${tid ? `${tid}_` : ''}${fid}`, record);
  if (fid) mainAction()?.file.updateDownloadInfo(fid, progress);
}
