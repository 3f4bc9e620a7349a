import { mayOpen } from '../../../../shared/host/openable';
import zxFuns from '../../../../shared/host/zx-funs';
import type { DownloadNews } from '../../../../shared/host/zx-funs/downloads';
import { bus, mainAction, mainState } from '../../../../shared/page';
import { getUuid } from '../../../../shared/shared-utils';
import { list, number, type Rec, record, text } from '../../../../shared/values/read';
import {
  type AppBridge,
  anyone,
  echoing,
  type Group,
  type Handler,
  organisation,
} from '../../types';
import { download } from './download';
import { DOWNLOAD, FILE_EVENT, type FileEntry, report, STATUS, UPLOAD } from './registry';
import { chooseFiles } from './select';
import { share } from './share';
import { upload } from './upload';

const RESUME = '0';
const PAUSE = '1';
const CANCEL = '2';

const NO_FILE = '参数或数据错误，未找到要操作的目标文件';
const NOT_OPENED = '打开失败，可能文件已删除或移动位置。';

export function file(app: AppBridge): Group {
  /** Files by the app's own ids. */
  const entries = new Map<string, FileEntry>();
  const entryOf = (data: unknown) => entries.get(text(record(data).fileId) ?? '');
  const keep = (fileId: string, fields: Partial<FileEntry>): FileEntry => {
    const entry = Object.assign(entries.get(fileId) ?? { fileId, filePath: '' }, fields);
    entries.set(fileId, entry);
    return entry;
  };

  const onProgress = (download: DownloadNews): void => {
    const { taskId = '', state, savePath = '' } = download;
    const entry = entries.get(taskId);
    entry?.emitDownloadEvent?.(download);
    if (entry && state === 'completed') entry.filePath = savePath;
  };
  bus()?.on('downloadProgress', onProgress);

  const uploadFile: Handler = (data) => {
    const entry = entryOf(data);
    if (!entry) return { status: STATUS.failed, errmsg: NO_FILE };
    return upload(app, entry, record(data));
  };

  const downloadFile: Handler = (data) => {
    const { fid, fileId, fileName } = record(data);
    const id = text(fileId) ?? '';
    const made = { fid: text(fid), fileName: text(fileName) };
    return download(app, entries.get(id) ?? keep(id, made), record(data));
  };

  function infoOf(info: unknown): Rec {
    const { fid, file_id } = record(info);
    const [key = '', id = ''] = [text(fid), text(file_id)];
    const downloads = mainState()?.file.downloadInfo;
    const found = downloads?.get(key) ?? downloads?.get(id);
    if (!found) return { size: 0, path: '' };
    const { savePath, totalBytes, receivedBytes } = found;
    keep(id, { fid: key, filePath: savePath });
    const isWhole = totalBytes > 0 && totalBytes === receivedBytes;
    return isWhole ? { size: totalBytes, path: savePath } : { size: 0, path: '' };
  }

  function pause(entry: FileEntry): void {
    const { abort, uploadOpts, downloadOpts, progress = 0, fileId } = entry;
    entry.suspend = true;
    abort?.();
    const status = abort ? STATUS.paused : STATUS.failed;
    const transType = uploadOpts ? UPLOAD : DOWNLOAD;
    const options = uploadOpts ?? downloadOpts;
    report(app, { fileId, status, transType, progress }, options?.appBridgeRegisterId);
  }

  function resume({ fileId, uploadOpts, downloadOpts }: FileEntry): boolean {
    if (uploadOpts) uploadFile({ ...uploadOpts, fileId });
    else if (downloadOpts) downloadFile({ ...downloadOpts, fileId });
    return Boolean(uploadOpts ?? downloadOpts);
  }

  const open: Handler = async (data) => {
    const entry = entryOf(data);
    if (!entry?.filePath) return { _code: 120, errmsg: '未能找到目标路径' };
    const { filePath, fid } = entry;
    const isShown = record(data).openFolder || !mayOpen(filePath);
    const answer = await (isShown ? zxFuns.showFileInFolder(filePath) : zxFuns.openFile(filePath));
    if (answer === true) return true;
    entry.filePath = '';
    if (fid) mainAction()?.file.deleteDownloadInfo(fid);
    return { _code: 120, errmsg: NOT_OPENED };
  };

  const selectFile: Handler = async (data) => {
    const { exts, numLimit = 2 } = record(data);
    const files = await chooseFiles(exts, number(numLimit) > 1);
    return files.map((chosen) => {
      const item = {
        fileId: getUuid(),
        fileName: chosen.name,
        filePath: chosen.path || chosen.webkitRelativePath,
        fileSize: chosen.size,
      };
      keep(item.fileId, { ...item, file: chosen });
      return item;
    });
  };

  const control: Handler = (data) => {
    const entry = entryOf(data);
    const action = text(record(data).actionType);
    if (!entry || (action === RESUME && !resume(entry))) return { _code: 1 };
    if (action === PAUSE) pause(entry);
    if (action === CANCEL) {
      entry.suspend = true;
      entry.abort?.();
      entries.delete(entry.fileId);
    }
    return data;
  };

  return {
    triggerBridge: anyone((data, other) => {
      const name = text(data);
      if (name) app.event(name, other);
    }),
    getInfo: organisation((data) => list(record(data).infos).map(infoOf)),
    open: organisation(open, { opens: 'view' }),
    selectFile: organisation(selectFile),
    uploadFile: organisation(uploadFile, { isNeedRegistId: '1' }),
    downloadFile: organisation(downloadFile, { isNeedRegistId: '1' }),
    onEvents: echoing(app, FILE_EVENT),
    control: organisation(control),
    share: organisation(share, { opens: 'dialog' }),

    destroy: anyone(() => {
      for (const entry of entries.values()) entry.suspend = true;
      entries.clear();
      bus()?.off('downloadProgress', onProgress);
    }),

    /** Whoever may open what was downloaded can't say here where that lies: only the client knows. */
    _downloadProgressCbk: organisation((data) => {
      const { taskId, state, totalBytes, receivedBytes } = record(data);
      entries.get(text(taskId) ?? '')?.emitDownloadEvent?.({
        state: text(state),
        totalBytes: number(totalBytes),
        receivedBytes: number(receivedBytes),
      });
    }),
  };
}
