import { isHideDestroyMsg } from '../../../shared/messages/destroyed';
import type { MessageListEntry } from '../../store/messages/state';
import type { States } from '../../store/states';

/** A message's place on the screen. */
export interface Row {
  /** Stays the same when a message written here gets its id from the server. */
  key: string;
  id: string;
  showTime: boolean;
  /** Whether the line "history above" stands above this message. */
  isFirstNew: boolean;
  /** Whether the message isn't drawn yet, and only its place is kept. */
  isWaiting: boolean;
}

/** A message's key: the client's id, which it keeps when the server gives it another. */
export const keyOf = ({ id, clientId = id }: MessageListEntry): string => clientId;

const TIME_GAP_MS = 300_000;

export interface RowRules {
  /**
   * Key of the message that was first when the user scrolled back: it keeps the time above it,
   * whatever is loaded.
   */
  firstNew?: string;
  /** How many of the window's newest messages are drawn while there is no history above them. */
  room?: number;
  /** Keys of the messages that are drawn later. */
  waiting?: ReadonlySet<string>;
}

/** How many of the window's messages aren't drawn for lack of room. */
export const hiddenRows = (
  { message: state }: Pick<States, 'message'>,
  id: string,
  room: number,
): number =>
  state.historyMsgsList.length > 0
    ? 0
    : Math.max(0, (state.messageList.get(id)?.length ?? 0) - room);

/** The rows of a conversation's list: each message once, with the time above some. */
export function shownRows(
  states: Pick<States, 'message'>,
  id: string,
  { firstNew, room = Number.POSITIVE_INFINITY, waiting }: RowRules = {},
): Row[] {
  const { message: state } = states;
  const newest = state.isHisListMod ? [] : (state.messageList.get(id) ?? []);
  const window = newest.slice(hiddenRows(states, id, room));
  const inWindow = new Set(window.map((entry) => entry.id));
  const history = state.historyMsgsList.filter((entry) => !inWindow.has(entry.id));
  const rows: Row[] = [];
  let before = Number.NEGATIVE_INFINITY;
  for (const entry of [...history, ...window]) {
    const [id, key] = [entry.id, keyOf(entry)];
    const message = state.messageInfo.get(id);
    if (!message || isHideDestroyMsg(message.msg)) continue;
    const time = Number(message.time) * 1000;
    const isFirstNew = key === firstNew && rows.length > 0;
    const showTime = isFirstNew || Math.abs(time - before) > TIME_GAP_MS;
    rows.push({ key, id, showTime, isFirstNew, isWaiting: waiting?.has(key) ?? false });
    before = time;
  }
  return rows;
}
