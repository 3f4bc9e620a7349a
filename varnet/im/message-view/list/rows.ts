import { isHideDestroyMsg } from '../../../shared/messages/destroyed';
import type { MessageListEntry } from '../../store/messages/state';
import type { States } from '../../store/states';

/** A message's place on the screen. */
export interface Row {
  /** Stays the same when the server gives an id to what was written here. */
  key: string;
  id: string;
  showTime: boolean;
  /** Whether the line "history above" stands above this message. */
  isFirstNew: boolean;
  /** Whether the message isn't drawn yet, and only its place is kept. */
  isWaiting: boolean;
}

/** What was written here has an id of its own before the server gives it another. */
export const keyOf = ({ id, clientId = id }: MessageListEntry): string => clientId;

const TIME_GAP_MS = 300_000;

export interface RowRules {
  /**
   * Key of the message that was the first when the user began to go back: it keeps its time, whatever
   * comes in above.
   */
  firstNew?: string;
  /** So many of the window's newest messages are drawn, as long as nothing stands above them. */
  room?: number;
  /** Keys of those that are drawn later. */
  waiting?: ReadonlySet<string>;
}

/** How many messages of a conversation's window there is no room for. */
export const hiddenRows = (
  { message: state }: Pick<States, 'message'>,
  id: string,
  room: number,
): number =>
  state.historyMsgsList.length > 0
    ? 0
    : Math.max(0, (state.messageList.get(id)?.length ?? 0) - room);

/** Which messages of a conversation stand in its list, each once, and above which of them the time stands. */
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
