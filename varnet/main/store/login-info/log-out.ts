import { action, runInAction } from 'mobx';
import { imServices } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import { session } from '../../../shared/page/storage';
import { pageDatabase } from '../../../shared/page-db';
import { pageParams } from '../../../shared/values/address';
import { inDesktop } from '../../desktop';
import { event } from '../../event/bus';
import { io } from '../../io';
import type { StoreState } from '..';
import { clearCredentials, keepPassword } from './credentials';
import { reloadPage } from './reload-page';
import type { SessionRecord } from './session-record';

/** Copies of what the server knows. What the user has written and not sent stays, as drafts do. */
const SNAPSHOTS = [
  'app_info_',
  'user_info_',
  'group_info_',
  'group_user_',
  'session_data_',
  'message_data_',
];

interface LogoutOptions {
  /** Without telling the server, whose login goes on or has ended already. */
  offline?: boolean;
  /** The server wasn't reached: what the next automatic login needs is kept. */
  networkErr?: boolean;
  needRefresh?: boolean;
}

/** The way out. */
export function logOut(
  { loginInfo: { loginInfo } }: Pick<StoreState, 'loginInfo'>,
  { update }: Pick<SessionRecord, 'update'>,
) {
  const delIdxDbSesStore = (): void => {
    const uid = loginInfo.get('uid');
    if (!uid) return;
    for (const prefix of SNAPSHOTS) void pageDatabase().delAnyStore(`${prefix}${uid}`);
  };

  /**
   * Clears everything in one action: no observer may see the token missing while the credentials
   * are still stored.
   */
  function clearUp({ networkErr, needRefresh }: LogoutOptions): void {
    runInAction(() => {
      update({ token: null, cid: null, uid: null, name: null });
      if (!networkErr) {
        clearCredentials();
        session.set('currSesId', null);
      }
      session.set('token', null);
    });
    void inDesktop((host) => {
      void host.setLoginState(false);
      void host.backToLogin();
    });
    if (needRefresh || pageParams.zelvox_auth_key) reloadPage();
    event.emit(main.logout);
  }

  return {
    delIdxDbSesStore,

    logout: action('退出登录', async (options: LogoutOptions = {}) => {
      const { offline = false, networkErr = false } = options;
      session.set('offline', offline);
      if (offline) {
        io.login.leave();
        clearUp(options);
        return undefined;
      }
      void keepPassword(null);
      // Before the server is told: if the user quits meanwhile, he is logged out all the same.
      if (!networkErr) clearCredentials();
      await imServices()?.leaveMeeting();
      const answer = await io.login.GoLogout();
      if (!networkErr) delIdxDbSesStore();
      clearUp(options);
      return answer;
    }),
  };
}

export type LogOut = ReturnType<typeof logOut>;
