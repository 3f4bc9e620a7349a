import { pick } from 'lodash-es';
import type { SessionRecord } from '../../../shared/types';
import { isLater } from '../ids';
import { isLocalTip, isOnlyHere } from '../messages/records';
import type { States } from '../states';
import type { UnreadMarks } from './unread';

/** Whether a notice has told of a conversation since, or of one of its fields. */
export type IsTold = (id: string, field?: string) => boolean;

/** What has happened since the server was asked. */
export interface Since {
  /** Whether the user has read some of a conversation meanwhile. */
  hasCrossed(id: string): boolean;
  isTold: IsTold;
}

/** Whether the server's entry counts messages that haven't been counted here. */
export const hasMore = (entry: SessionRecord, known: SessionRecord | undefined): boolean =>
  isLater(entry.countedId, known?.countedId);

/** What the server tells of a conversation by notices. */
const NOTICED = [
  ...(['isTop', 'topTime', 'isCall'] as const),
  ...(['title', 'avatar', 'avatarUrl', 'host_cid', 'isPublicGroup', 'groupStatus'] as const),
];

/** What a notice may change: all of it outlasts a list that is older. */
export type NoticedFields = Partial<Pick<SessionRecord, (typeof NOTICED)[number]>>;

const LOOKED_UP = ['title', 'host_cid'] as const;

/**
 * Answers what is known here of a conversation and newer than the server's entry: a message or a notice may have
 * come, or the user may have read some, while the answer was on its way or the line was broken.
 */
export function newerRecords(
  { session: state, message }: Pick<States, 'session' | 'message'>,
  marks: Pick<UnreadMarks, 'isUntold'>,
) {
  /**
   * Whether the server has the newest message that was written here. Then its time and its text
   * count.
   */
  function isAllSent(id: string): boolean {
    const last = message.messageInfo.get(message.messageList.get(id)?.at(-1)?.id ?? '');
    return last !== undefined && !isOnlyHere(last) && !isLocalTip(last);
  }

  /** `before` is what was known when the server was asked. */
  return (
    entry: SessionRecord,
    { hasCrossed, isTold }: Since,
    before?: SessionRecord,
  ): Partial<SessionRecord> => {
    const known = state.sessionInfo.get(entry.id);
    if (!known) return {};
    const { msg, mark, flags, countedId, updateTime, maxServerId, stickMsgs } = known;
    const isOurs = marks.isUntold(entry.id) || hasCrossed(entry.id);
    const isCountNewer = isOurs ? !hasMore(entry, known) : hasMore(known, entry);
    const isWrittenHere = Number(updateTime) > Number(entry.updateTime) && !isAllSent(entry.id);
    const noticed = NOTICED.filter(
      (field) => isTold(entry.id, field) || (before && known[field] !== before[field]),
    );
    const isOfLast = !isLater(entry.maxServerId, maxServerId);
    const isCorrected = before && msg !== before.msg && isOfLast;
    // A missing name keeps the known one: the line may have broken while the entry was being
    // completed.
    const lost = LOOKED_UP.filter((field) => !entry[field]);
    return {
      ...pick(known, [...noticed, ...lost]),
      ...(stickMsgs && { stickMsgs }),
      ...(isCorrected && { msg }),
      ...((isWrittenHere || isLater(maxServerId, entry.maxServerId)) && {
        updateTime,
        ...(msg && { msg }),
        ...(isLater(maxServerId, entry.maxServerId) && { maxServerId }),
      }),
      ...(isCountNewer && { mark, flags, countedId }),
    };
  };
}
