/*
 * Gets sign-on parameters for an app from the shell and adds them to the address as a query. A
 * failure yields undefined instead of an address.
 */
import type { StillCounts } from '../shared/answers/latest';
import { getText } from '../shared/lang';
import { mainAction } from '../shared/page';
import { addUrlQuery } from '../shared/values/address';
import { requestTip } from '../shared/widgets/request-tip';

export const warn = (errMsg: string): void => requestTip.show({ errMsg, errStatus: 'warning' });

/** The app's address with the user's sign-on, or nothing when he has been told why not. */
export async function signedAddress(
  appId: string,
  url: string,
  isWanted: StillCounts = () => true,
): Promise<string | undefined> {
  // Looked up with each call, so nothing is kept from an earlier state of the shell.
  const getSsoParams = mainAction()?.mainInfo.getSsoParams;
  if (!getSsoParams) {
    warn(getText('workbench.notReady', '环境异常，无法打开应用。'));
    return undefined;
  }
  const { errMsg, appid, ...params } = await getSsoParams(appId);
  if (!errMsg) return addUrlQuery({ ...params, appid: appid || appId }, url);
  // Asked after the wait, since the caller may have moved on meanwhile; then the failure stays
  // silent.
  if (isWanted()) warn(errMsg);
  return undefined;
}
