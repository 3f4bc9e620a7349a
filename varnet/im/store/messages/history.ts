import { action } from 'mobx';
import { mainState } from '../../../shared/page';
import type { States } from '../states';
import type { MessageListEntry, MessageState, MessageWindow } from './state';
import { type GivenEntry, idsOf, inOrder, PAGE } from './window';

declare global {
  interface Window {
    /** Shows on the console how the history changes. */
    _wvq_his_msgs_update_log?: unknown;
  }
}

/** When the user wants no limit. */
const MOST = 300;

const mostKept = (): number => Number(mainState()?.mainInfo.hisMsgsMaxLen) || MOST;

/** How a page joins the history: in place of it, in front (older) or behind (newer). */
export type HistoryMode = 'update' | 'unshift' | 'push';

interface History {
  list: MessageWindow;
  /** Nothing older is left. */
  top: boolean;
  /** The list reaches the window. */
  bottom: boolean;
}

interface Page {
  entries: readonly GivenEntry[];
  mode: HistoryMode;
  /** Ids of the messages that the window shows. */
  shown: ReadonlySet<string>;
  cap: number;
}

const NOTHING: History = { list: [], top: false, bottom: false };

/** The history after a page has joined it. */
export function withPage(history: History, { entries, mode, shown, cap }: Page): History {
  const page = inOrder(entries);
  const newest = page.at(-1);
  if (!newest) return NOTHING;
  const { list, top, bottom } = mode === 'update' ? NOTHING : history;
  const known = idsOf(list);
  const added = page.filter(({ id }) => !shown.has(id) && !known.has(id));
  const isShort = page.length < PAGE;
  const reaches = bottom || shown.has(newest.id);
  if (mode === 'unshift') {
    const longer = [...added, ...list];
    const isCut = longer.length > cap;
    return { list: longer.slice(0, cap), top: top || isShort, bottom: reaches && !isCut };
  }
  if (mode === 'update') return { list: added, top, bottom: reaches };
  const longer = [...list, ...added];
  const isCut = longer.length > cap;
  return { list: longer.slice(-cap), top: top && !isCut, bottom: reaches || isShort };
}

function log(act: HistoryMode, state: MessageState): void {
  const { historyMsgsList, hisMsgsTopNoMore, hisMsgsBottomNoMore, isHisListMod } = state;
  const flags = { hisMsgsTopNoMore, hisMsgsBottomNoMore, isHisListMod };
  console.log('setHistoryMsgsList', { act, historyMsgsList, ...flags });
}

/** The pages around the place that the user reads in the open conversation. */
export function messageHistory({ message: state, session }: Pick<States, 'message' | 'session'>) {
  /** The conversation whose messages the history shows. */
  let owner: string | undefined;

  const setHistoryMsgsList = action(
    '设置历史消息数据列表',
    (
      entries: readonly GivenEntry[],
      mode: HistoryMode = 'update',
      { sesId, isWanted = true }: { sesId?: string; isWanted?: boolean } = {},
    ): void => {
      const shown = idsOf(state.messageList.get(sesId ?? owner ?? ''));
      const forget = (gone: readonly Pick<MessageListEntry, 'id'>[]): void => {
        for (const { id } of gone) if (!shown.has(id)) state.messageInfo.delete(id);
      };
      // The user has gone on while the page was on its way: to another conversation, or to the newest message.
      if (!isWanted || (entries.length > 0 && sesId !== session.current)) {
        const read = idsOf(state.historyMsgsList);
        forget(entries.filter(({ id }) => !read.has(id)));
        return;
      }
      owner = sesId;
      const before: MessageWindow = state.historyMsgsList;
      const { list, top, bottom } = withPage(
        { list: before, top: state.hisMsgsTopNoMore, bottom: state.hisMsgsBottomNoMore },
        { entries, mode, shown, cap: mostKept() },
      );
      const kept = idsOf(list);
      forget([...before, ...entries].filter(({ id }) => !kept.has(id)));
      state.historyMsgsList = list;
      state.hisMsgsTopNoMore = top;
      state.hisMsgsBottomNoMore = bottom;
      state.isHisListMod = list.length > 0 && !bottom;
      if (window._wvq_his_msgs_update_log) log(mode, state);
    },
  );

  return {
    setHistoryMsgsList,
    /** How many more messages can join before the oldest ones leave. */
    room: (): number => Math.max(0, mostKept() - state.historyMsgsList.length),
    /** Whether a message of the open conversation is still in its list, so that others can join it. */
    holds: (sesId: string, msgId: string): boolean =>
      sesId === session.current &&
      [...state.historyMsgsList, ...(state.messageList.get(sesId) ?? [])].some(
        ({ id }) => id === msgId,
      ),
    clearHistoryMsgsList: (): void => setHistoryMsgsList([]),
    /** The server has nothing older of a conversation. */
    endHistory: action(({ sesId }: { sesId: string }): void => {
      if (sesId === session.current) state.hisMsgsTopNoMore = true;
    }),
  };
}

export type MessageHistory = ReturnType<typeof messageHistory>;
