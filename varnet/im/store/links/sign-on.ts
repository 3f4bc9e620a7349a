import type { StillCounts } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { mainAction } from '../../../shared/page';
import { addUrlQuery } from '../../../shared/values/address';
import { belongsTo } from '../../../shared/values/web-host';
import { requestTip } from '../../../shared/widgets/request-tip';

/**
 * The address with what signs the user on to the app that it names; unchanged where it names none, or leads
 * out of the app's domain. Nothing when the user has been told why it doesn't open.
 */
export async function signedOn(
  url: string,
  { pellin_sso_appid: appId, appid }: Record<string, string>,
  isWanted: StillCounts,
): Promise<string | undefined> {
  const ask = mainAction()?.mainInfo.getSsoParams;
  if (!appId || !ask) return url;
  const { errMsg, ...proof } = await ask(appId);
  if (errMsg) {
    if (!isWanted()) return undefined;
    const told = getText('openLink.signOn', '打开应用失败：$0', [errMsg]);
    requestTip.show({ errMsg: told, errStatus: 'error' });
    return undefined;
  }
  if (!belongsTo(url, proof.secureDomain)) return url;
  return addUrlQuery(appid ? proof : { ...proof, appid: appId }, url);
}
