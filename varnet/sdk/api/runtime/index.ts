import { isResSuccess } from '../../../shared/answer';
import { mainIo } from '../../../shared/page';
import { claimedApp, maySignOn, refused } from '../../trust';
import type { AppBridge, Group } from '../types';

/** What an app's own server needs to know the user. */
const permission = (app: AppBridge): Group => ({
  async requestAuthCode(_data, other) {
    if (!(await maySignOn(app, other, claimedApp(other)))) {
      return refused('runtime.permission.requestAuthCode', other);
    }
    const answer = await mainIo()?.open.GoGetAuthCode();
    return answer && isResSuccess(answer) ? { code: answer.code } : { _code: -1, res: answer };
  },

  isSupportOpenH5AppProtocol: () => true,
});

export const runtime = (app: AppBridge) => ({ permission: permission(app) });
