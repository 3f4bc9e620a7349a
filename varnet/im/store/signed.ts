import { mainState } from '../../shared/page';
import { text } from '../../shared/read';
import type { MessageRecord } from '../../shared/types';
import { isRealId } from './ids';

/**
 * The server knows who has written a message. Its body only says what that one's client wrote: whoever it
 * names else, in front of others, isn't the sender.
 */
export function signed<Message extends Pick<MessageRecord, 'fromId' | 'msg'>>(
  message: Message,
): Message {
  const { fromId: sender, msg } = message;
  if (!msg.u?.uid || !isRealId(sender) || text(msg.u.uid) === sender) return message;
  const n = mainState()?.userInfo.userInfo.get(sender)?.name ?? '';
  return { ...message, msg: { ...msg, u: { ...msg.u, uid: sender, n, a: '' } } };
}
