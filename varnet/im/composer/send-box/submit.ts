import { getText, replace } from '../../../shared/lang';
import { kinds } from '../../../shared/messages';
import { mainState } from '../../../shared/page';
import { requestTip } from '../../../shared/request-tip';
import { sendMessages } from '../../send';
import { store } from '../../store';
import type { RichItem, RichValue } from '../editor';
import { messageOf } from './message';

/** Pictures in one message. */
export const MAX_IMAGES = 9;
const MAX_LETTERS = 5000;

const isBlank = ([only, ...others]: readonly RichItem[]): boolean =>
  !only || (others.length === 0 && only.key === 'txt' && /^[ \t\r\n]*$/.test(only.val));

const lengthOf = (items: readonly RichItem[]): number =>
  items.reduce((sum, item) => sum + (item.key === 'txt' ? item.val.length : 0), 0);

const refuse = (errMsg: string, errStatus: 'info' | 'error' = 'error'): false => {
  requestTip.show({ errMsg, errStatus });
  return false;
};

/** Says why this can't be sent, if it can't. */
function isSendable(items: readonly RichItem[]): boolean {
  if (isBlank(items)) return refuse(getText('sendBox.empty', '不能发送空消息'), 'info');
  const images = items.filter(({ key }) => key === 'img').length;
  if (images > MAX_IMAGES) {
    const told = getText('sendBox.images', '消息插图过多，请限制在$0个以内(当前共选择了$1个)。');
    return refuse(String(replace(told, MAX_IMAGES, images)));
  }
  const length = lengthOf(items);
  if (length <= MAX_LETTERS) return true;
  const told = getText(
    'sendBox.length',
    '消息本文超出长度限制；最多可发送$0字，当前输入$1字，超出$2字。',
  );
  return refuse(String(replace(told, MAX_LETTERS, length, length - MAX_LETTERS)));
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
  return message?.type === kinds.tip.type && kinds.tip.read(message.msg)?.event === 'recallMsg';
};

/** Gives a sent message its new content. */
async function edit(sessionId: string, value: RichValue): Promise<boolean> {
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
 * Sends what the editor holds, which is empty afterwards; what is refused stays in it. An edit takes
 * its time: `onSaving` hears when it begins and ends.
 */
export async function submit(
  sessionId: string,
  onSaving: (isSaving: boolean) => void,
): Promise<void> {
  const editor = window._msgInputCom;
  if (!editor || editor.state.draftReading) return;
  const value = editor.richValue;
  if (!isSendable(value.msgs)) return;
  if (!value.modifyInfo) {
    if (send(sessionId, value)) editor.empty();
    return;
  }
  onSaving(true);
  const isSaved = await edit(sessionId, value).finally(() => onSaving(false));
  if (!isSaved) return;
  // The user may have gone to another conversation meanwhile.
  if (window._msgInputCom === editor) editor.empty();
  else store.action.session.updateDrafts(sessionId, null);
}
