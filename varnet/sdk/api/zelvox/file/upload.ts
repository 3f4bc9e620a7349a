import { mainAction } from '../../../../shared/page';
import { type Rec, record, text } from '../../../../shared/values/read';
import type { AppBridge } from '../../types';
import { type FileEntry, report, STATUS, UPLOAD } from './registry';

/** Reading the file for its digest counts for ten, sending for 88: the last two are the server's. */
const progressOf = ({ progress, readProgress }: { progress: number; readProgress: number }) =>
  Math.round(88 * progress + 10 * readProgress);

/** Starts to send a chosen file, and answers the first record of the transfer. */
export function upload(app: AppBridge, entry: FileEntry, data: Rec): Rec {
  entry.suspend = false;
  entry.uploadOpts = data;
  const start = { ...data, fid: '', progress: 0, status: STATUS.started, transType: UPLOAD };
  const tell = (more: Rec): void => {
    // A later start of the same file has options of its own.
    if (entry.suspend || entry.uploadOpts !== data) return;
    report(app, { ...start, status: STATUS.running, ...more }, data.appBridgeRegisterId);
    if (!more.fid) return;
    entry.abort = undefined;
    entry.uploadOpts = undefined;
  };

  const sending =
    entry.file &&
    mainAction()?.file.sendFile({
      file: entry.file,
      onProgress(sent) {
        const progress = progressOf(sent);
        if (entry.uploadOpts === data) entry.progress = progress;
        tell({ progress });
      },
    });
  if (!sending) {
    queueMicrotask(() => tell({ status: STATUS.failed }));
    return start;
  }
  entry.abort = () => sending.abort();
  void sending.then(
    (answer) => {
      const { fid, md5, url } = record(answer);
      if (!text(fid)) return tell({ status: STATUS.failed });
      if (text(url)) entry.url = text(url);
      tell({ fid, md5, url, progress: 100 });
    },
    () => tell({ status: STATUS.failed }),
  );
  return start;
}
