/*
 * Lets other programs open a conversation or start a call with somebody. Both actions read their
 * fields from unchecked data, go through `openOrCreateSession` and reduce its outcome with
 * `resultOf`. A call has more steps in a fixed order: the ids are checked, the user is asked, the
 * conversation is obtained, and after that the event goes out to the bus.
 */
import { handsFree } from '../../../shared/answers/free-hands';
import { fromHere } from '../../../shared/answers/here';
import { oneAtATime } from '../../../shared/answers/one-at-a-time';
import zxFuns from '../../../shared/host/zx-funs';
import { getText } from '../../../shared/lang';
import { bus, loginText, mainAction } from '../../../shared/page';
import { im } from '../../../shared/page/event-names';
import { nameOf } from '../../../shared/records/names';
import { record, text } from '../../../shared/values/read';
import { confirmDialog } from '../../../shared/widgets/dialogs';
import { toast } from '../../../shared/widgets/toast';
import { openOrCreateSession } from '../../opener';
import { NO_CONTACT } from '../../opener/request';
import { failed, type PageActions, type PageAnswer, resultOf } from '../answer';

const VOICE = 1;
const ERROR_SECONDS = 3;
/**
 * Serves twice: as the fallback for the translated toast and, untranslated, as the message in the
 * answer.
 */
const NO_SESSION = '目标会话不存在，无法创建通话';

const showError = (content: string) => toast.error({ content, duration: ERROR_SECONDS });

const mayCall = oneAtATime(async (uid: string, written: string, kind: string) => {
  // Taken before the lookup and called after it, so that what happened during the wait counts. If
  // it says no, the call is refused without a dialog.
  const mayAsk = handsFree();
  // A link can give anybody any name.
  await mainAction()?.userInfo.getUserInfo([uid]);
  if (!mayAsk()) return false;
  const answer = await confirmDialog({
    title: getText('messagePage.footer.title', '提示'),
    content: getText('hostCall.ask', '确定要给 $0 发起$1会议吗？', [nameOf(uid, written), kind]),
  });
  return answer === 'enter';
});

/** Calls somebody, when the user agrees. */
async function createConference(data?: unknown): Promise<PageAnswer> {
  const { uid, media, user_name } = record(data);
  const sessionId = text(uid);
  if (!sessionId) return failed(-3, '创建通话失败，缺少必要uid参数');
  const self = loginText('uid');
  if (!self) return failed(-3, '创建通话失败，当前环境未就绪');

  const kind =
    Number(media) === VOICE ? getText('hostCall.voice', '语音') : getText('hostCall.video', '视频');
  // The user sees why nothing happens, while the caller gets code 0, just as when the user
  // declines.
  if (sessionId === self) {
    showError(getText('hostCall.self', '不能给自己发起$0会议', [kind]));
    return { errCode: 0 };
  }
  if (!(await mayCall(sessionId, text(user_name) ?? '', kind))) return { errCode: 0 };

  // The call needs a conversation but needn't show it, hence `openSession: false`, where
  // `toConversation` passes true.
  const opened = await openOrCreateSession({
    type: '1',
    sessionId,
    openSession: false,
    needAddFriendErrMsg: getText(
      'hostCall.stranger',
      '非好友不允许通话，清先添加 {uname} 为联系人',
    ),
  });
  const { errCode } = resultOf(opened);
  if (errCode === 0) {
    bus()?.emit(im.createConference, { sessionId, media: text(media) || '1' });
    return { errCode: 0 };
  }
  // For a missing contact no toast is added, as the opener was given its own text for that case.
  // The caller gets the code either way.
  if (errCode !== NO_CONTACT) showError(getText('hostCall.noSession', NO_SESSION));
  return failed(errCode, NO_SESSION);
}

async function toConversation(data?: unknown): Promise<PageAnswer> {
  const { id, chatId, type, msgId, message_id, account, invite_uid } = record(data);
  // `chatId` goes before `id` and `msgId` before `message_id`; an empty text counts as missing and
  // lets the second one through.
  const opening = openOrCreateSession({
    type: text(type),
    sessionId: text(chatId) || text(id),
    account: text(account),
    openSession: true,
    serverId: text(msgId) || text(message_id),
    invite_uid: text(invite_uid),
  });
  // Taken once the opening has begun but before it is awaited, so the check covers the time spent
  // waiting.
  const isStillThere = fromHere();
  const result = resultOf(await opening);
  // The window comes forward only after a success and if the check still holds. The answer doesn't
  // wait for it.
  if (result.errCode === 0 && isStillThere()) void zxFuns.comeToFront();
  return result;
}

export const conversationActions: PageActions = { toConversation, createConference };
