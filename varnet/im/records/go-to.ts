import { bus } from '../../shared/page';
import { im } from '../../shared/page/event-names';
import type { MessageConversation } from '../message-view';

/** Shows an old message among those around it. The window of the records closes. */
export function goToMessage({ id: sessionId, type }: MessageConversation, serverId: string): void {
  bus()?.emit(im.createSession, { type, sessionId, serverId, _by: 'search' });
  bus()?.emit('closeChatRecord');
}
