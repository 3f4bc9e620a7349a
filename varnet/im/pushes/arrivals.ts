import { dropRightWhile } from 'lodash-es';
import ondrel from 'ondrel';
import { kinds } from '../../shared/messages/kinds';
import { loginText, mainState } from '../../shared/page';
import type { MessageRecord, SessionRecord } from '../../shared/types';
import { list, number, record, text } from '../../shared/values/read';
import { store } from '../store';
import { isLater } from '../store/ids';
import { rowWith } from '../store/messages/newest';
import { announce } from './announce';
import { isInView } from './in-view';
import { isSeen } from './road';
import { refreshSenders, senderOf } from './senders';
import { followTips, isTip } from './tips';
import { addToTrain } from './train';

/** What a pull has brought of one conversation. */
export interface Arrival {
  sessionId: string;
  /** Oldest first. */
  messages: readonly MessageRecord[];
  /** Those of `messages` that the user has not heard of. */
  news: readonly MessageRecord[];
  /** Those of `news` that the conversation's unread count lacks. */
  uncounted: readonly MessageRecord[];
  /** The newest message that the unread count covers after this pull. */
  countedId: string;
  /** Whether `messages` continue the loaded list without a gap. */
  follows?: boolean;
}

const ALL_MEMBERS = '0';

/** Why a message concerns the user more than others. */
function meaningOf(message: MessageRecord) {
  const mentioned = list(message.msg.at).map((person) => text(record(person).uid));
  const mentionsMe = mentioned.includes(loginText('uid'));
  return {
    isFollowed: mainState()?.msgTrain.followUsers.has(senderOf(message)) ?? false,
    mentionsMe,
    mentionsAny: mentionsMe || mentioned.includes(ALL_MEMBERS),
  };
}

/** Shows strong notices to the user above the rest of the window, until he answers them. */
function callUser({ id, type }: SessionRecord, news: readonly MessageRecord[]): void {
  for (const message of news) {
    if (message.type !== ondrel.MESSAGE_TYPE_STRONG_NEWS) continue;
    const { receivers } = kinds.strongNotice.read(message.msg);
    if (message.serverId && receivers.some(({ uid }) => uid === loginText('uid'))) {
      void store.action.message.addCallItem2Panel(message.serverId, id, type);
    }
  }
}

/**
 * Notifies the user of messages that he doesn't see. Answers what they change of their
 * conversation.
 */
function unseen(
  session: SessionRecord,
  news: readonly MessageRecord[],
  uncounted: number,
): Partial<SessionRecord> {
  const meant = news.map((message) => ({ message, ...meaningOf(message) }));
  const mention = meant.findLast(({ mentionsAny }) => mentionsAny);
  const isFollowed = meant.some((one) => one.isFollowed);
  // Muted conversations notify only when somebody is mentioned.
  const told = Number(session.isCall) === 1 ? mention?.message : news.at(-1);
  if (told) {
    announce(session, told.msg);
    callUser(session, news);
  }
  return {
    mark: Number(session.mark) + uncounted,
    ...((mention || isFollowed) && {
      flags: { ...session.flags, ...(mention && { at: '1' }), ...(isFollowed && { follow: '1' }) },
    }),
  };
}

/**
 * Counts and announces the messages of others, unless the newest one is the user's own: where he
 * wrote it, he has read theirs.
 */
function marks(session: SessionRecord, { news, uncounted }: Arrival): Partial<SessionRecord> {
  const spoken = dropRightWhile([...news], isTip);
  const last = spoken.at(-1);
  const uid = loginText('uid');
  if (!last || senderOf(last) === uid) return {};
  const ofOthers = spoken.filter((message) => !isTip(message) && senderOf(message) !== uid);
  for (const message of ofOthers) addToTrain(session.title, message, meaningOf(message));
  const unread = ofOthers.filter((message) => !isSeen(message));
  return isInView(session.id) || unread.length === 0
    ? {}
    : unseen(session, unread, uncounted.length);
}

/** Puts what has arrived into the store, and tells the user of it. Runs inside an action. */
export function arrive(arrival: Arrival): void {
  const { sessionId, messages, news, uncounted, countedId, follows } = arrival;
  const known = store.state.session.sessionInfo.get(sessionId);
  // Deleted while the pull ran.
  if (!known) return;
  refreshSenders(messages);
  store.action.message.receive({ sessionId, messages, follows });
  followTips(sessionId, news);

  const session = store.state.session.sessionInfo.get(sessionId) ?? known;
  const newest = messages.at(-1);
  const isNewest = newest?.serverId && !isLater(session.maxServerId, newest.serverId);
  store.action.session.mergeSesInfo(sessionId, {
    ...(isNewest && rowWith(newest)),
    ...(isLater(countedId, session.countedId) && { countedId }),
    ...marks(session, arrival),
  });
  const [first] = uncounted;
  if (first) {
    const isInSight = isInView(sessionId);
    store.action.session.noteArrival(sessionId, { isInSight, time: number(first.time) });
  }
}
