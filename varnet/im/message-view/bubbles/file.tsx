/*
 * Draws the bubble of a file message and chooses the one line of state or actions on its card.
 * Three sources meet in FileMessage: the message's own upload fields, the download known for the
 * file's mid, and the lookup of its address on the server. state() tries them in a fixed order,
 * and the same values decide whether a progress bar shows and whether the card can be dragged. As
 * an observer it draws again when observable state that it has read changes.
 */
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import type { DragEvent } from 'react';
import zxFuns from '../../../shared/host/zx-funs';
import { getText } from '../../../shared/lang';
import { type FileContent, kinds } from '../../../shared/messages';
import { mainAction } from '../../../shared/page';
import type { DownloadInfo } from '../../../shared/types';
import { number } from '../../../shared/values/read';
import { store } from '../../store';
import type { BubbleProps } from '../item';
import { Bubble } from './bubble';
import {
  DownloadActions,
  FileAction,
  isComplete,
  LostFile,
  percentOf,
  RunningActions,
  SavedFileActions,
} from './files/file-actions';
import { FileCard, FileProgress } from './files/file-card';
import { FailedActions, UploadingActions } from './files/upload-actions';
import { downloadOf, useStartingDownload } from './files/use-download';
import { useFileAddress } from './files/use-file-address';

/** A file counts as read when it is downloaded, not when it is seen. */
function reportRead({ data, sessionData }: BubbleProps): void {
  const { serverId, fromId, msgOrder } = data;
  // All three go into the request, so a message that lacks its server id, sender or order is not
  // reported.
  if (!serverId || !fromId || !msgOrder) return;
  void store.action.message.setReadStatus({
    sessionType: sessionData?.type,
    sessionId: sessionData?.id,
    msgUnreadList: [{ uid: fromId, srv_msg_id: serverId, msg_order: msgOrder }],
  });
}

/** A file that is on this machine is dragged as such; any other as its address. */
function dragging(file: FileContent, download?: DownloadInfo) {
  const attrs = mainAction()?.mainInfo.getDragMsgAttrs(ondrel.MESSAGE_TYPE_FILE, { ...file });
  return {
    ...attrs,
    // Replaces the handler that comes with attrs and therefore calls that one first. With a saved
    // path the browser's own drag is then cancelled and the host drags the real file; without one
    // the drag goes on as attrs set it up.
    onDragStart(event: DragEvent) {
      attrs?.onDragStart(event);
      if (!download?.savePath) return;
      event.preventDefault();
      void zxFuns.dragFile({ filePath: download.savePath });
    },
  };
}

/** A file, what happens to it, and what can be done with it. */
export const FileMessage = observer(function FileMessage(props: BubbleProps) {
  const { data, keyword } = props;
  const { uploadLoading, uploadError } = data;
  const file = kinds.file.read(data.msg);
  const { mid, ext, size } = file;
  const name = file.name || getText('messagePage.file.nameless', '未知文件');
  // An upload hides any download of the same mid, so the card tells of one direction at a time.
  const download = uploadLoading ? undefined : downloadOf(mid);
  const isComing = download !== undefined && !isComplete(download);
  const { address, lookup, ask, askAgain } = useFileAddress({
    file,
    fuid: data.fromId,
    messageId: data.serverId,
    lastUrl: data.url,
    // One that is on this machine opens from there, whatever has become of it on the server.
    isHeld: uploadLoading || uploadError || download !== undefined,
  });
  // Reading is reported through this callback, in keeping with the rule above that a file counts
  // as read when it is downloaded.
  const isStarting = useStartingDownload(mid, () => reportRead(props));

  /** The first that holds is told. */
  function state() {
    // Comes first because a download that is starting need not have an entry yet; the card would
    // otherwise go on offering it.
    if (isStarting) {
      return <span>{getText('messagePage.file.starting', '下载任务启动中，请稍候...')}</span>;
    }
    if (lookup.fileError) {
      return <LostFile onClick={askAgain} />;
    }
    // Asked before uploadLoading, so a message with both flags offers what can be done about the
    // failure.
    if (uploadError) return <FailedActions message={props} />;
    if (uploadLoading) return <UploadingActions message={props} />;
    // A passing failure, unlike fileError. With 30 seconds left the line names them; with 0 or
    // none it asks to try later.
    if (lookup.fileErrorTimeout) {
      const wait = lookup.fileErrorTime
        ? getText('messagePage.file.waitSeconds', '资源获取超时，请$0秒后', [lookup.fileErrorTime])
        : getText('messagePage.file.wait', '资源获取超时，请稍后');
      return (
        <span>
          {wait}
          <FileAction onClick={() => ask(true)}>{getText('button.retry', '重试')}</FileAction>
        </span>
      );
    }
    // Without a mid there is nothing to download by, so neither the offer nor the saved file can
    // follow.
    if (!mid) return <span>{getText('messagePage.file.damaged', '文件数据异常')}</span>;
    const shown = { fid: mid, name };
    if (!download) return <DownloadActions {...shown} size={size} address={address} />;
    return isComing ? (
      <RunningActions fid={mid} progress={download} />
    ) : (
      <SavedFileActions {...shown} savePath={download.savePath} />
    );
  }

  // A download computes its share from bytes, 3 of 8 giving 38; otherwise the message's
  // progressBar counts, which matters during an upload.
  const percent = isComing ? percentOf(download) : number(data.progressBar);
  const isMoving = uploadLoading || isComing;
  // While the file is moving the spread adds nothing, so the card has no drag handlers until the
  // transfer is over.
  const box = { className: 'msg-card msg-file', ...(!isMoving && dragging(file, download)) };
  return (
    <Bubble message={props} look="file" box={box}>
      <FileCard name={name} ext={ext} size={size} keyword={keyword}>
        {state()}
      </FileCard>
      {isMoving && <FileProgress percent={percent} />}
    </Bubble>
  );
});
