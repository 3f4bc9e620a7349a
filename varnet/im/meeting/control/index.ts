import { packConfig } from '../../../shared/app-config';
import { bus, io } from '../../../shared/page';
import { im } from '../../../shared/page/event-names';
import { record } from '../../../shared/values/read';
import { store } from '../../store';
import { createConferenceBySessionId, type NewMeeting } from './create';
import { repeatGoodbye } from './farewell';
import { onConferenceInvited } from './invitation';
import { getOfflineConferenceList, takeMissedCall } from './join';
import { isMaxBrowser } from './permissions';
import { catchUp, onConferenceStatusChange } from './status';

export * from '../../store/meetings/constants';
export * from '../../store/meetings/events';
export * from '../../store/meetings/talk';
export { createConferenceBySessionId } from './create';
export { leaveMeeting } from './farewell';
export { onConferenceInvited } from './invitation';
export { getOfflineConferenceList, onJoinConferenve } from './join';
export { showAddUserModal } from './members';
export { conferenceStatusToHangup, sendTips } from './outcome';
export { isMaxBrowser, queryPermissions } from './permissions';
export * from './screens';
export { onConferenceStatusChange } from './status';

const onInvite = (push: unknown): void => {
  const { datas } = record(record(record(push).notice).content);
  void onConferenceInvited(datas);
};

const onCreate = (wanted: NewMeeting): void => void createConferenceBySessionId(wanted);

/** After a broken line, asks for what its lost pushes would have told. */
async function onLoggedOnAgain(): Promise<void> {
  // First of all, or a refused call would ring once more.
  await repeatGoodbye();
  await (store.state.conference.roomId ? catchUp() : takeMissedCall());
}

let stopCatchingUp = (): void => {};

/** From here on this page can be called, and call. */
export function initConference(): void {
  if (!packConfig.im.showConference || !isMaxBrowser()) {
    console.debug('当前环境未启用会议服务或浏览器不支持！');
    return;
  }
  void getOfflineConferenceList();
  const { ToReLogon, conference } = io();
  const key = ToReLogon.on(() => void onLoggedOnAgain());
  stopCatchingUp = () => ToReLogon.off(key);
  const { ToInvite, ToStatusChange } = conference;
  ToInvite.on(onInvite);
  ToStatusChange.on(onConferenceStatusChange);
  bus()?.on(im.createConference, onCreate);
}

export function uninitConference(): void {
  const { ToInvite, ToStatusChange } = io().conference;
  ToInvite.offAll();
  ToStatusChange.offAll();
  stopCatchingUp();
  bus()?.off(im.createConference, onCreate);
}
