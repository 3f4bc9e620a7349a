import { mainState } from '../../shared/page';
import { type Rec, record, text } from '../../shared/read';
import { isRealId } from './ids';

/**
 * The server knows who has written a message. Its body only says what that one's client wrote: whoever it
 * names else, in front of others, isn't the sender.
 */
export function signed(message: Rec): Rec {
  const [sender, body] = [text(message.from_uid), record(message.msg)];
  const written = record(body.u);
  if (!written.uid || !isRealId(sender) || text(written.uid) === sender) return message;
  const n = mainState()?.userInfo.userInfo.get(sender)?.name ?? '';
  return { ...message, msg: { ...body, u: { ...written, uid: sender, n, a: '' } } };
}
