import ondrel from 'ondrel';
import { isResSuccess } from '../../../shared/answers/answer';
import { fromHere } from '../../../shared/answers/here';
import { Latest, type StillCounts } from '../../../shared/answers/latest';
import { loginText } from '../../../shared/page';
import type { Rec } from '../../../shared/values/read';
import type { AppActions } from '../apps';
import { askTwice } from '../ask-twice';
import { isLater } from '../ids';
import { io } from '../io';
import type { SessionRecords } from '../sessions/records';
import type { States } from '../states';
import { type ChannelFilters, channelFields } from './channels';
import type { HistoryMode, MessageHistory } from './history';
import { rowWith } from './newest';
import { NEWER, NEWEST, OLDER, type Range, rangeOf } from './pull-ranges';
import { messagesOf, type receiving } from './received';
import { isLocalTip, isOnlyHere } from './records';
import type { ChannelEntry } from './state';
import { type ToldChanges, withTold } from './told-changes';
import { type GivenEntry, OPEN_LIMIT, PAGE } from './window';

/** What a pull is for. */
const FIRST_PAGE = 1;
const HISTORY = 2;

export interface PullOptions extends Partial<Range> {
  /** The type of the conversation. */
  type: string;
  /** The conversation. */
  fromId: string;
  limit?: number;
  timeType?: number;
}

type PullAnswer = Rec & { _msgList?: GivenEntry[] };

interface PullParts {
  app: Pick<AppActions, 'getAppInfo'>;
  channels: Pick<ChannelFilters, 'initAppSortTree'>;
  sessions: SessionRecords;
  history: MessageHistory;
  receive: ReturnType<typeof receiving>;
  changes: ToldChanges;
  /** Settles when what is stored of a conversation was read: what comes from the server then wins. */
  idxDbReady(id: string): Promise<void>;
}

const OPEN_ENDS: Readonly<Record<string, string>> = { '-1': '', 0: '1' };

interface Place {
  msgId: string;
  sesId: string;
  sesType: string;
  /** Whether the caller still wants the page; by default as long as the user stays. */
  isWanted?: StillCounts;
}

