import { xorBy } from 'lodash-es';
import { codeOf, reasonOf } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import { store } from '../../store';
import { showErrorMsg } from '../../store/meetings/talk';
import { meetingScreens } from './screens';
import { throttled } from './throttled';

/** The server's code when most of the chosen people are in another meeting. */
const REFUSED = 10004303;

/** Lets the user call more people into the meeting. */
export const showAddUserModal = throttled(async (): Promise<void> => {
  const { users } = store.state.conference;
  const chosen = await meetingScreens().ChooseConferenceUsers({
    users: users.map((user) => ({ ...user, checked: true, isDel: false })),
    title: getText('conference.addTitle', '添加成员'),
  });
  if (!chosen || chosen.length <= 1) return;
  const uids = xorBy(users, chosen, 'uid').map(({ uid }) => uid);
  if (uids.length === 0) return;
  const answer = await store.action.conference.addMemberList(uids);
  const code = codeOf(answer);
  if (code === REFUSED) showErrorMsg(getText('conference.error.add', '邀请失败'));
  else if (code !== 0) {
    showErrorMsg(reasonOf(answer) || getText('conference.error.addUnknown', '添加会议成员未成功'));
  }
});
