import { action } from 'mobx';
import type { AppActions } from '../apps';
import type { SessionRecords } from '../sessions/records';
import type { States } from '../states';

/** What the messages are handed of the rest of the store. */
export interface MessageParts {
  states: States;
  /** The conversations' records and their places in the list. */
  sessions: SessionRecords;
  app: AppActions;
}

/** Everything that changes messages, by the names that the screens call. */
export function messageActions({ states }: MessageParts) {
  const { message: state, session } = states;

  const clearHistoryMsgsList = action((): void => {
    const shown = new Set(state.messageList.get(session.current ?? '')?.map(({ id }) => id));
    for (const { id } of state.historyMsgsList) if (!shown.has(id)) state.messageInfo.delete(id);
    state.historyMsgsList = [];
    state.hisMsgsTopNoMore = false;
    state.hisMsgsBottomNoMore = false;
    state.isHisListMod = false;
  });

  return {
    setSearchId: action('设置具体消息id', (id: string | null = null): void => {
      state.searchId = id;
    }),
    clearHistoryMsgsList,
    clearMessageList: action('清理message数据', (id: string): void => {
      for (const entry of state.messageList.get(id) ?? []) state.messageInfo.delete(entry.id);
      state.messageList.delete(id);
      if (id === session.current) clearHistoryMsgsList();
    }),
  };
}

export type MessageActions = ReturnType<typeof messageActions>;
