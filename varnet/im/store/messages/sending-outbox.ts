import { sumBy } from 'lodash-es';
import { readOwnBody } from '../../../shared/messages/body';
import { watcher } from '../../../shared/page-db/records';
import { Snapshot } from '../../../shared/page-db/snapshot';
import type { MessageRecord } from '../../../shared/types';
import { record, text } from '../../../shared/values/read';
import type { States } from '../states';
import { isLocalTip, isOnlyHere } from './records';
import type { MessageListEntry } from './state';
import { inOrder } from './window';

/**
 * What exists only here, with its place: a message that the server hasn't taken, or a tip of this
 * client.
 */
interface Letter {
  sessionId: string;
  entry: MessageListEntry;
  message: MessageRecord;
}

/** A larger file isn't copied for the case of a crash: the user finds the message, and picks it again. */
const MOST_BYTES = 100_000_000;

const isLocal = (message: MessageRecord | undefined): boolean =>
  isOnlyHere(message) || isLocalTip(message);

const filesOf = ({ file, msg }: MessageRecord): File[] =>
  [file, ...(msg.client_dt ?? []).map((item) => item?.file)].filter((one) => one instanceof File);

function withoutFiles(message: MessageRecord): MessageRecord {
  const items = message.msg.client_dt?.map((item) => item && { ...item, file: undefined });
  return { ...message, file: null, msg: { ...message.msg, client_dt: items } };
}

/**
 * A message that was on its way when the page ended has failed, and the user can send it again.
 * Tips stay as they are.
 */
function failed(message: MessageRecord): MessageRecord {
  if (isLocalTip(message)) return message;
  const hasFiles = filesOf(message).length > 0;
  return {
    ...message,
    sendLoading: false,
    uploadLoading: false,
    progressBar: 0,
    readProgress: 0,
    sendError: !hasFiles,
    uploadError: hasFiles,
  };
}

function readLetter(data: unknown): Letter | undefined {
  const { sessionId, entry, message } = record(data);
  const [conversation, id] = [text(sessionId), text(record(entry).id)];
  const msg = readOwnBody(record(message).msg);
  if (!conversation || !id || Object.keys(msg).length === 0) return undefined;
  // Stored letters were this store's own. What is damaged further down fails here, and costs no other letter.
  const letter = data as Letter;
  return { ...letter, message: failed({ ...letter.message, msg }) };
}

/**
 * Keeps what the user has written and the server hasn't taken: on the disk at once, and whatever the user
 * wants of offline data, so that no crash loses it. It sees by itself what is written and what has arrived.
 */
export function outbox({ message: state }: Pick<States, 'message'>) {
  const { restore, watch } = watcher();
  /** What lies on the disk of each message, or is on its way there. */
  const kept = new Map<string, MessageRecord>();
  const withoutTheirFiles = new Set<string>();
  let user = {};

  const letters = new Snapshot<Letter>({
    prefix: 'unsent_data_',
    delay: 1000,
    always: true,
    pieceOf(id) {
      const message = state.messageInfo.get(id);
      // In a message that was written here, `toUid` is the conversation.
      const sessionId = message?.toUid ?? '';
      const entry = state.messageList.get(sessionId)?.find((one) => one.id === id);
      if (!message || !entry || !isLocal(message)) return undefined;
      const isLight = sumBy(filesOf(message), 'size') <= MOST_BYTES;
      const isWhole = isLight && !withoutTheirFiles.has(id);
      return { sessionId, entry, message: isWhole ? message : withoutFiles(message) };
    },
    read: readLetter,
    restore: (found) =>
      restore(() => {
        for (const [id, { sessionId, entry, message }] of found) {
          if (state.messageInfo.has(id)) continue;
          kept.set(id, message);
          state.messageInfo.set(id, message);
          // Puts the message behind the others, even those of the same second.
          const window = state.messageList.get(sessionId) ?? [];
          state.messageList.set(sessionId, inOrder([...window, entry]));
        }
      }),
  });

  async function write(id: string): Promise<void> {
    const isKept = await letters.writeNow(id);
    if (isKept || !kept.has(id) || withoutTheirFiles.has(id)) return;
    // A file may have gone, or the disk may be full: the text at least is kept.
    withoutTheirFiles.add(id);
    await letters.writeNow(id);
  }

  watch(state.messageInfo, (id) => {
    const before = kept.get(id);
    const now = state.messageInfo.get(id);
    const isOurs = isLocal(now);
    if (!before && !isOurs) return;
    if (isOurs && now && before?.msg === now.msg && before.file === now.file) return;
    if (now && isOurs) kept.set(id, now);
    else kept.delete(id);
    // The entry is written in the same action, after this watcher runs.
    const owner = user;
    queueMicrotask(() => {
      if (owner === user) void write(id);
    });
  });

  return {
    /** The store was emptied, perhaps for another user. */
    restart(): Promise<void> {
      user = {};
      kept.clear();
      withoutTheirFiles.clear();
      return letters.restart();
    },
    ready: (): Promise<void> => letters.ready(),
  };
}
