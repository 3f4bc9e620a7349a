import { maxBy } from 'lodash-es';
import { action } from 'mobx';
import { messageInfoFormat } from '../../../shared/messages/message-record';
import { loginText } from '../../../shared/page';
import type { MessageRecord } from '../../../shared/types';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { signed } from '../signed';
import type { States } from '../states';
import type { MessageListEntry } from './state';
import { type GivenEntry, idsOf } from './window';
import type { MessageWindows } from './windows';

/** Fields that this client has found out itself, and that the server doesn't send again. */
const KEPT = ['isReadByUI', 'readUids', 'url', 'fileError', 'fileErrorTime', 'fileErrorTimeout'];

function withOwnFields(message: MessageRecord, known: MessageRecord | undefined): MessageRecord {
  const fields = Object.entries(known ?? {}).filter(([name]) => KEPT.includes(name));
  // The higher count wins: a message can't become unread, and this page may be older than a notice.
  const readNumber = maxBy([message.readNumber, known?.readNumber], (count) => Number(count) || 0);
  return { ...message, isReadByUI: false, readNumber, ...Object.fromEntries(fields) };
}

interface Received {
  sessionId: string;
  messages: readonly MessageRecord[];
  /** A page of the history: the window stays as it is. */
  isHistory?: boolean;
  /** Whether the messages continue the window without a gap. */
  follows?: boolean;
}

/** Puts messages of the server into the store. */
export function receiving(
  { message: state }: Pick<States, 'message'>,
  { messageListUpdate }: Pick<MessageWindows, 'messageListUpdate'>,
) {
  /**
   * The id of the user's own message as it was written here, if this one is its copy from the
   * server.
   */
  function echoOf({ clientId, fromId, serverId }: MessageRecord): string | undefined {
    const isEcho = fromId === loginText('uid') && clientId && clientId !== serverId;
    return isEcho && state.messageInfo.has(clientId) ? clientId : undefined;
  }

  return action(({ sessionId, messages, isHistory, follows }: Received): GivenEntry[] => {
    const window = state.messageList.get(sessionId) ?? [];
    const byId = new Map<string, MessageListEntry>(window.map((entry) => [entry.id, entry]));
    const lastOrder = window.at(-1)?.order ?? 0;
    const records = new Map<string, MessageRecord>();
    const echoes = new Set<string>();

    const entries = messages.map((message): GivenEntry => {
      const { serverId: id = '', time } = message;
      const { ba } = message.msg;
      const msgOrder = Number(message.msgOrder) ? message.msgOrder : String(lastOrder);
      const echo = echoOf(message);
      if (echo) echoes.add(echo);
      records.set(id, withOwnFields({ ...message, msgOrder }, state.messageInfo.get(id)));
      return {
        id,
        time,
        order: msgOrder,
        // The list keys its rows by `clientId`: a message that was written here stays the same row.
        clientId: echo ?? byId.get(id)?.clientId ?? id,
        ...(ba !== undefined && {
          app_id: text(record(ba).app_id),
          app_msg_status: text(record(ba).app_msg_status),
        }),
      };
    });
    if (entries.length === 0) return entries;

    if (echoes.size > 0) {
      const rest = window.filter(({ id }) => !echoes.has(id));
      state.messageList.set(sessionId, rest);
      for (const id of echoes) state.messageInfo.delete(id);
    }
    if (isHistory) {
      const settled = entries.filter(({ clientId }) => clientId && echoes.has(clientId));
      if (settled.length > 0) messageListUpdate(sessionId, settled, true);
      state.messageInfo.merge(records);
      return entries;
    }
    messageListUpdate(sessionId, entries, follows);
    // Keeps only those messages of a burst for which the window has room.
    const shown = idsOf([...(state.messageList.get(sessionId) ?? []), ...state.historyMsgsList]);
    for (const [id, message] of records) if (shown.has(id)) state.messageInfo.set(id, message);
    return entries;
  });
}

/** The messages of an answer, as the stores keep them. */
export const messagesOf = (answer: Rec): MessageRecord[] =>
  list(answer.msg_list).map((entry) => signed(messageInfoFormat(record(entry))));
