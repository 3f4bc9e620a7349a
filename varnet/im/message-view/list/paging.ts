import { store } from '../../store';
import { isOnlyHere } from '../../store/messages/records';
import type { MessageConversation } from '../item';
import type { HistoryLoad } from './history-load';

/** Loads what lies around the messages on the screen. The list itself keeps the reader's place. */
export function historyPages({ id: sesId, type: sesType }: MessageConversation, load: HistoryLoad) {
  const { message: state } = store.state;
  const { message: action } = store.action;
  const place = (msgId: string) => ({ msgId, sesId, sesType });

  function oldest(): string | undefined {
    const [first] = state.historyMsgsList;
    if (first) return first.id;
    const isKnownToServer = ({ id }: { id: string }): boolean => {
      const message = state.messageInfo.get(id);
      return Boolean(message?.serverId) && !isOnlyHere(message);
    };
    return state.messageList.get(sesId)?.find(isKnownToServer)?.id;
  }

  return {
    older(): void {
      const msgId = !state.hisMsgsTopNoMore && oldest();
      if (msgId) void load.run('top', () => action.getHistoryMsgsPrevPage(place(msgId)));
    },

    newer(): void {
      const msgId = !state.hisMsgsBottomNoMore && state.historyMsgsList.at(-1)?.id;
      if (msgId) void load.run('bottom', () => action.getHistoryMsgsNextPage(place(msgId)));
    },

    /** The page around a message; says whether it holds the message, and nothing if it wasn't loaded. */
    async around(msgId: string): Promise<boolean | undefined> {
      const page = await load.run('top', () => action.getHistoryMsgsFirstPage(place(msgId)));
      return page?.some(({ id }) => id === msgId);
    },
  };
}

export type HistoryPages = ReturnType<typeof historyPages>;
