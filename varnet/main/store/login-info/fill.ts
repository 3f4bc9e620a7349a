/*
 * Carries the answer of a login or a renewal into storage and the session map, then completes the
 * user in a second step. The returned function writes the credentials and the map at once; after
 * `FILL_DELAY` milliseconds `completeUser` adds the download path and the user's own record. That
 * step isn't awaited, so a caller has the session before the record is complete.
 */
import { local, session } from '../../../shared/page/storage';
import { userInfoFormat } from '../../../shared/records';
import { record } from '../../../shared/values/read';
import { inDesktop } from '../../desktop';
import type { StoreState } from '..';
import type { UserInfoAction } from '../user-info';
import { firstAddress } from './addresses';
import { type LoginAnswer, sessionOf } from './answer';
import { keepCredentials, renewCredentials } from './credentials';
import type { SessionRecord } from './session-record';

const FILL_DELAY = 200;

interface FillOptions {
  /**
   * Checks whether this is the first login of the account: that gets no token until the user has set
   * a new password.
   */
  isFirstLoginChecked?: boolean;
  /** The token was only renewed: the credentials stay where the login has stored them. */
  isRenewed?: boolean;
}

/** Turns a login's answer into the session. */
export function filling(
  { loginInfo: { loginInfo } }: Pick<StoreState, 'loginInfo'>,
  userInfo: UserInfoAction,
  { update }: SessionRecord,
) {
  async function completeUser({ user_info }: LoginAnswer): Promise<void> {
    const uid = String(loginInfo.get('uid') ?? '');
    if (!uid) return;
    void userInfo.batchQueryUserFields([uid]);
    // Started here and awaited below: the read runs alongside the host's answer, yet ends before
    // the user's record is written.
    const snapshotRead = userInfo.idxDbReady();
    const downloadPath = await inDesktop((host) => host.getDownloadPath(uid));
    if (downloadPath) update({ downloadPath });
    await snapshotRead;
    // The waits above leave time for a logout or another login, and this user's data must not go
    // into that session.
    if (loginInfo.get('uid') !== uid) return;
    userInfo.update({ uid, data: userInfoFormat(record(user_info)) });
    if (record(user_info).isPartial) userInfo.askAgainForSelf();
  }

  return (answer: LoginAnswer, options: FillOptions = {}): void => {
    const values = sessionOf(answer, options.isFirstLoginChecked === true);
    if (values.account) local.set('uname', values.account);
    // With `init` true, page storage gets neither the token nor the credentials of this answer,
    // and `values` has no `token` key.
    if (!values.init) {
      values.token = answer.token;
      session.set('token', answer.token);
      const { refreshToken, cid, uid } = values;
      const kept = { refreshToken: String(refreshToken), cid: String(cid), uid: String(uid) };
      if (options.isRenewed) renewCredentials(kept);
      else keepCredentials(kept, answer._nextAutoLogin === true);
    }
    // Comes after the storage is written, so whoever reacts to the new token finds its credentials
    // there.
    update(values);
    setTimeout(() => void completeUser(answer), FILL_DELAY);
    const contentServer = firstAddress(answer.addr_conf, 'web_fed') || local.getServerIp();
    void inDesktop((host) => host.setWebFedConf(contentServer));
  };
}

export type Fill = ReturnType<typeof filling>;
