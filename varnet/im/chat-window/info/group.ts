/*
 * Asks the server about a group and decides from the answer whether its conversation can stay.
 * `ask` drops an answer that no longer counts or leaves the outcome open, then takes the first
 * case that fits: the group has ended or is lost, it was asked too often, the user is out, or the
 * user is in. Later cases are then not looked at, so their order matters.
 */
import { outcomeOf } from 'relvo';
import { codeOf } from '../../../shared/answers/answer';
import { CONSTANTS } from '../../../shared/app-config';
import { getText } from '../../../shared/lang';
import { checkRefreshToken } from '../../../shared/shared-utils';
import type { SessionRecord } from '../../../shared/types';
import { toast } from '../../../shared/widgets/toast';
import { takeBackFarewell } from '../../farewells';
import { store } from '../../store';
import { endOfGroup, showRemoved } from '../removed';
import type { InfoStep } from './step';

const TOO_OFTEN = '10005016';
const TIP_SECONDS = 3;

/**
 * Closes the conversation but keeps its record, so that it can be opened again later.
 */
function leaveForNow(): void {
  const text = '操作过于频繁，打开群会话失败，请稍后再试。';
  toast.warning({ content: getText('groupPage.error.tooOften', text), duration: TIP_SECONDS });
  void store.action.session.setCurrent();
}

/**
 * Deletes without a dialog to confirm, unlike the cases that go through `showRemoved`.
 */
function takeAway({ id }: Pick<SessionRecord, 'id'>): void {
  void store.action.session.deleteSession(id, false, true);
  const content = getText('groupPage.error.outNow', '你已被移出群聊');
  toast.warning({ content, duration: TIP_SECONDS });
}

export const groupInfo: InfoStep = {
  toldAt: (id) => store.state.group.groupInfo.get(id)?.reqTs,

  async ask(session, counts) {
    const { id } = session;
    const answer = await store.action.group.getGroupInfo(id);
    if (!counts() || checkRefreshToken(answer)) return;
    const outcome = outcomeOf(answer);
    if (outcome === 'notSent' || outcome === 'unknown') return;
    const code = String(codeOf(answer));
    const title = store.state.session.sessionInfo.get(id)?.title ?? '';
    // A group with a title was open before: its organisation may only be cut off for now.
    const isLost = code === CONSTANTS.GROUP_STATUS_CLOUD_DIS && !title;
    // With a known title `lost` is false, and `endOfGroup` alone decides whether there is a
    // reason.
    const lost = isLost && getText('groupPage.error.getError', '群信息获取失败，该会话将被移除');
    const reason = lost || endOfGroup(code, title);
    if (reason) showRemoved(id, reason, true);
    // The user may have gone on to another conversation meanwhile.
    else if (code === TOO_OFTEN && store.state.session.current === id) leaveForNow();
    else if (answer.formatData?.isInGroup === false) takeAway(session);
    // Nobody hears of an invitation while the line is broken.
    else if (answer.formatData?.isInGroup) takeBackFarewell(id);
  },
};
