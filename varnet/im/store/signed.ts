import { mainState } from '../../shared/page';
import type { MessageRecord } from '../../shared/types';
import { isRealId } from './ids';

/**
 * Replaces the sender that a message claims by the one that the server names, since anybody could
 * write another's name. Apps sign with an id of their own.
 */
export function signed<Message extends Pick<MessageRecord, 'fromId' | 'msg'>>(
  message: Message,
): Message {
  const { fromId: sender, msg } = message;
  if (!isRealId(sender) || (msg.u?.uid || msg.u?.appid) === sender) return message;
  if (!msg.u?.uid) return { ...message, msg: { ...msg, u: { ...msg.u, uid: sender } } };
  // The claimed name and picture belong to somebody else, also in the client library's copy.
  const name = mainState()?.userInfo.userInfo.get(sender)?.name ?? '';
  const u = { ...msg.u, uid: sender, n: name, a: '' };
  return { ...message, msg: { ...msg, u, user: { uid: sender, name } } };
}
