import { loginText } from '../../shared/page';
import type { MessageRecord } from '../../shared/types';
import type { Rec } from '../../shared/values/read';
import { store } from '../store';
import { before, isLater, latest } from '../store/ids';
import { NEWER, OLDER } from '../store/messages/pull-ranges';
import type { PullOptions } from '../store/messages/pulls';
import { messagesOf } from '../store/messages/received';
import type { Arrival } from './arrivals';
import { senderOf } from './senders';
import { isTip } from './tips';

const LIMIT = 200;

const idOf = ({ serverId = '' }: MessageRecord): string => serverId;
const newestOf = (ids: Iterable<string>): string => [...ids].reduce(latest, '0');
const oldestOf = (ids: Iterable<string>): string =>
  [...ids].reduce((id, other) => (isLater(id, other) ? other : id));

const isHere = (id: string): boolean => {
  const { messageInfo, delMsgIds } = store.state.message;
  return messageInfo.has(id) || delMsgIds.has(id);
};

/**
 * Whether the user has already seen the message: the first page of an open conversation may be
 * faster than the message's own pull.
 */
export const isSeen = (message: MessageRecord): boolean =>
  store.state.message.messageInfo.get(idOf(message))?.isReadByUI === true;

/** The own messages that this client has sent are no news, also while their answers are on the way. */
function isSentHere(message: MessageRecord): boolean {
  if (senderOf(message) !== loginText('uid')) return false;
  const { clientId = '' } = message;
  return store.action.message.isSentHere(clientId) || isHere(idOf(message)) || isHere(clientId);
}

/**
 * The announced messages of one conversation that are still to be fetched. The cursor is the
 * conversation's `countedId`: up to there, messages arrived without a gap or were counted by the
 * list's sync.
 */
export class Road {
  /** Ids of announced messages that haven't arrived yet. */
  readonly #waiting = new Set<string>();
  /** Those of `#waiting` that were announced after newer messages had arrived. */
  readonly #late = new Set<string>();
  /** The newest message that a pull of newer ones has brought. */
  #reached = '0';
  /**
   * When the last message was announced, apart from those that the user has removed with the
   * conversation.
   */
  heardAt = 0;

  constructor(
    readonly sessionId: string,
    readonly type: string,
  ) {}

  get isDone(): boolean {
    return this.#waiting.size === 0;
  }

  get cursor(): string {
    return store.state.session.sessionInfo.get(this.sessionId)?.countedId ?? '0';
  }

  /** Ignores announcements that come twice, or after the pull that brought their message. */
  announce(id: string): void {
    const isCounted = !isLater(id, this.cursor);
    if (isCounted && (isHere(id) || this.#isPast(id))) return;
    this.#waiting.add(id);
    if (!store.action.session.wentWith(this.sessionId, id)) this.heardAt = performance.now();
    if (!isLater(id, this.#reached)) this.#late.add(id);
  }

  /** Whether the next messages would leave a gap in the open conversation. */
  get isApart(): boolean {
    const isOpen = this.sessionId === store.state.session.current;
    return isOpen && Number(this.cursor) > 0 && !this.#reaches(this.cursor);
  }

  /** Gives up on what the server announces and doesn't have. */
  forget(): void {
    this.#waiting.clear();
    this.#late.clear();
  }

  nextPull(): PullOptions {
    const { type, cursor, sessionId: fromId } = this;
    const newest = newestOf(this.#waiting);
    // The list's sync has counted these messages already. Only the loaded list lacks them: the
    // newest page is enough.
    if (!isLater(newest, cursor)) return { type, fromId, pullType: OLDER, end: -1 };
    const { maxServerId = '0' } = store.state.session.sessionInfo.get(fromId) ?? {};
    const oldest = oldestOf(this.#waiting);
    // Without a cursor, the pull starts behind what the user himself has written here, or at the
    // oldest announced message.
    const first =
      Number(maxServerId) && isLater(oldest, maxServerId) ? maxServerId : before(oldest);
    return {
      type,
      fromId,
      pullType: NEWER,
      limit: LIMIT,
      start: Number(cursor) ? cursor : first,
      end: latest(newest, maxServerId),
    };
  }

  /**
   * Finds out which messages of an answer are news, which are uncounted, and how far the cursor
   * moves.
   */
  take({ pullType, start }: PullOptions, answer: Rec): Arrival {
    const { cursor, sessionId } = this;
    const isForward = pullType === NEWER;
    const messages = messagesOf(answer).filter((message) => idOf(message) !== start);
    // A late message is uncounted, unless the cursor is past `#reached`: then the list's sync has
    // counted it.
    const isUncounted = (id: string) =>
      isLater(id, cursor) || (this.#late.has(id) && !isLater(cursor, this.#reached));
    // The newest page may hold messages beyond the cursor. The next pull counts them, with all
    // before them.
    const isReached = (id: string): boolean => isForward || !isLater(id, cursor);
    const news = messages.filter((message) => {
      const id = idOf(message);
      const isNew = this.#waiting.has(id) || (isForward && isLater(id, cursor));
      return isNew && isReached(id) && !isSentHere(message);
    });
    // The user's own messages and tips never count as unread.
    const uncounted = news.filter(
      (message) =>
        isUncounted(idOf(message)) &&
        senderOf(message) !== loginText('uid') &&
        !isTip(message) &&
        !isSeen(message),
    );
    const newest = newestOf(messages.map(idOf));
    const arrival = { sessionId, messages, news, uncounted };
    const follows = this.#reaches(String(start));
    this.#settle(messages.map(idOf).filter(isReached), isForward);
    if (!isForward) return { ...arrival, countedId: cursor };
    this.#reached = latest(this.#reached, newest);
    return { ...arrival, follows, countedId: latest(cursor, newest) };
  }

  #settle(ids: readonly string[], isForward: boolean): void {
    for (const id of ids) this.#drop(id);
    if (isForward || ids.length === 0) return;
    // Messages older than the newest page need no pull: the user loads them by scrolling back.
    const oldest = oldestOf(ids);
    for (const id of this.#waiting) if (isLater(oldest, id)) this.#drop(id);
  }

  #drop(id: string): void {
    this.#waiting.delete(id);
    this.#late.delete(id);
  }

  /** Whether the messages after this one continue the loaded list without a gap. */
  #reaches(id: string): boolean {
    return !store.state.message.messageList.get(this.sessionId)?.length || isHere(id);
  }

  /** Whether a message came this way and has left the window, because newer ones followed. */
  #isPast(id: string): boolean {
    if (isLater(id, this.#reached)) return false;
    const { isErrMsg } = store.action.message;
    const window = store.state.message.messageList.get(this.sessionId);
    const oldest = window?.find((entry) => !isErrMsg(entry));
    return !oldest || isLater(oldest.id, id);
  }
}
