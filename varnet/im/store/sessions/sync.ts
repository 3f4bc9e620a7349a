import { pick, sortBy } from 'lodash-es';
import { action } from 'mobx';
import { isResSuccess } from '../../../shared/answers/answer';
import { freshAnswers, type IsOld } from '../../../shared/answers/fresh-answers';
import { Latest, type StillCounts } from '../../../shared/answers/latest';
import { wait } from '../../../shared/answers/wait';
import { loginText } from '../../../shared/page';
import { getFoldConf } from '../../../shared/records';
import type { SessionRecord } from '../../../shared/types';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { isLater } from '../ids';
import { io } from '../io';
import type { Told, ToldChanges } from '../messages/told-changes';
import type { States } from '../states';
import { askCounted } from './counted';
import { dropEntries, isShown } from './dropped';
import { formatSessionData } from './format';
import { hasMore, type IsTold, type NoticedFields, newerRecords, type Since } from './newer-here';
import { sorted } from './order';
import type { SessionPeers } from './peers';
import { foldedFields, type SessionRecords } from './records';
import type { Removal } from './removal';
import { removedIds } from './removed-ids';
import type { SessionSnapshot } from './snapshot';
import type { ListCursor, SessionListEntry } from './state';
import type { UnreadMarks } from './unread';

interface ListQuery {
  /** The whole list, not only what has changed in it. */
  isIgnoreUc?: boolean;
  /** The user asks for it: whatever was stored here is forgotten once there is a new list. */
  isUserRefresh?: boolean;
}

export interface SessionQuery {
  sessionId: string;
  type?: string;
}

interface SyncParts {
  records: SessionRecords;
  marks: Pick<
    UnreadMarks,
    'isUntold' | 'tellAgain' | 'crossing' | 'whenTold' | 'updateSessionUnreadNum'
  >;
  removing: Removal;
  peers: SessionPeers;
  snapshot: SessionSnapshot;
  messages: Pick<ToldChanges, 'listening'>;
  /** Asks whether the server has a conversation that stays here in any case. */
  check(query: SessionQuery): Promise<void>;
  /** Called when the list is up to date. */
  onListed(): void;
}

/** What was known when the server was asked. */
interface Asked extends Since {
  cursor: ListCursor;
  before: ReadonlyMap<string, SessionRecord>;
  /** Whether a notice has ended a group meanwhile. */
  isEnded: IsOld;
  told: Told;
}

/** What the server answers for a conversation that it doesn't have. */
export const NO_SESSION = '10000027';
const UNKNOWN_TYPE = '0';
const SCENE = 'sessionList_ferrow';
const PAGE = 2000;
const QUIET_MS = 1000;

/** How much is unread, and up to which message that is told. */
const COUNT = ['mark', 'flags', 'countedId'] as const;