/** Fetches messages from the server. */
export function messagePulls(
  { session, message }: Pick<States, 'session' | 'message'>,
  { app, channels, sessions, history, receive, changes, idxDbReady }: PullParts,
) {
  const answers = new Latest(() => loginText('uid'));
  const firstPages = new Map<string, Promise<PullAnswer>>();

  function request({ type, limit = PAGE, pullType = OLDER, start = 0, end = 0 }: PullOptions) {
    const range = rangeOf[type]?.({ pullType, start, end });
    return {
      sync_type: pullType,
      srv_msg_id_start: range?.start,
      srv_msg_id_end: range?.end,
      limit,
    };
  }

  const getSingleMessage = (options: PullOptions): Promise<Rec> =>
    io().single.GoSyncMsg({ from_uid: options.fromId, ...request(options) });
  const getGroupMessage = (options: PullOptions): Promise<Rec> =>
    io().group.GoSyncMsg({ group_id: options.fromId, ...request(options) });
  /** Channels have a service of their own, which filters. It writes open ends in its own way. */
  async function getChannelMessage(
    options: PullOptions,
    tree: readonly ChannelEntry[],
  ): Promise<Rec> {
    const { appIndex, configIndex } = message;
    const { srv_msg_id_start: start, srv_msg_id_end: end, ...range } = request(options);
    const answer = await io().application.GoSyncMsgWeb({
      ...range,
      srv_msg_id_start: Number(start) === 0 ? '' : start,
      srv_msg_id_end: OPEN_ENDS[String(end)] ?? end,
      ...channelFields(tree, message),
    });
    // If the user has chosen another filter meanwhile, the answer is dropped.
    const isWanted = message.appIndex === appIndex && message.configIndex === configIndex;
    return isWanted ? answer : {};
  }
  async function getAppMessage(options: PullOptions): Promise<Rec> {
    const info = await app.getAppInfo(options.fromId);
    const tree =
      info.name === undefined
        ? undefined
        : (message.appSortAppTree.get(info.id) ?? channels.initAppSortTree({ ...info }));
    if (tree) return getChannelMessage(options, tree);
    return io().application.GoSyncMsg({ from_app_id: options.fromId, ...request(options) });
  }

  const pullOf: Readonly<Record<string, (options: PullOptions) => Promise<Rec>>> = {
    [ondrel.CONVERSATION_TYPE_SINGLE]: getSingleMessage,
    [ondrel.CONVERSATION_TYPE_GROUP]: getGroupMessage,
    [ondrel.CONVERSATION_TYPE_APP]: getAppMessage,
  };

  /** Fetches messages without storing them; nobody needs the answer when another user is here by then. */
  async function fetchMessages(options: PullOptions): Promise<Rec | undefined> {
    const counts = answers.join();
    const pull = pullOf[options.type];
    if (!pull) throw new Error(`There are no messages in conversations of type ${options.type}`);
    const { answer, told } = await changes.listening(() =>
      Promise.all([askTwice(() => pull(options)), idxDbReady(options.fromId)]),
    );
    return counts() ? withTold(answer[0], told) : undefined;
  }

  async function getMessage(options: PullOptions): Promise<PullAnswer> {
    const answer = await fetchMessages(options);
    if (!answer || !isResSuccess(answer)) return answer ?? {};
    const _msgList = receive({
      sessionId: options.fromId,
      messages: messagesOf(answer),
      isHistory: options.timeType === HISTORY,
    });
    return { ...answer, _msgList };
  }

  /**
   * Names a person whom the server has listed without a name after what his own messages say, until
   * the server tells who he is.
   */
  function repairSingleInfo(id: string, type: string, answer: Rec): void {
    if (type !== ondrel.CONVERSATION_TYPE_SINGLE) return;
    const known = session.sessionInfo.get(id);
    if (!known || known.title) return;
    const received = messagesOf(answer).find(
      ({ fromId, msg }) => fromId === id && msg.u?.uid === id,
    );
    const { a: avatar = '', cid: host_cid = '', n: title } = received?.msg.u ?? {};
    if (title) sessions.mergeSesInfo(id, { avatar, host_cid, title });
  }

  /**
   * Updates the conversation's row by a first page: it may be faster than the pull of an announced
   * message, which then is no news any more.
   */
  function showNewest(id: string): void {
    const known = session.sessionInfo.get(id);
    const newest = message.messageInfo.get(message.messageList.get(id)?.at(-1)?.id ?? '');
    if (!known || !newest || isOnlyHere(newest) || isLocalTip(newest)) return;
    if (isLater(newest.serverId, known.maxServerId)) sessions.mergeSesInfo(id, rowWith(newest));
  }

  async function firstPage(id: string, type: string, byReconnect = false): Promise<PullAnswer> {
    // Any message that is shown may have been changed or recalled while nobody heard of it.
    const isLong = (message.messageList.get(id)?.length ?? 0) > PAGE;
    const limit = byReconnect && isLong ? OPEN_LIMIT : PAGE;
    const answer = await getMessage({ type, fromId: id, ...NEWEST, limit, timeType: FIRST_PAGE });
    repairSingleInfo(id, type, answer);
    showNewest(id);
    return answer;
  }

  /**
   * Fetches the newest page. Callers share a request that is on its way, except after a broken
   * link: that one may never be answered.
   */
  function getFirstPageMsgs(asked: {
    id: string;
    type: string;
    byReconnect?: boolean;
  }): Promise<PullAnswer> {
    const { id, type, byReconnect } = asked;
    const key = `${loginText('uid')} ${type} ${id}`;
    const running = firstPages.get(key);
    if (running && !byReconnect) return running;
    const page = firstPage(id, type, byReconnect).finally(() => {
      if (firstPages.get(key) === page) firstPages.delete(key);
    });
    firstPages.set(key, page);
    return page;
  }

  /** Nothing when the server didn't answer. */
  async function historyPage({ msgId, sesId, sesType }: Place, pullType: number) {
    const options = { type: sesType, fromId: sesId, pullType, start: msgId, end: 0 };
    const { _msgList } = await getMessage({ ...options, timeType: HISTORY });
    return _msgList;
  }

  const joinPage = (pullType: number, mode: HistoryMode) => async (place: Place) => {
    const { sesId, msgId, isWanted: isStillHere = fromHere() } = place;
    const page = await historyPage(place, pullType);
    const isWanted = isStillHere() && history.holds(sesId, msgId);
    if (page?.length) history.setHistoryMsgsList(page, mode, { sesId, isWanted });
    else if (page && pullType === OLDER && isWanted) history.endHistory(place);
    return page ?? [];
  };

  return {
    fetchMessages,
    getMessage,
    getFirstPageMsgs,
    repairSingleInfo,
    getSingleMessage,
    getGroupMessage,
    getAppMessage,
    getHistoryMsgsPrevPage: joinPage(OLDER, 'unshift'),
    getHistoryMsgsNextPage: joinPage(NEWER, 'push'),

    /** The messages around one. Nothing when the server didn't answer: then the list stays as it is. */
    async getHistoryMsgsFirstPage(place: Place): Promise<GivenEntry[] | undefined> {
      const { sesId, isWanted = fromHere() } = place;
      const older = await historyPage(place, OLDER);
      const newer = older && isWanted() ? await historyPage(place, NEWER) : [];
      if (!older || !newer) return undefined;
      const page = [...older, ...newer];
      history.setHistoryMsgsList(page, 'update', { sesId, isWanted: isWanted() });
      return page;
    },
  };
}

export type MessagePulls = ReturnType<typeof messagePulls>;
