import { bus } from '../../shared/page';
import { type Rec, text } from '../../shared/values/read';
import { store } from '../store';

/**
 * When another device reads a conversation, the server sends a push for each message: one request
 * serves them all.
 */
const QUIET_MS = 300;

/** Somebody has read a message of the user. */
export function readStatus(push?: Rec): void {
  const id = text(push?.srv_msg_id);
  if (id) store.action.message.mergeMsgInfo(id, { readNumber: text(push?.read_user_num) });
}

/**
 * Somebody has read a message in a group. If it mentions people, the client asks which of them have
 * read it.
 */
export function readStatusGroup(push: Rec): void {
  const data = store.state.message.messageInfo.get(text(push.srv_msg_id) ?? '');
  const sessionData = {
    id: text(push.read_id) ?? '',
    type: text(push.conversation_type) ?? '',
  };
  if (data) void store.action.message.loadAtMsgReadUids({ data, sessionData }, true);
  readStatus(push);
}

/** Another device of the user changed a conversation: the list asks for it again. */
export function sessionChanges() {
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  return {
    onChange({ conversation_id, conversation_type }: Rec): void {
      const sessionId = text(conversation_id);
      if (!sessionId || timers.has(sessionId)) return;
      const tell = (): void => {
        timers.delete(sessionId);
        bus()?.emit('updateOnlySessionData', { sessionId, type: text(conversation_type) });
      };
      timers.set(sessionId, setTimeout(tell, QUIET_MS));
    },
    stop(): void {
      for (const timer of timers.values()) clearTimeout(timer);
      timers.clear();
    },
  };
}
