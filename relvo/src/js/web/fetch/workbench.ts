import { reading } from './config';

export const getAppList = reading<string>({ path: 'im/worktable/appList' });
export const getAppListV2 = reading<string>({ path: 'v2/im/worktable/applist' });

/** The signed address at which an app opens for this user. */
export const getAppSsoUrl = reading<'appid' | 'type' | 'head_action'>({
  path: 'v1/sso/sign_in',
  host: 'web_open',
  method: 'GET',
  before: { appid: '' },
});
