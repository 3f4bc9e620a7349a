/*
 * Looks up the person a conversation is with and completes the conversation's record. `toldAt`
 * lets `refreshInfo` skip the request while the user record is fresh. Otherwise `ask` ends in a
 * removal dialog, in nothing, or in a merge followed by `whenTold`.
 */
import { outcomeOf } from 'relvo';
import { codeOf } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import { mainAction, mainState } from '../../../shared/page';
import { checkRefreshToken } from '../../../shared/shared-utils';
import { store } from '../../store';
import { showRemoved } from '../removed';
import type { InfoStep } from './step';

const ROBOT = 1;

/** Refusals that say nothing about the person. */
const PASSING = [117, 125];

/**
 * A conversation without a record or label gives NaN here, and so counts as no robot.
 */
export const isRobot = (id: string): boolean =>
  Number(store.state.session.sessionInfo.get(id)?.label) === ROBOT;

export const personInfo: InfoStep = {
  toldAt(id) {
    const user = mainState()?.userInfo.userInfo.get(id);
    // Without departments, the record comes from a list or a message, and is incomplete.
    return isRobot(id) || user?.department?.length ? user?.reqTs : undefined;
  },

  async ask({ id }, counts, whenTold) {
    const answer = await mainAction()?.userInfo.getUserInfo([id], undefined, 'single_ses');
    if (!answer || !counts() || checkRefreshToken(answer)) return;
    const outcome = outcomeOf(answer);
    if (outcome === 'refused' && codeOf(answer) > 0 && !PASSING.includes(codeOf(answer))) {
      showRemoved(id, getText('sessionPage.delete', '会话已删除'));
    }
    if (outcome !== 'done') return;
    const { formatData: user } = answer;
    const session = store.state.session.sessionInfo.get(id);
    // Fills gaps only: a title that is there stays, and a record with both `host_cid` and title is
    // left alone.
    if (user?.name && session && !(session.host_cid && session.title)) {
      store.action.session.mergeSesInfo(id, {
        host_cid: session.host_cid || user.cid,
        title: session.title || user.name,
        avatar: session.avatar || user.avatarId || '',
        avatarUrl: session.avatarUrl || user.avatarUrl || '',
      });
    }
    // Called after the merge, and also for a person without a name.
    whenTold();
  },
};
