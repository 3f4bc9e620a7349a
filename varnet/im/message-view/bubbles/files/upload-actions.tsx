/*
 * Draws the actions beside a file whose upload is running or has failed, and does what their
 * buttons ask. A running upload shows a cancel button and a percentage, a failed one offers cancel
 * and retry. Cancel runs the abort handlers registered under the message's serverId and then
 * deletes the message from its session.
 */
import { getText } from '../../../../shared/lang';
import { number } from '../../../../shared/values/read';
import { sendMsg } from '../../../send';
import { runAbortHandlers } from '../../../send/abort-handlers';
import { store } from '../../../store';
import type { BubbleProps } from '../../item';
import { FileAction } from './file-actions';

/** Takes a file back that is being sent, or couldn't be. */
function cancelSending({ data, sessionData }: BubbleProps): void {
  const { serverId } = data;
  if (!serverId || !sessionData) return;
  runAbortHandlers(serverId);
  store.action.message.deleteMessage(sessionData.id, serverId);
}

/**
 * Sends under the message's existing serverId and clientId. Does nothing while sendLoading or
 * uploadLoading is set, so a click during a running attempt starts no second one.
 */
function sendAgain({ data, sessionData }: BubbleProps): void {
  const { serverId, clientId, file, sendLoading, uploadLoading } = data;
  if (!serverId || !clientId || !sessionData || sendLoading || uploadLoading) return;
  void sendMsg({ sessionId: sessionData.id, serverId, clientId, file: file ?? undefined });
}

/** A file on its way to the server. */
export const UploadingActions = ({ message }: { message: BubbleProps }) => {
  const { progressBar, readProgress } = message.data;
  // Until progressBar rises above 0 the label counts the reading: 0 with a readProgress of 41.6
  // reads 42%, while a progressBar of 0.3 already switches to uploading, at 0%.
  const sent = number(progressBar);
  return (
    <>
      <FileAction onClick={() => cancelSending(message)}>{getText('button.no', '取消')}</FileAction>
      <span>
        {sent > 0
          ? getText('messagePage.file.uploading', '文件上传中($0%)...', [Math.round(sent)])
          : getText('messagePage.file.reading', '文件读取中($0%)...', [
              Math.round(number(readProgress)),
            ])}
      </span>
    </>
  );
};

/** A file that didn't get there. */
export const FailedActions = ({ message }: { message: BubbleProps }) => (
  <>
    <span className="failed">{getText('messagePage.file.uploadFailed', '上传失败')}</span>
    <FileAction onClick={() => cancelSending(message)}>{getText('button.no', '取消')}</FileAction>
    <FileAction onClick={() => sendAgain(message)}>{getText('button.retry', '重试')}</FileAction>
  </>
);
