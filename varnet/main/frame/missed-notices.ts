import { event } from '../event/bus';
import { store } from '../store';

const LINE_IS_BACK = 'pellinWebSocketRebirth';

/**
 * The server tells each change once. What the user has changed at his other devices while the line was
 * broken is asked for when it is back. Answers how to stop.
 */
export function askForMissedNotices(): () => void {
  const ask = (): void => {
    const { userInfo, msgTrain, mainInfo } = store.action;
    void userInfo.getAlias();
    void msgTrain.getCloudConfs();
    void msgTrain.getFollowList();
    const badged = store.state.mainInfo.centerNavs.filter((nav) => nav.showBadge && nav.app_id);
    void mainInfo.getAppsBadge(badged.map(({ key }) => key));
  };
  event.on(LINE_IS_BACK, ask);
  return () => event.off(LINE_IS_BACK, ask);
}
