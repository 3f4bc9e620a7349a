import { choosePlace } from '../../../shared/answers/here';
import { getTxtFile } from '../../../shared/host/named-files';
import { getText } from '../../../shared/lang';
import { loginText, mainState } from '../../../shared/page';
import { requestTip } from '../../../shared/widgets/request-tip';
import { sendFileMessages, sendMessages } from '../../send';
import { store } from '../../store';
import { isRecall } from '../../store/messages/records';
import type { RichItem, RichValue } from '../editor';
import { without, withRefused } from '../editor/aside';
import { changeWritten } from '../editor/of-session';
import { isOnItsWay, isSavingEdit, whileSaving, writtenSince } from '../editor/saving';
import { isFileCountErr } from '../files';
import { messageOf } from './message';

const MAX_LETTERS = 5000;

const isBlank = ([only, ...others]: readonly RichItem[]): boolean =>
  !only || (others.length === 0 && only.key === 'txt' && /^[ \t\r\n]*$/.test(only.val));

const lengthOf = (items: readonly RichItem[]): number =>
  items.reduce((sum, item) => sum + (item.key === 'txt' ? item.val.length : 0), 0);

/** Says why this can't be sent, if it can't. */
function isSendable(items: readonly RichItem[]): boolean {
  if (isBlank(items)) {
    const errMsg = getText('sendBox.empty', '不能发送空消息');
    requestTip.show({ errMsg, errStatus: 'info' });
    return false;
  }
  const images = items.filter(({ key }) => key === 'img').length;
  const told = getText(
    'sendBox.images',
    '消息插图过多，请限制在{maxLen}个以内(当前共选择了$0个)。',
    [images],
  );
  return !isFileCountErr(images, told);
}

/** Answers whether it has been sent as a file. */
function sendLongText(sessionId: string, { msgs, quote, modifyInfo }: RichValue): boolean {
  const [only, ...others] = msgs;
  const isText = only?.key === 'txt' && others.length === 0;
  if (isText && !modifyInfo && mainState()?.mainInfo.longTxtMsg2file) {
    void sendFileMessages(getTxtFile(only.val), { sessionId }, quote ?? undefined);
    return true;
  }
  const length = lengthOf(msgs);
  const errMsg = getText(
    'sendBox.length',
    '消息本文超出长度限制；最多可发送$0字，当前输入$1字，超出$2字。',
    [MAX_LETTERS, length, length - MAX_LETTERS],
  );
  requestTip.show({ errMsg, errStatus: 'error' });
  return false;
}

/** Hands over a new message; false when a rule refuses it. */
function send(sessionId: string, { msgs, at, quote }: RichValue): boolean {
  const message = messageOf(msgs, mainState()?.mainInfo.mixedMsgAddBr ?? true);
  let isTaken = true;
  const onRefused = (): void => {
    isTaken = false;
  };
  void sendMessages({ ...message, sessionId, at, quote: quote ?? undefined, onRefused });
  return isTaken;
}

const isRecalled = (id: string): boolean => {
  const message = store.state.message.messageInfo.get(id);
  return message !== undefined && isRecall(message.msg);
};

/** Gives a sent message its new content. Answers nothing when the user has ended the edit meanwhile. */
async function edit(sessionId: string, value: RichValue): Promise<boolean | undefined> {
  const { msgs, at, quote, modifyInfo } = value;
  if (!modifyInfo) return false;
  if (isRecalled(modifyInfo.id)) {
    const told = getText('sendBox.recalled', '原消息已撤回，以新消息进行发送');
    requestTip.show({ errMsg: told, errStatus: 'info' });
    return send(sessionId, value);
  }
  const message = messageOf(msgs, mainState()?.mainInfo.mixedMsgAddBr ?? true);
  const { sendModifyMessage } = store.action.message;
  return sendModifyMessage({ ...message, sessionId, modifyInfo, at, quote: quote ?? undefined });
}

/**
 * Removes the saved edit from the editor or the draft. What was written, pasted or quoted since
 * stays.
 */
const forget = (sessionId: string, sent: RichValue): Promise<void> =>
  changeWritten(sessionId, {
    inEditor: (editor) => editor.takeAway(sent),
    inDraft: (draft) => without(draft, sent),
  });

/** Keeps the words of a refused edit, also when the user has begun another since. */
const keep = (sessionId: string, refused: RichValue): Promise<void> =>
  changeWritten(sessionId, {
    inEditor: (editor) => editor.bringBack(refused),
    inDraft: (draft) => withRefused(draft, refused),
  });

/**
 * Sends what the editor holds, which is empty afterwards; what is refused stays in it. An edit that is still on its
 * way stays too, and what stands behind it is a message of its own.
 */
export async function submit(sessionId: string): Promise<void> {
  const editor = window._msgInputCom;
  if (!editor || editor.state.draftReading || isSavingEdit(sessionId)) return;
  const held = editor.richValue;
  const next = writtenSince(held);
  if (!next && isOnItsWay(held)) return;
  const value = next ? { ...next, modifyInfo: null } : held;
  if (!isSendable(value.msgs)) return;
  const isLong = lengthOf(value.msgs) > MAX_LETTERS;
  if (isLong || !value.modifyInfo) {
    choosePlace();
    const isSent = (isLong ? sendLongText : send)(sessionId, value);
    if (isSent && next) editor.takeNext();
    else if (isSent) editor.empty();
    return;
  }
  const uid = loginText('uid');
  editor.confirmEdit();
  await whileSaving(sessionId, value, async () => {
    const isSaved = await edit(sessionId, value);
    // If another user has logged in meanwhile, the editor has his text.
    if (isSaved === undefined || loginText('uid') !== uid) return;
    await (isSaved ? forget : keep)(sessionId, value);
  });
}
