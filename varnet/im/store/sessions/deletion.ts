import { action, runInAction } from 'mobx';
import ondrel from 'ondrel';
import { isResSuccess } from '../../../shared/answers/answer';
import { changes, type Lookup } from '../../../shared/answers/changes';
import { freshAnswers } from '../../../shared/answers/fresh-answers';
import { getText } from '../../../shared/lang';
import { bus } from '../../../shared/page';
import { contacts } from '../../../shared/page/event-names';
import { type Rec, record } from '../../../shared/values/read';
import { toast } from '../../../shared/widgets/toast';
import type { GroupRecords } from '../groups/records';
import { io } from '../io';
import type { States } from '../states';
import { type CurrentSession, NONE } from './current';
import type { Removal } from './removal';
import { type ListSync, NO_SESSION, type SessionQuery } from './sync';

const TIP_SECONDS = 5;

interface DeletionParts extends Pick<ListSync, 'getOnlySession'> {
  current: Pick<CurrentSession, 'setCurrent'>;
  removing: Removal;
  groups: Pick<GroupRecords, 'setGroupInfo'>;
  check(query: SessionQuery): Promise<void>;
}

export function deletion(
  { session: state }: Pick<States, 'session'>,
  { current, removing, groups, check, getOnlySession }: DeletionParts,
) {
  const returns = freshAnswers();
  const change = changes();

  function takeAway(id: string, groupGone: boolean): void {
    if (id === state.current) void current.setCurrent(NONE);
    removing.removeSesInfo(id);
    if (!groupGone) return;
    bus()?.emit(contacts.deleteGroup, { id });
    groups.setGroupInfo(id);
  }

  const byAbsence = (sessionId: string): Lookup => ({
    async ask() {
      const answer = await getOnlySession({ sessionId });
      const isGone = isResSuccess(answer, NO_SESSION);
      return isGone ? { err_code: ondrel.SUCCESS, isGone } : answer;
    },
    isDone: ({ isGone }) => isGone === true,
  });

  /** `groupGone`: there is no such group any more. `force`: also when the server refuses. */
  async function deleteSession(id: string, groupGone = false, force = false): Promise<Rec> {
    const before = removing.now(id);
    const isBack = returns.since(id);
    const { session } = before;
    const request = {
      conversation_type: session?.type ?? '',
      conversation_id: id,
      conversation_max_msg_id: session?.maxServerId ?? '',
    };
    // It goes whatever the server answers, also when it doesn't.
    const goesAnyway = session?.isLocalSes === true || force;
    const remove = () => io().sessionList.GoDelSessionList(request);
    const answer = goesAnyway ? await remove() : await change(id, remove, byAbsence(id));
    const isDone = isResSuccess(answer) || goesAnyway;
    if (!isDone) {
      const content = getText('sessionPage.deleteFailed', '会话删除失败！');
      toast.warning({ content, duration: TIP_SECONDS });
    } else if (isBack() || (!groupGone && !force && removing.hasNews(id, before))) {
      // The deletion may also have taken the new messages out of the server's count.
      void check({ sessionId: id });
    } else runInAction(() => takeAway(id, groupGone));
    return record(answer.res);
  }

  return {
    deleteSession: action('删除一个会话', deleteSession),
    /** Somebody has asked the user back into a group that may be on its way out. */
    noteReturn: (id: string): void => returns.onNews([], id),
  };
}
