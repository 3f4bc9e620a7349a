import ondrel from 'ondrel';
import type { MessageRecord, MessageSender } from '../../shared/types';
import { store } from '../store';
import { askWhoIs, isAsKnown } from '../store/who-is';

/** The server knows who sent a message. The body only says what the sender's client wrote. */
export function senderOf({ fromId = '', msg }: MessageRecord): string {
  return Number(fromId) > 0 ? fromId : (msg.u?.uid ?? '');
}

/** Takes an app's name and picture from its message: nobody else writes in its conversation. */
function refreshApp(id: string, { n: title, a: avatar }: MessageSender): void {
  const known = store.state.session.sessionInfo.get(id);
  if (!title || !avatar || (known?.title === title && known.avatar === avatar)) return;
  const avatarUrl = known?.avatar === avatar ? known.avatarUrl : '';
  store.action.session.mergeSesInfo(id, { title, avatar, avatarUrl });
}

/**
 * Messages may carry a new name or picture of their sender. An app's are taken over; for people,
 * the server is asked whether it's true.
 */
export function refreshSenders(messages: readonly MessageRecord[]): void {
  const newest = new Map(messages.map((message) => [senderOf(message), message]));
  for (const [uid, { msg }] of newest) {
    const { u = {} } = msg;
    if (!uid || uid !== u.uid) continue;
    const type = store.state.session.sessionInfo.get(uid)?.type;
    if (type === ondrel.CONVERSATION_TYPE_APP) refreshApp(uid, u);
    else if (!isAsKnown(u)) askWhoIs(uid);
  }
}
