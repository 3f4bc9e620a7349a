/*
 * Draws a quoted file as a card whose buttons follow the state of its download. A complete
 * download offers the saved file, and an unfinished one shows its progress. Without a download the
 * lookup of the address decides: the file can be fetched, or it is shown as lost, and a click
 * there asks for the address again.
 */
import { observer } from 'mobx-react';
import { getText } from '../../../shared/lang';
import type { FileContent } from '../../../shared/messages';
import {
  DownloadActions,
  isComplete,
  LostFile,
  percentOf,
  RunningActions,
  SavedFileActions,
} from '../bubbles/files/file-actions';
import { FileCard, FileProgress } from '../bubbles/files/file-card';
import { downloadOf } from '../bubbles/files/use-download';
import { useFileAddress } from '../bubbles/files/use-file-address';

interface QuotedFileProps {
  file: FileContent & { mid: string };
  fuid?: string;
}

/** A quoted file, which can be fetched and opened where it is quoted. */
export const QuotedFile = observer(function QuotedFile({ file, fuid }: QuotedFileProps) {
  const { mid: fid, ext, size } = file;
  const name = file.name || getText('messagePage.file.unsupported', '[不支持的异常数据]');
  const { address, lookup, ask } = useFileAddress({ file, fuid });
  const download = downloadOf(fid);

  function actions() {
    // The download is looked at before the lookup's error, so a file that is already saved keeps
    // its buttons even when its address can't be found any more.
    if (download && isComplete(download)) {
      return <SavedFileActions fid={fid} name={name} savePath={download.savePath} />;
    }
    if (download) return <RunningActions fid={fid} progress={download} />;
    if (!lookup.fileError) {
      return <DownloadActions fid={fid} name={name} size={size} address={address} />;
    }
    return <LostFile onClick={() => ask(false)} />;
  }
  return (
    <div className="msg-card msg-file">
      <FileCard name={name} ext={ext} size={size}>
        {actions()}
      </FileCard>
      {download && !isComplete(download) && <FileProgress percent={percentOf(download)} />}
    </div>
  );
});
