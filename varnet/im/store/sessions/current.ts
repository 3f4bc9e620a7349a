import { action } from 'mobx';
import ondrel from 'ondrel';
import { choosePlace, fromHere } from '../../../shared/answers/here';
import { mainAction } from '../../../shared/page';
import { session as perWindow } from '../../../shared/page/storage';
import { foldAppId, foldGroupId } from '../../../shared/records';
import type { SessionRecord } from '../../../shared/types';
import type { GroupActions } from '../groups';
import { isLater, isRealId } from '../ids';
import type { MessageActions } from '../messages';
import { isLocalTip, isOnlyHere } from '../messages/records';
import type { States } from '../states';
import type { Drafts } from './drafts';
import type { SessionRecords } from './records';
import type { Removal } from './removal';
import type { SessionSnapshot } from './snapshot';
import type { TrainLights } from './train-lights';
import { clearedFlags, type UnreadMarks } from './unread';

export const NONE = '-1';
export const CURRENT_KEY = 'currSesId';

const TYPES: readonly string[] = [
  ondrel.CONVERSATION_TYPE_SINGLE,
  ondrel.CONVERSATION_TYPE_GROUP,
  ondrel.CONVERSATION_TYPE_APP,
];

interface CurrentParts {
  records: SessionRecords;
  marks: UnreadMarks;
  lights: TrainLights;
  written: Pick<Drafts, 'getDraftTimeBySid'>;
  groups: Pick<GroupActions, 'syncGroupMemberList'>;
  messages: MessageActions;
  snapshot: SessionSnapshot;
  removing: Pick<Removal, 'leave'>;
}

/** Which conversation is open. */
export function currentSession(
  { session: state, message }: Pick<States, 'session' | 'message'>,
  parts: CurrentParts,
) {
  const { records, marks, lights, written, groups, messages, snapshot, removing } = parts;

  const setSettingSwitch = (value?: unknown): void => {
    state.settingSwitch = Boolean(value);
  };
  const setPinMsgsSwitch = (value?: unknown): void => {
    state.pinMsgsSwitch = Boolean(value);
  };

  /**
   * The newest message up to which the window has no gap. The user has seen all up to there: if a
   * slower pull brings them again, they are no news.
   */
  function seenId(id: string): string {
    const window = message.messageList.get(id) ?? [];
    const gap = window.findIndex(({ isApart }) => isApart);
    const isOnServer = (entry: { id: string }): boolean => {
      const known = message.messageInfo.get(entry.id);
      return known !== undefined && !isOnlyHere(known) && !isLocalTip(known);
    };
    return window.slice(0, gap < 0 ? window.length : gap).findLast(isOnServer)?.id ?? '0';
  }

  /**
   * Marks a conversation as read when the user leaves it, and moves it up if he has written a
   * draft.
   */
  function leave(session: SessionRecord): void {
    const { id, type, updateTime } = session;
    const { cleared, flags } = clearedFlags(session.flags, ['at', 'follow', 'emoji']);
    const draftTime = written.getDraftTimeBySid(id, updateTime);
    const isUnread = session.mark > 0;
    const countedId = seenId(id);
    const isAhead = isLater(countedId, session.countedId);
    const change: Partial<SessionRecord> = {
      ...(isUnread && { mark: 0 }),
      ...(isAhead && { countedId }),
      ...(draftTime > Number(updateTime) && { sortWeight: draftTime }),
      ...(cleared.length > 0 && { flags }),
    };
    if (Object.keys(change).length > 0) records.mergeSesInfo(id, change);
    if (isUnread || isAhead || marks.isSeenOnly(id) || cleared.includes('emoji')) {
      marks.updateSessionUnreadNum({ id, type, num: 0, dontUpdate: true });
    }
    if (cleared.some((name) => name !== 'at')) lights.checkMsgtrainFollowAndEmojiState();
    messages.closeMultiSelect(id);
  }

  function showFolded(id: string | null): void {
    const isFolded =
      id !== null &&
      Number(state.sessionInfo.get(id)?.isCall) === 1 &&
      mainAction()?.msgTrain.hasFoldGid(id);
    if (id === foldGroupId || isFolded) mainAction()?.msgTrain.setFoldConvCurr('group');
  }

  const open = action((given: string | null, searchId?: string): void => {
    const id = given === foldGroupId ? null : given;
    const previous = state.current;
    const type = (isRealId(id) && state.sessionInfo.get(id)?.type) || '';
    const isNew = previous !== id;
    if (isNew && previous !== null) {
      messages.clearHistoryMsgsList();
      setSettingSwitch();
      setPinMsgsSwitch();
      const left = state.sessionInfo.get(previous);
      if (left) leave(left);
    }
    const hasComposer = type !== ondrel.CONVERSATION_TYPE_APP && id !== foldAppId && id !== null;
    if (!hasComposer) focusList();
    if (id && type === ondrel.CONVERSATION_TYPE_APP) messages.switchAppAll(id);
    state.current = id;
    if (isNew && previous !== null) removing.leave(previous);
    perWindow.set(CURRENT_KEY, id);
    messages.setSearchId(searchId);
    if (id && isNew && TYPES.includes(type)) void messages.getFirstPageMsgs({ id, type });
    if (id) marks.closeEmojiMark(id);
  });

  /**
   * Opens a conversation that was chosen already, unless the user chooses another one before it can
   * be shown.
   */
  const goTo = action(
    '更新当前选中会话ID',
    async (id: string | null = NONE, searchId?: string): Promise<void> => {
      const isWanted = fromHere();
      showFolded(id);
      await snapshot.ready();
      if (!isWanted()) return;
      open(id, searchId);
      const session = id === null ? undefined : state.sessionInfo.get(id);
      if (session?.type === ondrel.CONVERSATION_TYPE_GROUP) {
        await groups.syncGroupMemberList(session.id);
      }
    },
  );

  return {
    setSettingSwitch: action('会话的设置面板开关', setSettingSwitch),
    setPinMsgsSwitch: action('会话的"标记消息"开关', setPinMsgsSwitch),

    getCurrSessionId: () => state.current,
    getCurrSessionInfo: () =>
      state.current === null ? undefined : state.sessionInfo.get(state.current),

    goTo,
    /**
     * Opens a conversation by the user's choice. `NONE` only closes one that has gone, and is no
     * choice.
     */
    setCurrent(id: string | null = NONE, searchId?: string): Promise<void> {
      if (id !== NONE) choosePlace();
      return goTo(id, searchId);
    },
  };
}

/** The arrow keys work on the list only while it has the focus. */
function focusList(): void {
  document.querySelector<HTMLElement>('.im-session-list')?.focus({ preventScroll: true });
}

export type CurrentSession = ReturnType<typeof currentSession>;