/** Keeps the list of conversations in step with the server. */
export function listSync(
  { session: state, message }: Pick<States, 'session' | 'message'>,
  { records, marks, removing, peers, snapshot, messages, check, onListed }: SyncParts,
) {
  const newerHere = newerRecords({ session: state, message }, marks);
  const answers = new Latest(() => loginText('uid'));
  /**
   * Groups that ended before they were listed here. Answers that are still on their way may contain
   * them.
   */
  const ended = freshAnswers();
  /**
   * Notices by conversation and field. The values alone can't tell: after pinning and unpinning,
   * they are as before.
   */
  const notices = freshAnswers();

  function listening(): IsTold {
    const isOld = notices.since();
    return (id, field = '') => isOld(`${id} ${field}`);
  }

  /** Whether the user has removed a conversation since the server was asked, and nobody has written since. */
  const isRemoved = ({ id, maxServerId }: SessionRecord, before: SessionRecord | undefined) =>
    before !== undefined && !state.sessionInfo.has(id) && !isLater(maxServerId, before.maxServerId);

  /**
   * Reports the unread messages again: an earlier report has crossed with the answer, and taken
   * them out of the server's count.
   */
  function tellCount(id: string): void {
    const type = state.sessionInfo.get(id)?.type;
    marks.updateSessionUnreadNum({ id, type, dontUpdate: true });
  }

  let running: Promise<unknown> = Promise.resolve();

  function cursorFor({ isIgnoreUc }: ListQuery): ListCursor {
    const { cli_conversation_uc, cli_max_msg_id } = state.sesListUc;
    const isPartial = !isIgnoreUc && state.sessionList.length > 0;
    return isPartial && cli_conversation_uc && cli_max_msg_id
      ? { cli_conversation_uc, cli_max_msg_id }
      : {};
  }

  /** Answers which conversations have more messages than were known. */
  const take = action((answer: Rec, asked: Asked): Set<string> => {
    const { cursor, before, isEnded, isTold, told } = asked;
    const isPartial = cursor.cli_conversation_uc !== undefined;
    const cli_conversation_uc = text(answer.srv_sesion_uc) ?? '';
    const cli_max_msg_id = text(answer.srv_max_msg_id) ?? '';
    state.sesListUc = { cli_conversation_uc, cli_max_msg_id };

    const fold = getFoldConf();
    const received = new Map<string, SessionRecord>();
    const unread = new Set<string>();
    const overtaken: SessionRecord[] = [];
    for (const entry of list(answer.msg_conversation_info).map(record)) {
      peers.learn(entry);
      const session = formatSessionData(state, entry, told);
      if (isEnded(session.id) || isRemoved(session, before.get(session.id))) continue;
      if (hasMore(session, state.sessionInfo.get(session.id))) unread.add(session.id);
      if (!state.sessionInfo.has(session.id) && isTold(session.id)) overtaken.push(session);
      received.set(session.id, {
        ...session,
        ...foldedFields(session, fold),
        ...newerHere(session, asked, before.get(session.id)),
      });
    }
    const entries = Array.from(received.values(), ({ id, topTime, updateTime, sortWeight }) => ({
      id,
      topTime,
      updateTime,
      sortWeight: Math.max(Number(updateTime) || 0, sortWeight),
    }));
    const others = state.sessionList.filter(
      ({ id }) =>
        !received.has(id) && (isPartial || removing.staysHere(id, { session: before.get(id) })),
    );
    removedIds.drop(received);
    for (const id of received.keys()) removing.isBack(id);
    if (isPartial) state.sessionInfo.merge(received);
    else {
      const kept = others.flatMap(({ id }) => state.sessionInfo.get(id) ?? []);
      state.sessionInfo.replace(
        new Map([...kept.map((one) => [one.id, one] as const), ...received]),
      );
      askAgain(kept);
    }
    askAgain(overtaken);
    // Of those that were written to in the same second, the one with the newest message comes first.
    const newestOf = ({ id }: SessionListEntry) =>
      -BigInt(state.sessionInfo.get(id)?.maxServerId || 0);
    state.sessionList = sorted(sortBy([...others, ...entries], newestOf));
    return unread;
  });

  async function ask(query: ListQuery): Promise<Rec> {
    await snapshot.ready();
    const counts = answers.join();
    const cursor = cursorFor(query);
    const before = new Map(state.sessionInfo);
    const hasCrossed = marks.crossing();
    const isEnded = ended.since();
    const isTold = listening();
    const kept: SessionRecord[] = [];
    const filterFun = action((entries: Rec[]) => {
      if (!counts()) return;
      dropEntries(entries, (id, isLeft) => {
        removing.removeElsewhere(id, { session: before.get(id) }, isLeft);
        const session = state.sessionInfo.get(id);
        if (session) kept.push(session);
      });
    });
    const { answer, told } = await messages.listening(
      (): Promise<Rec> =>
        io().sessionList.GoSyncSessionList({
          ...cursor,
          sceneName: SCENE,
          limit: PAGE,
          filterFun,
        }),
    );
    if (!isResSuccess(answer) || !counts()) return answer;
    if (cursor.cli_conversation_uc !== undefined) askAgain(kept);
    const isAnew = query.isIgnoreUc === true && query.isUserRefresh === true;
    if (isAnew) {
      removedIds.set([]);
      void snapshot.remove();
    }
    const isTaken = isAnew || list(answer.msg_conversation_info).length > 0;
    const unread = isTaken
      ? take(answer, { cursor, before, hasCrossed, isEnded, isTold, told })
      : undefined;
    marks.tellAgain((id) => unread?.has(id) ?? false);
    for (const id of unread ?? []) if (hasCrossed(id)) tellCount(id);
    if (isTaken) onListed();
    return answer;
  }

  /**
   * Asks for conversations that stay here though the list lacks them. If the server has none, the
   * local count stays.
   */
  function askAgain(kept: readonly SessionRecord[]): void {
    for (const { id, isLocalSes } of kept) if (!isLocalSes) void check({ sessionId: id });
  }

  /** One after the other: an older answer must not write over a newer one. */
  function getSessionList(query: ListQuery = {}): Promise<Rec> {
    const answer = running.then(() => ask(query));
    running = answer.catch(() => undefined);
    return answer;
  }

  /** A new person wrote faster than the server could count. Asks for the count again once he pauses. */
  async function countWhenQuiet(id: string, counts: StillCounts): Promise<void> {
    const newest = () => state.sessionInfo.get(id)?.maxServerId;
    let before: string | undefined;
    while (before !== newest()) {
      before = newest();
      await wait(QUIET_MS);
      if (!counts()) return;
    }
    if (before !== undefined) void check({ sessionId: id });
  }

  let requests = 0;
  /** By conversation, the newest request that was answered: what an older one brings is out of date. */
  const answered = new Map<string, number>();

  /** Answers as `GoSyncSession` does, and with `NO_SESSION` for what the server says is none. */
  async function getOnlySession({ sessionId }: SessionQuery): Promise<Rec> {
    const counts = answers.join();
    const before = state.sessionInfo.get(sessionId);
    const hasCrossed = marks.crossing();
    const isEnded = ended.since();
    const isTold = listening();
    const knownId = () => state.sessionInfo.get(sessionId)?.maxServerId;
    requests += 1;
    const request = requests;
    const asked = await messages.listening(() => askCounted(sessionId, knownId));
    const { answer, isCounted } = asked.answer;
    if ((answered.get(sessionId) ?? 0) > request) return answer;
    if (isResSuccess(answer) || isResSuccess(answer, NO_SESSION)) answered.set(sessionId, request);
    const entry = record(answer.datas);
    const type = text(entry.conversation_type);
    if (type && type !== UNKNOWN_TYPE && isShown(entry) && !isEnded(sessionId)) {
      removing.isBack(sessionId);
      peers.note(entry);
      const session = formatSessionData(state, entry, asked.told);
      if (!counts() || isRemoved(session, before)) return answer;
      const known = state.sessionInfo.get(sessionId);
      const isMore = isCounted && hasMore(session, known);
      records.upsert(sessionId, {
        ...session,
        ...newerHere(session, { hasCrossed, isTold }, before),
        ...(!isCounted && known && pick(known, COUNT)),
      });
      if (!known && isTold(sessionId)) void check({ sessionId });
      if (!known && !isCounted) void countWhenQuiet(sessionId, counts);
      if (!hasCrossed(sessionId)) return answer;
      if (isMore) tellCount(sessionId);
      // The other device may have read it before or after this report: only the next answer tells.
      else if (known && known.mark !== session.mark) {
        void marks.whenTold(sessionId).then(() => check({ sessionId }));
      }
      return answer;
    }
    // Without the server's answer, it's unknown whether there is a conversation.
    if (!isResSuccess(answer)) return answer;
    return {
      ...answer,
      err_code: NO_SESSION,
      res: { ...record(answer.res), err_code: NO_SESSION },
    };
  }

  return {
    getSessionList: action('获取会话列表', getSessionList),
    getOnlySession: action('获取单个会话', getOnlySession),
    /** Applies a notice about a conversation, also to one that is still on its way. */
    takeNotice(id: string, fields: NoticedFields): void {
      notices.onNews(['', ...Object.keys(fields)].map((field) => `${id} ${field}`));
      records.mergeSesInfo(id, fields);
    },
    listening,
    /** A notice has ended a group that has no conversation here. */
    noteEnd: (id: string): void => ended.onNews(id),
    /** Settles when no list is on its way. */
    whenListed: async (): Promise<void> => void (await running),
  };
}

export type ListSync = ReturnType<typeof listSync>;
