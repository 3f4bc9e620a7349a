import type { MessageRecord } from '../../../shared/types';
import { text } from '../../../shared/values/read';
import { store } from '../../store';
import { isRecall } from '../../store/messages/records';
import type { MessageData } from '../item';

/** Whether new words are shown that others don't have yet. */
export const isChanging = (id = ''): boolean =>
  store.state.message.edits.get(id)?.stage === 'underway';

/** A message with what the user has changed of it, and the server hasn't yet. For observers. */
export function withChange(message: Readonly<MessageRecord>): MessageData {
  const { serverId: id = '', msg } = message;
  const { edits, recalls } = store.state.message;
  if (recalls.has(id)) return { ...message, change: 'recalling' };
  const edit = edits.get(id);
  if (edit?.stage === 'underway' && !isRecall(msg)) {
    const { reactions, r } = msg;
    const type = text(edit.msg.r?.type) ?? message.type;
    const changed = { ...edit.msg, r: { ...r, type }, reactions };
    return { ...message, type, msg: changed, url: undefined, change: 'editing', original: message };
  }
  // Its words may have come back to the editor.
  const isRefused = edit?.stage === 'refused' && window._msgInputCom?.state.modifyInfo?.id !== id;
  return isRefused ? { ...message, change: 'refused' } : message;
}
