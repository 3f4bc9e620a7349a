import zxFuns from '../../../../shared/host/zx-funs';
import { loginText } from '../../../../shared/page';
import { createEl } from '../../../../shared/shared-utils';
import { type Rec, table, text } from '../../../../shared/values/read';
import type { AppBridge } from '../../types';
import { DOWNLOAD, type FileEntry, type Progress, report, STATUS } from './registry';

/** By the host's states. */
const STATES = table<number>({
  progressing: STATUS.running,
  completed: STATUS.done,
  cancelled: STATUS.cancelled,
  interrupted: STATUS.failed,
});

const progressOf = ({ totalBytes = 0, receivedBytes = 0 }: Progress): number =>
  totalBytes > 0 ? Math.round((receivedBytes / totalBytes) * 100) : 0;

/** The host's link. The app names the ids: none of them may add a parameter, such as another folder. */
function linkOf(url: string, { fid = '', fileId }: FileEntry, saveAs: unknown): string {
  const folder = saveAs ? '' : loginText('downloadPath');
  const params = { fid, uid: loginText('uid'), tid: fileId, ...(folder && { path: folder }) };
  const query = Object.entries(params).map(
    ([name, value]) => `${name}=${encodeURIComponent(value)}`,
  );
  return `${url}#${query.join('&')}`;
}

/** Starts to fetch a file, and answers the first record of the transfer. */
export function download(app: AppBridge, entry: FileEntry, data: Rec): Rec {
  const fid = text(data.fid) ?? '';
  entry.url ||= loginText('imgUrlPrefix') + encodeURIComponent(fid);
  entry.suspend = false;
  entry.downloadOpts = data;
  const { url } = entry;
  const status = zxFuns.isDesktop ? STATUS.started : STATUS.done;
  const start = { ...data, url, progress: 0, status, transType: DOWNLOAD };
  if (!zxFuns.isDesktop) {
    // A file of another server that can be shown would else take the client's place.
    const attrs = {
      href: url,
      download: entry.fileName ?? '',
      target: '_blank',
      rel: 'noreferrer',
    };
    createEl({ attrs });
    return start;
  }

  const tell = (more: Rec): void => {
    if (!entry.suspend) report(app, { ...start, ...more }, data.appBridgeRegisterId);
  };
  entry.emitDownloadEvent = (host) => {
    const progress = progressOf(host);
    if (!entry.suspend) entry.progress = progress;
    tell({ status: STATES[host.state ?? ''] ?? STATUS.running, progress });
    if (host.state !== 'completed') return;
    entry.abort = undefined;
    entry.downloadOpts = undefined;
  };
  entry.abort = () => void zxFuns.cancelDownload(fid);
  const fail = () => tell({ status: STATUS.failed, progress: 0 });
  zxFuns.downloadURL(linkOf(url, { ...entry, fid }, data.saveAs)).then((isStarted) => {
    if (isStarted !== true) fail();
  }, fail);
  return start;
}
