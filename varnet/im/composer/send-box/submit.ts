import { choosePlace } from '../../../shared/answers/here';
import { getTxtFile } from '../../../shared/host/named-files';
import { getText } from '../../../shared/lang';
import { mainState } from '../../../shared/page';
import { requestTip } from '../../../shared/widgets/request-tip';
import { sendFileMessages, sendMessages } from '../../send';
import { store } from '../../store';
import { isRecall } from '../../store/messages/records';
import type { ModifyInfo, RichItem, RichValue } from '../editor';
import { isFileCountErr } from '../files';
import { messageOf } from './message';

const MAX_LETTERS = 5000;

/** An edit that has left the editor. */
export interface Saving {
  value: RichValue;
  isSaved: Promise<boolean | undefined>;
}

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

/** Gives a sent message its new content. Answers as the store does. */
function edit(sessionId: string, value: RichValue, modifyInfo: ModifyInfo) {
  const { msgs, at, quote } = value;
  const message = messageOf(msgs, mainState()?.mainInfo.mixedMsgAddBr ?? true);
  const { sendModifyMessage } = store.action.message;
  return sendModifyMessage({ ...message, sessionId, modifyInfo, at, quote: quote ?? undefined });
}

/** Sends what has left the editor. Answers false when a rule refuses it, and of an edit whether it is saved. */
function handOver(sessionId: string, value: RichValue): boolean | Promise<boolean | undefined> {
  const { msgs, modifyInfo } = value;
  const isLong = lengthOf(msgs) > MAX_LETTERS;
  if (modifyInfo && !isLong && !isRecalled(modifyInfo.id)) {
    return edit(sessionId, value, modifyInfo);
  }
  choosePlace();
  if (isLong) return sendLongText(sessionId, value);
  if (modifyInfo) {
    const errMsg = getText('sendBox.recalled', '原消息已撤回，以新消息进行发送');
    requestTip.show({ errMsg, errStatus: 'info' });
  }
  return send(sessionId, value);
}

/**
 * Sends what the editor holds, which is free then; what is refused at once stays in it. Answers the text of an edit, and
 * whether it is saved.
 */
export function submit(sessionId: string): Saving | undefined {
  const editor = window._msgInputCom;
  if (!editor || editor.state.draftReading) return undefined;
  const value = editor.richValue;
  if (!isSendable(value.msgs)) return undefined;
  const isSaved = handOver(sessionId, value);
  if (isSaved) editor.empty();
  return typeof isSaved === 'boolean' ? undefined : { value, isSaved };
}
