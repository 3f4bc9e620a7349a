import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { editableBody } from '../../../shared/messages';
import { bus } from '../../../shared/page';
import { requestTip } from '../../../shared/widgets/request-tip';
import { store } from '../../store';
import { editedAt } from '../../store/messages/records';
import type { MessageData } from '../item';
import type { Subject } from './subject';

/** For this long every message can be edited. Later, others will have read it. */
const UNSEEN_S = 300;
/** `userNumber` of a message that only its sender has. */
const NOBODY_ELSE = 1;

function isUnread({ session, data }: Subject): boolean {
  const isSingle = session.type === ondrel.CONVERSATION_TYPE_SINGLE;
  return isSingle && Number(data.readNumber) === NOBODY_ELSE;
}

/** Why it can't be edited, if it can't. */
function objection(subject: Subject): string | undefined {
  const { serverId, msgOrder, msg } = subject.data;
  if (!serverId || !msgOrder || !msg.dt || !msg.r || !msg.u) {
    return getText('messageMenu.damaged', '消息数据异常，无法编辑');
  }
  // Whoever has begun in time may correct what he has written.
  if (store.state.message.edits.has(serverId)) return undefined;
  if (subject.age <= UNSEEN_S || isUnread(subject) || subject.isToSelf) return undefined;
  return getText('messageMenu.tooOld', '超过5分钟，消息不可编辑');
}

/** Puts a message into the editor, with the words that the user has given it last. The next Enter changes it. */
export function edit({ serverId: id = '', msgOrder: order, msg }: MessageData): void {
  const last = store.state.message.edits.get(id);
  const { dt, at, quote } = editableBody(last?.msg ?? msg);
  const isUnderway = last?.stage === 'underway';
  const replaces = isUnderway ? [editedAt(last.msg), ...last.replaces] : [editedAt(msg)];
  const modifyInfo = { id, order, r: { ...msg.r }, u: { ...msg.u }, replaces };
  bus()?.emit('msgReedit', { dt, at, modifyInfo, quote });
}

/** Says why a message can't be edited, or begins. */
export function reedit(subject: Subject): void {
  const errMsg = objection(subject);
  if (errMsg) requestTip.show({ errMsg, errStatus: 'warning' });
  else edit(subject.data);
}
