import SparkMD5 from 'spark-md5';
import type { Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import { geData } from '../../data-handle/main';
import { changing, reading } from '../config';

const digested = ({ old_password }: Rec): Rec =>
  old_password ? { old_password: SparkMD5.hash(String(old_password)) } : {};

const passwords = {
  path: 'im/user/resetPwd',
  after: ({ reset_type, user_info }: { reset_type?: unknown; user_info?: unknown }) => {
    const given = isRecord(user_info) ? user_info : {};
    const { cid, uid } = geData;
    return { reset_type, user_info: { ...given, ...digested(given), cid, uid } };
  },
};
const checkPwd = reading<'reset_type' | 'user_info'>(passwords);
const setPwd = changing<'reset_type' | 'user_info'>(passwords);

/** Types: 1 only checks the old password, 2 changes it, 3 sets the first own one. */
export const resetPwd: typeof setPwd = (data) =>
  (String(data?.reset_type) === '1' ? checkPwd : setPwd)(data);

export const getPwdConfig = reading({ path: 'im/user/pwdconfigure' });

/** Who has forgotten the password isn't logged in: only the account tells who it is. */
const forgotten = {
  address: ({ host }: { host?: unknown }) => host,
  json: true,
  before: { account: '', client_ver: '', dev_type: '' },
  without: ['uid', 'cid', 'access_token'],
} as const;

export const getUserInfoAccount = reading<'account' | 'host'>({
  path: 'im/user/userinfo',
  ...forgotten,
});

/** Sends the mail with which a new password can be set. */
export const forgetPwd = changing<'account' | 'host'>({
  path: 'im/user/resetpwdemail',
  ...forgotten,
});
