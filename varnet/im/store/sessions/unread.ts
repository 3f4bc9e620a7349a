import { sumBy } from 'lodash-es';
import { action } from 'mobx';
import { codeOf } from '../../../shared/answers/answer';
import { mainAction, mainIo } from '../../../shared/page';
import { getCurrTs } from '../../../shared/shared-utils';
import type { SessionFlags } from '../../../shared/types';
import { io } from '../io';
import type { States } from '../states';
import type { SessionRecords } from './records';
import type { TrainLights } from './train-lights';

interface UnreadReport {
  id: string;
  type?: string;
  num?: number;
  /** Whether only the server is told, and the store stays as it is. */
  dontUpdate?: boolean;
}

interface Report {
  type?: string;
  num: number;
  /** By how many seconds the clock here may be behind the server's. */
  lag: number;
}

const REPORT_DELAY = 300;
/** The clock here is set by the login's answer, which may have been slow by this much. */
const LONGEST_LAG = 8;

type Clearable = 'at' | 'follow' | 'emoji';
const CALLS: readonly Clearable[] = ['at', 'follow', 'emoji'];
/** As the server writes them. */
const BITS: Readonly<Record<Clearable, number>> = { at: 1, follow: 4, emoji: 16 };

/** The flags without those named, and which of them were set. */
export function clearedFlags(flags: Partial<SessionFlags> = {}, names: readonly Clearable[]) {
  const cleared = names.filter((name) => Number(flags[name]) === 1);
  const off = Object.fromEntries(cleared.map((name) => [name, '0']));
  return { cleared, flags: { at: 0, audio: 0, follow: 0, emoji: 0, ...flags, ...off } };
}

