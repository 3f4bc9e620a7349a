import { getText } from '../../../shared/lang';
import { store } from '../../store';
import { showErrorMsg } from '../../store/meetings/talk';
import { showAddUserModal } from '../control/members';
import { mostParticipants } from './limit';

/** Lets the user ask more people into the meeting, while there is room. */
export function invite(): void {
  const most = mostParticipants();
  if (store.state.conference.users.length < most) {
    void showAddUserModal();
    return;
  }
  const full = `当前会议已满 ${most} 人，无法添加新成员`;
  showErrorMsg(getText('conference.error.addMax', full));
}
