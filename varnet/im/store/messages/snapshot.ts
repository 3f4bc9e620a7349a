import { mapValues, omit, pick, pickBy } from 'lodash-es';
import { frames } from '../../../shared/answers/frames';
import { readOwnBody } from '../../../shared/messages/body';
import { cliendDt2dt } from '../../../shared/messages/items';
import { messageInfoFormat } from '../../../shared/messages/message-record';
import { loginText } from '../../../shared/page';
import { pageDatabase } from '../../../shared/page-db';
import { isMadeLike, watcher } from '../../../shared/page-db/records';
import { Snapshot } from '../../../shared/page-db/snapshot';
import type { MessageBody, MessageRecord } from '../../../shared/types';
import { list, type Rec, record, text } from '../../../shared/values/read';
import type { States } from '../states';
import { isLocalTip, isOnlyHere } from './records';
import type { MessageListEntry, MessageWindow } from './state';
import { idsOf, inOrder, PAGE } from './window';

/** One conversation. */
interface Piece {
  messageInfo: Record<string, MessageRecord>;
  messageList: MessageWindow;
}

const SLICE_MS = 4;

/** Addresses run out, and what was on its way begins again. */
const NOT_KEPT = [
  'url',
  'isReadByUI',
  'loadedIconUrl',
  'loadedPosterUrl',
  'progressBar',
  'readProgress',
  'posterUrl',
];

function keptBody({ dt, client_dt, r, u, at, client_at, reactions }: MessageBody): MessageBody {
  const mentions = client_at ?? at;
  return {
    dt: dt ?? cliendDt2dt(client_dt),
    r,
    u,
    ...(mentions && { at: mentions }),
    ...(reactions?.length && { reactions }),
  };
}

const kept = (message: MessageRecord): MessageRecord => ({
  ...(omit(message, NOT_KEPT) as MessageRecord),
  msg: keptBody(message.msg),
});

/** Whatever was on its way when the page ended has failed. Tips that are never sent haven't. */
function restored(message: MessageRecord): MessageRecord {
  if (isLocalTip(message)) return { ...message, sendLoading: true, sendError: false };
  const { sendLoading, uploadLoading } = message;
  return {
    ...message,
    ...(sendLoading && { sendLoading: false, sendError: true }),
    ...(uploadLoading && { uploadLoading: false, uploadError: true }),
  };
}

const readEntry = (entry: Rec): MessageListEntry => ({
  id: text(entry.id) ?? '',
  clientId: text(entry.clientId),
  time: Number(entry.time) || 0,
  order: Number(entry.order) || 0,
  ...(entry.isApart === true && { isApart: true }),
});

const isWhole = isMadeLike({ ...omit(messageInfoFormat({}), 'isCall'), time: 0 });

/** Stored messages were this store's own, with what their senders had written; what is damaged is left out. */
function readMessages(data: unknown): Record<string, MessageRecord> {
  const whole = Object.entries(record(data)).filter(([, message]) => isWhole(message));
  const messages = mapValues(
    Object.fromEntries(whole) as Record<string, MessageRecord>,
    (message) => ({
      ...message,
      msg: readOwnBody(message.msg),
    }),
  );
  return pickBy(messages, ({ msg }) => Object.keys(msg).length > 0);
}

const readPiece = (data: unknown): Piece => {
  const { messageInfo, messageList } = record(data);
  const entries = list(messageList).map((entry) => readEntry(record(entry)));
  return { messageInfo: readMessages(messageInfo), messageList: inOrder(entries) };
};

/** Earlier versions kept all conversations in one value. */
function split(former: unknown): Record<string, unknown> {
  const { messageInfo, messageList } = record(former);
  const messages = record(messageInfo);
  const pieces = Object.entries(record(messageList)).map(([id, window]) => {
    const ids = list(window).map((entry) => text(record(entry).id) ?? '');
    return [id, { messageList: window, messageInfo: pick(messages, ids) }];
  });
  return Object.fromEntries(pieces);
}

/** The conversation of a message, as far as the message tells it. */
function conversationOf({ groupId, fromId, toUid }: MessageRecord): string | undefined {
  if (groupId && groupId !== '0') return groupId;
  return fromId === loginText('uid') ? toUid : fromId;
}

/** The windows' copy in the page database, so that conversations show their last messages at once. */
export function messageSnapshot({ message: state }: Pick<States, 'message'>) {
  const { restore, watch } = watcher();
  /** What was read, and isn't in the store yet. */
  const unmerged = new Map<string, Piece>();
  let restoring = Promise.resolve();

  function isOnServer({ id }: MessageListEntry): boolean {
    const message = state.messageInfo.get(id);
    return message !== undefined && !isOnlyHere(message) && !isLocalTip(message);
  }

  /** The newest messages. What exists here only lies in the outbox, which is always up to date. */
  const newest = (window: MessageWindow): MessageListEntry[] =>
    window
      .filter(isOnServer)
      .slice(-PAGE)
      .map((entry) => omit(entry, ['app_id', 'app_msg_status']));

  /** What came in the meantime is newer than what was stored. */
  function merge(id: string, piece: Piece): void {
    const live = state.messageList.get(id) ?? [];
    if (live.length >= PAGE) return;
    const here = idsOf(live);
    const added = piece.messageList.filter((entry) => {
      const message = piece.messageInfo[entry.id];
      if (!message || here.has(entry.id)) return false;
      if (!state.messageInfo.has(entry.id)) state.messageInfo.set(entry.id, restored(message));
      return true;
    });
    if (added.length > 0) state.messageList.set(id, inOrder([...added, ...live]));
  }

  function mergeNow(id: string): void {
    const piece = unmerged.get(id);
    unmerged.delete(id);
    if (piece) restore(() => merge(id, piece));
  }

  /** A little in each frame, so that nothing that arrives meanwhile has to wait. */
  async function mergeAll(): Promise<void> {
    while (unmerged.size > 0) {
      await frames.do(() => {
        const end = performance.now() + SLICE_MS;
        for (const id of unmerged.keys()) {
          mergeNow(id);
          if (performance.now() > end) return;
        }
      });
    }
  }

  const snapshot = new Snapshot<Piece>({
    prefix: 'message_data_',
    delay: pageDatabase().msgStoreSetDelay,
    labels: ['MsgList&MsgInfo 处理', 'MsgSave 处理'],
    pieceOf(id) {
      const messageList = newest(state.messageList.get(id) ?? []);
      if (messageList.length === 0) return undefined;
      const messages = messageList.map((entry) => {
        const message = state.messageInfo.get(entry.id);
        return [entry.id, message && kept(message)];
      });
      return { messageList, messageInfo: Object.fromEntries(messages) };
    },
    read: readPiece,
    split,
    restore(pieces) {
      for (const [id, piece] of pieces) unmerged.set(id, piece);
      restoring = mergeAll();
    },
  });

  watch(state.messageList, (id) => snapshot.changed(id));
  watch(state.messageInfo, (id) => {
    const message = state.messageInfo.get(id);
    const conversation = message && conversationOf(message);
    if (conversation && state.messageList.has(conversation)) snapshot.changed(conversation);
  });

  return {
    restart(): Promise<void> {
      unmerged.clear();
      return snapshot.restart();
    },
    async ready(): Promise<void> {
      await snapshot.ready();
      await restoring;
    },
    /** Settles when what was stored of one conversation is there. */
    async readyOf(id: string): Promise<void> {
      await snapshot.readyOf(id);
      mergeNow(id);
    },
  };
}