/** How many messages of a conversation wait, and whether one of them is meant for the user. */
export function unreadMarks(
  { session: state }: Pick<States, 'session'>,
  records: SessionRecords,
  lights: TrainLights,
) {
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  /** Reports that the server hasn't confirmed yet. */
  const untold = new Map<string, Report>();
  /**
   * Conversations with messages that the user has seen on the screen, but that the server still
   * counts as unread.
   */
  const seenOnly = new Set<string>();
  /** Until when a message may have crossed with the last report; without end while that is on its way. */
  const crossings = new Map<string, { until: number; lag: number }>();
  /** Which of all answered reports was the last of a conversation. */
  const answered = new Map<string, number>();
  let reports = 0;
  const onTheirWay = new Map<string, Promise<unknown>>();

  async function send(id: string, told: Report): Promise<void> {
    timers.delete(id);
    // Without a line, the report would wait, and then also mark messages as read that have come
    // meanwhile.
    if (!mainIo()?.login.isLoggedOn) return;
    const { lag } = told;
    crossings.set(id, { until: Number.POSITIVE_INFINITY, lag });
    const { mark = 0, flags } = state.sessionInfo.get(id) ?? {};
    const request = io().sessionList.GoUpdateSession({
      conversation_id: id,
      conversation_type: told.type,
      // Others may have written since, and mentioned the user.
      unread_msg_num: Math.max(told.num, mark),
      explicit_flag: sumBy(CALLS, (name) => (Number(flags?.[name]) === 1 ? BITS[name] : 0)),
    });
    onTheirWay.set(id, request);
    const answer = await request;
    if (onTheirWay.get(id) === request) onTheirWay.delete(id);
    crossings.set(id, { until: getCurrTs() + lag, lag });
    reports += 1;
    answered.set(id, reports);
    if (untold.get(id) === told && codeOf(answer) >= 0) untold.delete(id);
  }

  /**
   * Reports how much is unread, for the user's other devices. Of a quick series only the last
   * report is sent.
   */
  function report(id: string, type: string | undefined, num: number, lag = LONGEST_LAG): void {
    const told = { type, num, lag };
    untold.set(id, told);
    seenOnly.delete(id);
    clearTimeout(timers.get(id));
    timers.set(
      id,
      setTimeout(() => void send(id, told), REPORT_DELAY),
    );
  }

  function updateSessionUnreadNum({ id, type, num = 0, dontUpdate }: UnreadReport): void {
    if (!dontUpdate) {
      // The report takes the flags back for all devices.
      const { cleared, flags } = clearedFlags(state.sessionInfo.get(id)?.flags, CALLS);
      records.mergeSesInfo(id, { mark: num, ...(cleared.length > 0 && { flags }) });
      if (cleared.some((name) => name !== 'at')) lights.checkMsgtrainFollowAndEmojiState();
    }
    report(id, type, num);
  }

  function closeAtAndNumMark(id: string, msgIds: readonly string[] = []): void {
    const session = state.sessionInfo.get(id);
    if (!session) return;
    const { cleared, flags } = clearedFlags(session.flags, CALLS);
    const isUnread = session.mark > 0 || cleared.length > 0;
    if (msgIds.length > 0 || session.mark > 0) {
      mainAction()?.msgTrain.updateMsgTrainReadStatus({ msgIds: [...msgIds] });
    }
    if (isUnread) records.mergeSesInfo(id, { mark: 0, ...(cleared.length > 0 && { flags }) });
    if (cleared.some((name) => name !== 'at')) lights.checkMsgtrainFollowAndEmojiState();
    if (isUnread || msgIds.length > 0) report(id, session.type, 0);
  }

  function closeEmojiMark(id: string): void {
    const session = state.sessionInfo.get(id);
    const { cleared, flags } = clearedFlags(session?.flags, ['emoji']);
    if (!session || cleared.length === 0) return;
    records.mergeSesInfo(id, { flags });
    lights.checkMsgtrainFollowAndEmojiState();
    report(id, session.type, 0);
  }

  /** A conversation is marked for a followed person only while it has unread messages. */
  function setFollowState(id: string, given: '0' | '1' = '1'): '0' | '1' | undefined {
    const session = state.sessionInfo.get(id);
    if (!session) return undefined;
    const follow = session.mark === 0 ? '0' : given;
    if (follow !== session.flags.follow) {
      records.mergeSesInfo(id, { flags: { ...session.flags, follow } });
    }
    return follow;
  }

  /**
   * Corrects the server's count after new messages, the first of them written at `time`: a report
   * that crossed with them has marked them as read.
   */
  function noteArrival(
    id: string,
    { isInSight, time }: { isInSight: boolean; time: number },
  ): void {
    const session = state.sessionInfo.get(id);
    if (isInSight) seenOnly.add(id);
    const { until, lag } = crossings.get(id) ?? { until: 0, lag: 0 };
    if (isInSight || !session || until < time) return;
    // `send` reports the count of that moment. With half the lag each time, a lively group doesn't
    // cause reports without end.
    report(id, session.type, 0, Math.floor(lag / 2));
  }

  return {
    noteArrival,
    /** Whether the server still counts messages that the user has seen here. */
    isSeenOnly: (id: string): boolean => seenOnly.has(id),

    /** Whether the server hasn't confirmed the last report, so that the count here is newer. */
    isUntold: (id: string): boolean => untold.has(id),

    /** Settles when the server has answered the report that is on its way. */
    whenTold: async (id: string): Promise<void> => void (await onTheirWay.get(id)),

    /**
     * For requests whose answers contain counts. Answers a test whether a report has crossed with
     * the request, so that the server may have counted before or after it.
     */
    crossing(): (id: string) => boolean {
      const before = reports;
      return (id) =>
        crossings.get(id)?.until === Number.POSITIVE_INFINITY || (answered.get(id) ?? 0) > before;
    },

    /**
     * After a broken line, repeats the unconfirmed reports. Not for conversations with newer
     * messages: these would seem read on the other devices.
     */
    tellAgain(hasMore: (id: string) => boolean): void {
      for (const [id, told] of untold) {
        if (hasMore(id)) untold.delete(id);
        else if (!timers.has(id)) void send(id, told);
      }
    },

    forgetReports(): void {
      for (const timer of timers.values()) clearTimeout(timer);
      timers.clear();
      for (const known of [untold, seenOnly, crossings, answered, onTheirWay]) known.clear();
    },

    updateSessionUnreadNum: action('设置当前用户各个端会话已读状态同步', updateSessionUnreadNum),
    closeAtAndNumMark: action('关闭会话的数字角标及@提醒', closeAtAndNumMark),
    closeEmojiMark: action('移除会话的表情回复高亮标记', closeEmojiMark),
    setFollowState: action('根据会话是否有未读消息设置其follow状态', setFollowState),
    checkMsgtrainFollowAndEmojiState: lights.checkMsgtrainFollowAndEmojiState,
  };
}

export type UnreadMarks = ReturnType<typeof unreadMarks>;
