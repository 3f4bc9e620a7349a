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

/** The first page of an open conversation may bring messages before their own pull does. */
export const isSeen = (message: MessageRecord): boolean =>
  store.state.message.messageInfo.get(idOf(message))?.isReadByUI === true;

/** The own messages that this client has sent are no news, also while their answers are on the way. */
function isSentHere(message: MessageRecord): boolean {
  if (senderOf(message) !== loginText('uid')) return false;
  const { clientId = '' } = message;
  return store.action.message.isSentHere(clientId) || isHere(idOf(message)) || isHere(clientId);
}

/**
 * What is on its way in one conversation. Its cursor, the conversation's `countedId`, only moves over
 * what arrived without a gap; what the list's sync has counted lies behind it too.
 */
export class Road {
  /** Announced, and not here yet. */
  readonly #waiting = new Set<string>();
  /** Those of them that were announced only when newer ones had come. */
  readonly #late = new Set<string>();
  /** The newest message that came this way. */
  #reached = '0';
  /** When the last message was announced that the user hasn't removed with its conversation. */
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

  /** Announcements come twice, or after the pull that brought their message. */
  announce(id: string): void {
    const isCounted = !isLater(id, this.cursor);
    if (isCounted && (isHere(id) || this.#isPast(id))) return;
    this.#waiting.add(id);
    if (!store.action.session.wentWith(this.sessionId, id)) this.heardAt = performance.now();
    if (!isLater(id, this.#reached)) this.#late.add(id);
  }

  /** Whether what comes next would leave a gap before the eyes of the user. */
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
    // The list's sync was faster and has counted it. Only the window lacks it.
    if (!isLater(newest, cursor)) return { type, fromId, pullType: OLDER, end: -1 };
    const { maxServerId = '0' } = store.state.session.sessionInfo.get(fromId) ?? {};
    const oldest = oldestOf(this.#waiting);
    // In a conversation that began here, the first answer follows what the user has written.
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

  /** What an answer means for the conversation. */
  take({ pullType, start }: PullOptions, answer: Rec): Arrival {
    const { cursor, sessionId } = this;
    const isForward = pullType === NEWER;
    const messages = messagesOf(answer).filter((message) => idOf(message) !== start);
    // Beyond what came this way, the list's sync has counted.
    const isUncounted = (id: string) =>
      isLater(id, cursor) || (this.#late.has(id) && !isLater(cursor, this.#reached));
    // The newest page may hold some beyond the cursor. The next pull counts those, with all before them.
    const isReached = (id: string): boolean => isForward || !isLater(id, cursor);
    const news = messages.filter((message) => {
      const id = idOf(message);
      const isNew = this.#waiting.has(id) || (isForward && isLater(id, cursor));
      return isNew && isReached(id) && !isSentHere(message);
    });
    // The user's own don't count, wherever he has written them, and tips neither: alone or among others.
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
    // Of what lies before the newest page, the history shows more.
    const oldest = oldestOf(ids);
    for (const id of this.#waiting) if (isLater(oldest, id)) this.#drop(id);
  }

  #drop(id: string): void {
    this.#waiting.delete(id);
    this.#late.delete(id);
  }

  /** Whether nothing is missing between the window and what comes after a message. */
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
