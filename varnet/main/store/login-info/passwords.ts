/*
 * Resets forgotten passwords and sets the one that a first login demands. `resetPwd` sends the new
 * password, logs in again with it if a server address is stored, and then reads `init` in the
 * shared login record: a successful login has replaced it, so a value still set means failure and
 * leads to a logout. Refused changes end early, with the reason shown and the session untouched.
 */
import { action } from 'mobx';
import { codeOf, reasonOf } from '../../../shared/answers/answer';
import { packConfig } from '../../../shared/app-config';
import { local } from '../../../shared/page/storage';
import { isResSuccess, requestTip } from '../../../shared/widgets/request-tip';
import { io } from '../../io';
import type { StoreState } from '..';
import { setNewPassword } from '../new-password';
import type { LoginAnswer } from './answer';
import { showError } from './errors';
import type { LogIn } from './log-in';
import type { LogOut } from './log-out';
import type { SessionRecord } from './session-record';

type Rec = Record<string, unknown>;

/**
 * Each `Pick` names just the members called here, so a stand-alone object with these few is
 * enough.
 */
interface Needs {
  record: Pick<SessionRecord, 'update'>;
  logIn: Pick<LogIn, 'login' | 'authLogin' | 'verifyAccountsV2' | 'wasAuto'>;
  logOut: Pick<LogOut, 'logout'>;
}

/** Forgotten passwords, and the first one of one's own. */
export function passwords(
  { loginInfo: { loginInfo } }: Pick<StoreState, 'loginInfo'>,
  { record, logIn, logOut }: Needs,
) {
  /** With the new password, into the organisation that the user was logged in to. */
  async function logInAgain(account: string, password: string): Promise<void> {
    const { authTransparent } = packConfig.login;
    if (authTransparent) return logIn.authLogin(authTransparent);
    const ip = local.getServerIp();
    const verified = await logIn.verifyAccountsV2({ ip, login_type: '1', account, password });
    const accounts = Array.isArray(verified.datas) ? (verified.datas as Rec[]) : [];
    // The `uid` must be equal, while a missing `cid` counts as a match. Without a match the first
    // account is taken.
    const same = accounts.find(
      ({ uid, cid }) => uid === loginInfo.get('uid') && (!cid || cid === loginInfo.get('cid')),
    );
    const auth_key = (same ?? accounts[0])?.auth_key;
    // No account came back, for instance after a failed check; `init` then stays set and
    // `resetPwd` logs out.
    if (!auth_key) return;
    // Handed on because the new login would otherwise forget that the user chose automatic login.
    const isAuto = logIn.wasAuto();
    await logIn.login({ ip, login_type: '8', auth_key: String(auth_key), isAuto });
  }

  return {
    getUserInfo: action('忘记密码邮件重置step01', (data: Rec) => io.user.GetUserInfoAccount(data)),
    forgetPwd: action('忘记密码邮件重置step02', (data: Rec) => io.user.GoForgetPwd(data)),
    getPwConfig: action('忘记密码邮件重置', () => io.user.GoPwdConfig()),

    resetPwd: action(
      '首次登录重置密码',
      async (data: { type: string; uname: string; password: string; newPwd: string }) => {
        const answer: LoginAnswer = await setNewPassword(data.type, data.password, data.newPwd);
        if (!isResSuccess(answer)) {
          showError(reasonOf(answer));
          return answer;
        }
        if (local.get('serverIp')) await logInAgain(data.uname, data.newPwd);
        if (loginInfo.get('init')) {
          // The new login failed: the user types the new password.
          record.update({ init: false });
          void logOut.logout({ offline: true });
        }
        requestTip.show({ errType: 'resetPwd', errCode: codeOf(answer) });
        return answer;
      },
    ),
  };
}
