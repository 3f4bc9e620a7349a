/*
 * Chooses the message from which the next page of history is loaded, and runs the request through
 * the `HistoryLoad` it is given. That load supplies `isWanted`, which goes on to the store's
 * action along with the conversation. Paging up or down ignores the result of the load, while a
 * jump reads it to learn whether its message was found.
 */
import type { StillCounts } from '../../../shared/answers/latest';
import { store } from '../../store';
import { isOnlyHere } from '../../store/messages/records';
import type { MessageConversation } from '../item';
import type { HistoryLoad } from './history-load';

/** Loads what lies around the messages on the screen. The list itself keeps the reader's place. */
export function historyPages({ id: sesId, type: sesType }: MessageConversation, load: HistoryLoad) {
  const { message: state } = store.state;
  const { message: action } = store.action;
  const place = (msgId: string, isWanted: StillCounts) => ({ msgId, sesId, sesType, isWanted });

  // Once history is loaded, its first entry is the oldest. Before that, it is the first message of
  // the window that the server knows; without one, `older` loads nothing.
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
      if (msgId)
        void load.run('top', (isWanted) => action.getHistoryMsgsPrevPage(place(msgId, isWanted)));
    },

    newer(): void {
      const msgId = !state.hisMsgsBottomNoMore && state.historyMsgsList.at(-1)?.id;
      if (msgId)
        void load.run('bottom', (isWanted) =>
          action.getHistoryMsgsNextPage(place(msgId, isWanted)),
        );
    },

    /** Gets the page around a message; says whether it holds the message, and nothing if the user has gone on. */
    async around(msgId: string): Promise<boolean | 'failed' | undefined> {
      // An action without a result becomes 'failed' here, because undefined from `load.run`
      // already means that the jump was given up.
      const ask = async (isWanted: StillCounts) =>
        (await action.getHistoryMsgsFirstPage(place(msgId, isWanted))) ?? 'failed';
      const page = await load.run('top', ask, true);
      return page === 'failed' ? page : page?.some(({ id }) => id === msgId);
    },
    isJumping: (): boolean => load.isJump,
    cancel: (): void => load.cancel(),
  };
}

export type HistoryPages = ReturnType<typeof historyPages>;
