import { bus } from '../../shared/page';
import { im } from '../../shared/page/event-names';
import type { MessageConversation } from '../message-view';

/** Shows an old message in its conversation, and closes the window of records. */
export function goToMessage({ id: sessionId, type }: MessageConversation, serverId: string): void {
  bus()?.emit(im.createSession, { type, sessionId, serverId, _by: 'search' });
  bus()?.emit('closeChatRecord');
}
