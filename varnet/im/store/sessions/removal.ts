import { isEqual } from 'lodash-es';
import { action } from 'mobx';
import ondrel from 'ondrel';
import type { SessionRecord } from '../../../shared/types';
import type { GroupRecords } from '../groups/records';
import { isLater } from '../ids';
import type { MessageActions } from '../messages';
import { isOnlyHere } from '../messages/records';
import type { States } from '../states';
import type { Drafts } from './drafts';
import { removedIds } from './removed-ids';
import type { DraftRecord } from './state';

interface Holders {
  written: Pick<Drafts, 'updateDrafts' | 'takeLastWords'>;
  groups: Pick<GroupRecords, 'setGroupInfo'>;
  messages: Pick<MessageActions, 'clearMessageList'>;
}

/** How a conversation was when somebody wanted it away. */
export interface Before {
  session: SessionRecord | undefined;
  draft?: DraftRecord;
}

/**
 * A conversation that was removed elsewhere, but stays here while the user looks at it or writes in
 * it.
 */
interface Gone {
  maxServerId: string;
  isLeftGroup: boolean;
}

/**
 * Removes conversations from the list. A removal counts from the moment it was asked for: if a
 * message or a draft has come since, the conversation stays.
 */
export function removal(
  { session: state, message }: Pick<States, 'session' | 'message'>,
  { written, groups, messages }: Holders,
) {
  const gone = new Map<string, Gone>();
  /** By conversation, when it last went, and its newest message by then. */
  const removed = new Map<string, { at: number; maxServerId: string }>();

  const removeSesInfo = action('删除本地的会话数据', (id: string): void => {
    gone.delete(id);
    const session = state.sessionInfo.get(id);
    // The server's next list names it again, when it has long gone here.
    if (session) removed.set(id, { at: performance.now(), maxServerId: session.maxServerId });
    if (session?.type === ondrel.CONVERSATION_TYPE_GROUP) groups.setGroupInfo(id);
    removedIds.add(id);
    state.sessionInfo.delete(id);
    if (state.sessionList.some((entry) => entry.id === id)) {
      state.sessionList = state.sessionList.filter((entry) => entry.id !== id);
    }
    written.updateDrafts(id);
    messages.clearMessageList(id);
  });

  /** Whether something stands there that the server doesn't have, because it is on its way or failed. */
  const hasUnsent = (id: string): boolean =>
    (message.messageList.get(id) ?? []).some((entry) =>
      isOnlyHere(message.messageInfo.get(entry.id)),
    ) ||
    [...message.edits.values()].some(
      ({ sessionId, stage }) => sessionId === id && stage !== 'recalled',
    );

  const hasNewer = (session: SessionRecord, maxServerId = '0'): boolean =>
    isLater(session.maxServerId, maxServerId);

  function draftOf(id: string): DraftRecord | undefined {
    written.takeLastWords();
    return state.drafts.get(id);
  }

  /**
   * Whether a conversation stays here that another device or the server has removed. An open one
   * stays until the user leaves it, one with a draft until that is gone. In a group that the user
   * has left, drafts don't count.
   */
  function staysHere(id: string, { session: before }: Before, isLeftGroup = false): boolean {
    const session = state.sessionInfo.get(id);
    if (!session) return false;
    const isOfHere = !isLeftGroup && (session.isLocalSes === true || hasUnsent(id));
    if (!before || hasNewer(session, before.maxServerId) || isOfHere) return true;
    const isWrittenIn = !isLeftGroup && draftOf(id) !== undefined;
    if (id !== state.current && !isWrittenIn) return false;
    gone.set(id, { maxServerId: session.maxServerId, isLeftGroup });
    return true;
  }

  return {
    /** Removes the conversation, whatever it contains. */
    removeSesInfo,

    now: (id: string): Before => ({ session: state.sessionInfo.get(id), draft: draftOf(id) }),

    /** Whether a conversation was removed after a moment, or with a message. */
    wentAfter: (id: string, moment: number): boolean => (removed.get(id)?.at ?? -1) >= moment,
    wentWith: (id: string, message: string): boolean =>
      removed.has(id) && !isLater(message, removed.get(id)?.maxServerId),

    /** Whether a message or a draft has come since the user asked for the removal. */
    hasNews(id: string, before: Before): boolean {
      const session = state.sessionInfo.get(id);
      const draft = draftOf(id);
      const isNewText = draft !== undefined && !isEqual(draft, before.draft);
      return session !== undefined && (isNewText || hasNewer(session, before.session?.maxServerId));
    },

    staysHere,

    /**
     * Removes a conversation that was removed elsewhere, if nothing keeps it here. Answers whether
     * it went.
     */
    removeElsewhere(id: string, before: Before, isLeftGroup?: boolean): boolean {
      if (staysHere(id, before, isLeftGroup)) return false;
      removeSesInfo(id);
      return true;
    },

    /** Notes that the server has the conversation after all. */
    isBack(id: string): void {
      gone.delete(id);
    },

    /**
     * Removes the conversation when the user leaves it, if it was removed elsewhere and nothing
     * keeps it here.
     */
    leave(id: string): void {
      const session = state.sessionInfo.get(id);
      const known = gone.get(id);
      if (!session || !known) return;
      const { maxServerId, isLeftGroup } = known;
      if (hasNewer(session, maxServerId) || (!isLeftGroup && hasUnsent(id))) gone.delete(id);
      else if (isLeftGroup || !draftOf(id)) removeSesInfo(id);
    },

    forgetGone(): void {
      gone.clear();
      removed.clear();
    },
  };
}

export type Removal = ReturnType<typeof removal>;
