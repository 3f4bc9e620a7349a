import settings from '../../settings.json';
import { getParam } from '../shared/address';
import { loginAddress, mainAction } from '../shared/page';
import { record, text } from '../shared/read';
import { belongsTo, webHost } from '../shared/web-host';
import type { AppBridge, CallContext } from './api/types';

/** The servers of the organisation, by host and port. */
const trustedHosts = (): string[] =>
  [...(settings.trustedHosts as string[]), location.host, webHost(loginAddress('web_fed'))].filter(
    Boolean,
  );

const originOf = (other?: CallContext): string => text(record(other?.location).origin) ?? '';

export const addressOf = (other?: CallContext): string => text(record(other?.location).href) ?? '';

/** Whether a call comes from a page of the organisation's own servers. */
export function isWhiteListDomain(other?: CallContext): boolean {
  const origin = originOf(other);
  return trustedHosts().some((host) => [`http://${host}`, `https://${host}`].includes(origin));
}

/** Whether it comes from the place at which the organisation's list has the app. */
const isListed = ({ listedOrigin }: AppBridge, other?: CallContext): boolean =>
  listedOrigin !== '' && originOf(other) === listedOrigin;

type SsoParams = Record<string, string | undefined>;

export const refused = (what: string, other?: CallContext) => {
  const address = addressOf(other);
  const where = address && `，应用URL：${address}`;
  return { _code: '400', errmsg: `H5APP 缺少 ${what} 权限${where}` };
};

/** Which app the page says it is: a claim, good for nothing but to ask where that app has its pages. */
export const claimedApp = (other?: CallContext): string => {
  const { appid, pellin_sso_appid } = getParam(addressOf(other));
  return appid || pellin_sso_appid || '';
};

/**
 * Whether a page may learn who the user is: one of ours, an app at its own place, or a page in the domain
 * that the server names for the app that is asked for.
 */
export async function maySignOn(
  app: AppBridge,
  other: CallContext | undefined,
  appId: string,
  known?: SsoParams,
): Promise<boolean> {
  if (isWhiteListDomain(other) || isListed(app, other)) return true;
  const params = known ?? (appId ? await mainAction()?.mainInfo.getSsoParams(appId) : undefined);
  return belongsTo(addressOf(other), params?.secureDomain);
}
