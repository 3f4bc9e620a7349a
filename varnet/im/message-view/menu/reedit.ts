import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { editableBody } from '../../../shared/messages';
import { bus } from '../../../shared/page';
import { requestTip } from '../../../shared/widgets/request-tip';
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
  if (subject.age <= UNSEEN_S || isUnread(subject) || subject.isToSelf) return undefined;
  return getText('messageMenu.tooOld', '超过5分钟，消息不可编辑');
}

/** Puts a sent message into the editor, which changes it instead of sending a new one. */
export function reedit(subject: Subject): void {
  const errMsg = objection(subject);
  if (errMsg) {
    requestTip.show({ errMsg, errStatus: 'warning' });
    return;
  }
  const { serverId: id = '', msgOrder: order, msg } = subject.data;
  const { dt, at, quote } = editableBody(msg);
  const modifyInfo = { id, order, r: { ...msg.r }, u: { ...msg.u } };
  bus()?.emit('msgReedit', { dt, at, modifyInfo, quote });
}
