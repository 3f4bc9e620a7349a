import { action } from 'mobx';
import { beginningOf, messageFormat } from '../../../shared/messages';
import type { MessageBody } from '../../../shared/types';
import { list, record } from '../../../shared/values/read';
import type { SessionRecords } from '../sessions/records';
import type { States } from '../states';
import type { MessageHistory } from './history';
import { isLocalTip, type MessageRecords } from './records';
import type { MessageListEntry, MessageWindow } from './state';
import { CLOSED_LIMIT, type GivenEntry, idsOf, mergeWindow, OPEN_LIMIT } from './window';

interface WindowParts {
  records: MessageRecords;
  history: MessageHistory;
  sessions: SessionRecords;
}

/** The newest messages of each conversation. */
export function messageWindows(
  { message: state, session }: Pick<States, 'message' | 'session'>,
  { records, history, sessions }: WindowParts,
) {
  /** Ids of the messages that the user has deleted here. Others leave because there is no room for them. */
  const takenBack = new Set<string>();

  const forget = (entries: MessageWindow): void => {
    const shown = idsOf(state.historyMsgsList);
    for (const { id } of entries) if (!shown.has(id)) state.messageInfo.delete(id);
  };

  /**
   * Decides about messages that leave the window. They move to the history if it continues into the
   * window or if the user is reading them, so that they stay on the screen.
   */
  function cutOff(id: string, cut: MessageWindow, left: MessageWindow): void {
    const isOpen = id === session.current;
    const isRead = isOpen && state.isReadingBack;
    /** Between the history and the window something is missing. */
    const leaveGap = (): void => {
      state.hisMsgsBottomNoMore = false;
      state.isHisListMod = true;
    };
    if (isRead && left.length > 0 && !state.isHisListMod) {
      history.setHistoryMsgsList(left, 'push', { sesId: id });
      leaveGap();
    } else if (isOpen && state.hisMsgsBottomNoMore && left.length > 0) {
      history.clearHistoryMsgsList();
    } else if (cut.length > 0) {
      const isFirst = isRead && state.historyMsgsList.length === 0;
      if (isFirst) state.hisMsgsBottomNoMore = true;
      if (isOpen && state.hisMsgsBottomNoMore) {
        // While the user reads the history, new messages mustn't push out what he reads.
        const added = isRead ? cut.slice(0, history.room()) : cut;
        if (added.length > 0) history.setHistoryMsgsList(added, 'push', { sesId: id });
        if (added.length < cut.length) leaveGap();
      }
    }
    forget([...left, ...cut]);
  }

  const messageListUpdate = action(
    '更新消息列表数据',
    (
      id: string,
      given: GivenEntry | readonly GivenEntry[],
      /**
       * Whether the messages continue the window without a gap; by default a page tells it by its
       * size and ids.
       */
      follows?: boolean,
    ): void => {
      const incoming = 'id' in given ? [given] : given;
      const { entries, cut, left, placed } = mergeWindow(
        state.messageList.get(id) ?? [],
        incoming,
        {
          limit: id === session.current ? OPEN_LIMIT : CLOSED_LIMIT,
          isOwn: records.isErrMsg,
          isLocalTip: (entry) => isLocalTip(state.messageInfo.get(entry.id)),
          isLeaving: (entry) =>
            state.messageInfo.get(entry.id)?.sendLoading === true && records.isErrMsg(entry),
          follows,
        },
      );
      state.messageList.set(id, entries);
      for (const entry of placed) records.mergeMsgInfo(entry.id, { msgOrder: String(entry.order) });
      cutOff(id, cut, left);
    },
  );

  function updateSesLastMsg(id: string, list = state.messageList.get(id)): void {
    const newest = state.messageInfo.get(list?.at(-1)?.id ?? '');
    sessions.mergeSesInfo(id, { msg: newest?.msg ?? null });
  }

  return {
    messageListUpdate,
    updateSesLastMsg,

    /**
     * After a recall or an edit: the list of conversations shows the newest message, and the top of a group what
     * pinned ones say.
     */
    updateSesMsg(id: string, msgId: string, msg: MessageBody): void {
      const { maxServerId, stickMsgs } = session.sessionInfo.get(id) ?? {};
      if (maxServerId === msgId) sessions.mergeSesInfo(id, { msg });
      const stuck = list(stickMsgs).map(record);
      if (!stuck.some((entry) => entry.msgId === msgId)) return;
      const txt = beginningOf(messageFormat({ msg }).text);
      const now = stuck.map((entry) => (entry.msgId === msgId ? { ...entry, txt } : entry));
      sessions.mergeSesInfo(id, { stickMsgs: now });
    },

    isTakenBack: (id: string): boolean => takenBack.has(id),

    deleteMessage: action('删除本地消息', (sessionId: string, id: string): void => {
      takenBack.add(id);
      const isMeant = (entry: MessageListEntry) => entry.id === id || entry.clientId === id;
      const window = state.messageList.get(sessionId) ?? [];
      const at = window.findIndex(isMeant);
      if (at >= 0) {
        records.delMessageInfo(window[at]?.id ?? '');
        const rest = window.toSpliced(at, 1);
        state.messageList.set(sessionId, rest);
        if (at === rest.length) updateSesLastMsg(sessionId, rest);
      }
      if (state.historyMsgsList.some(isMeant)) {
        state.historyMsgsList = state.historyMsgsList.filter((entry) => !isMeant(entry));
      }
      records.delMessageInfo(id);
    }),

    clearMessageList: action('清理message数据', (id: string): void => {
      for (const entry of state.messageList.get(id) ?? []) state.messageInfo.delete(entry.id);
      for (const edit of [...state.edits.values()]) {
        if (edit.sessionId === id) state.edits.delete(edit.id);
      }
      state.messageList.delete(id);
      if (id === session.current) history.clearHistoryMsgsList();
    }),
  };
}

export type MessageWindows = ReturnType<typeof messageWindows>;
