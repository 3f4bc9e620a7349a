import { mainState } from '../../shared/page';
import type { MessageRecord } from '../../shared/types';
import { isRealId } from './ids';

/**
 * The server knows who has written a message. Its body only says what that one's client wrote: whoever it
 * names else, in front of others, isn't the sender. Apps sign with an id of their own.
 */
export function signed<Message extends Pick<MessageRecord, 'fromId' | 'msg'>>(
  message: Message,
): Message {
  const { fromId: sender, msg } = message;
  if (!isRealId(sender) || (msg.u?.uid || msg.u?.appid) === sender) return message;
  if (!msg.u?.uid) return { ...message, msg: { ...msg, u: { ...msg.u, uid: sender } } };
  // The name and the picture are those of the other, also in what the client library has made of them.
  const name = mainState()?.userInfo.userInfo.get(sender)?.name ?? '';
  const u = { ...msg.u, uid: sender, n: name, a: '' };
  return { ...message, msg: { ...msg, u, user: { uid: sender, name } } };
}
