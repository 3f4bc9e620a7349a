import { action } from 'mobx';
import type { States } from '../states';

/**
 * The messages that the user has ticked, to do something with all of them. A conversation is in that mode
 * while it has an entry, even an empty one.
 */
export function messageChoosing({ message: state }: Pick<States, 'message'>) {
  const updateMultiMsgIds = action(
    '更新多选消息',
    (sessionId: string, id?: string, remove = false): void => {
      const chosen = { ...state.multiMsgIds.get(sessionId) };
      const message = id && state.messageInfo.get(id);
      if (id && remove) delete chosen[id];
      // Records are never changed, so that this one stays as it was when it was ticked.
      else if (id && message) chosen[id] = message;
      state.multiMsgIds.set(sessionId, chosen);
    },
  );
  const add = (sessionId: string, id?: string): void => updateMultiMsgIds(sessionId, id);
  return {
    updateMultiMsgIds,
    openMultiSelect: add,
    addMultiSelect: add,
    delMultiSelect: (sessionId: string, id: string): void => updateMultiMsgIds(sessionId, id, true),
    getMultiSelectMsgIds: (sessionId: string): string[] =>
      Object.keys(state.multiMsgIds.get(sessionId) ?? {}),
    closeMultiSelect: action('关闭多选', (sessionId: string): void => {
      state.multiMsgIds.delete(sessionId);
    }),
  };
}
