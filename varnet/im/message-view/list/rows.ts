import type { States } from '../../store/states';
import { isHideDestroyMsg } from '../status/destroyed';

/** A message's place on the screen. */
export interface Row {
  /** Stays the same when the server gives an id to what was written here. */
  key: string;
  id: string;
  showTime: boolean;
}

export interface ShownRows {
  /** Older ones, or those around one that the user has jumped to. */
  history: Row[];
  /** The newest. */
  window: Row[];
}

const TIME_GAP_MS = 300_000;

/** Which messages of a conversation stand in its list, each once, and above which of them the time stands. */
export function shownRows({ message: state }: Pick<States, 'message'>, id: string): ShownRows {
  const taken = new Set<string>();

  function block(entries: readonly { id: string; clientId?: string }[]): Row[] {
    const rows: Row[] = [];
    let before = Number.NEGATIVE_INFINITY;
    for (const { id, clientId = id } of entries) {
      const message = state.messageInfo.get(id);
      if (!message || taken.has(id) || isHideDestroyMsg(message.msg)) continue;
      taken.add(id);
      const time = Number(message.time) * 1000;
      rows.push({ key: clientId, id, showTime: Math.abs(time - before) > TIME_GAP_MS });
      before = time;
    }
    return rows;
  }

  const window = state.isHisListMod ? [] : block(state.messageList.get(id) ?? []);
  return { history: block(state.historyMsgsList), window };
}
