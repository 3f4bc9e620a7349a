/*
 * Asks the server to copy a message's file to the cloud drive and shows the outcome as a toast.
 * Success returns the answer and links to the user's own files; a refusal and a rejected request
 * both end in the error toast and undefined, so callers needn't catch the request's failure.
 */
import ondrel from 'ondrel';
import settings from '../../../../settings.json';
import { reasonOf } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import { type Rec, text } from '../../../shared/values/read';
import { toast } from '../../../shared/widgets/toast';
import { io } from '../io';

const SECONDS = 3;
const OWN_FILES = '/apps/files/desktop/files/own';

function Accepted() {
  const ownFiles = getText('messagePage.change.ownFiles', '个人文件');
  // A translation without {link} leaves `after` undefined, which renders nothing, and the link
  // then follows the text.
  const [before, after] = getText(
    'messagePage.change.inDrive',
    '转存任务提交成功，稍后至云盘‘{link}’查看',
  ).split('{link}');
  return (
    <>
      {before}
      {settings.driveSite ? (
        <a href={settings.driveSite + OWN_FILES} target="_blank" rel="noreferrer">
          {ownFiles}
        </a>
      ) : (
        ownFiles
      )}
      {after}
    </>
  );
}

/** Copies a message's file to the user's cloud drive. */
export async function transFile2Korrin(request: { fid: string; fuid?: string }) {
  // Object() lets even a rejection with null be read for a message.
  const answer: Rec = await io()
    .msg.GoTransFile2Korrin(request)
    .catch((error: unknown) => ({ err_msg: text(Object(error).message) }));
  if (answer.err_code === ondrel.SUCCESS) {
    toast.success({ content: <Accepted />, duration: SECONDS });
    return answer;
  }
  const reason = reasonOf(answer);
  const failed = getText('messagePage.change.drive', '转存任务提交失败！');
  toast.error({ content: reason ? `${failed}(${reason})` : failed, duration: SECONDS });
  return undefined;
}
