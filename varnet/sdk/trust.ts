import settings from '../../settings.json';
import { loginAddress, loginText, mainAction } from '../shared/page';
import { local } from '../shared/page/storage';
import { getParam } from '../shared/values/address';
import { record, text } from '../shared/values/read';
import { belongsTo, webHost } from '../shared/values/web-host';
import type { AppBridge, CallContext } from './api/types';
import { appsAt } from './app-places';
import type { PageLocation } from './channel';

/**
 * Whose a page is. Some are the organisation's: those of its own servers, of the team space, and of the apps
 * of the user's list, each at its own place. Any other is a stranger's, which anybody can have put into a
 * message. Where the page is now decides, and never what it says of itself.
 */

/** The servers of the organisation, by host and port. */
const trustedHosts = (): string[] =>
  [...(settings.trustedHosts as string[]), location.host, webHost(loginAddress('web_fed'))].filter(
    Boolean,
  );

/** The team space, and the quick actions on the server that the user has logged in to. */
const clientHosts = (): string[] =>
  [mainAction()?.mainInfo.getVantryNav()?.url ?? '', local.getServerIp()]
    .map(webHost)
    .filter(Boolean);

const originsAt = (hosts: readonly string[]): string[] =>
  hosts.flatMap((host) => [`https://${host}`, `http://${host}`]);

/** Where the organisation has its pages: on its servers, and those of its apps. */
export const ourOrigins = (apps: readonly string[] = []): string[] => [
  ...new Set(originsAt([...trustedHosts(), ...clientHosts(), ...apps])),
];

export const originOf = (other?: CallContext): string => text(record(other?.location).origin) ?? '';

export const addressOf = (other?: CallContext): string => text(record(other?.location).href) ?? '';

/** Whether a call comes from a page of the organisation's own servers. */
export const isWhiteListDomain = (other?: CallContext): boolean =>
  originsAt(trustedHosts()).includes(originOf(other));

const hostOf = (other?: CallContext): string => webHost(originOf(other));

const isOfClient = (other?: CallContext): boolean => clientHosts().includes(hostOf(other));

/** Whether it comes from the place at which the shell has opened the app. */
const isListed = ({ listedOrigin }: AppBridge, other?: CallContext): boolean =>
  listedOrigin !== '' && originOf(other) === listedOrigin;

type SsoParams = Record<string, string | undefined>;

/** Whether the page lies in the domain that the server names for the app. */
async function isInDomainOf(appId: string, other?: CallContext, known?: SsoParams) {
  const params = known ?? (appId ? await mainAction()?.mainInfo.getSsoParams(appId) : undefined);
  return belongsTo(addressOf(other), params?.secureDomain);
}

/** Which app the page says it is: a claim, good for nothing but to ask where that app has its pages. */
const claimedApp = (other?: CallContext): string => {
  const { appid, pellin_sso_appid } = getParam(addressOf(other));
  return appid || pellin_sso_appid || '';
};

async function lookUp(other: CallContext): Promise<boolean> {
  if (isWhiteListDomain(other) || isOfClient(other)) return true;
  if ((await appsAt(hostOf(other))).length > 0) return true;
  return isInDomainOf(claimedApp(other), other);
}

const MOST_FOUND = 1000;
/** A server that couldn't be reached said nothing of a page. */
const ASKED_AGAIN_MS = 10_000;

/** What was found out, by the user and by the place of the page. */
const found = new Map<string, Promise<boolean>>();

/** Whether the organisation has its pages there. */
export function isOurPlace(location: PageLocation): Promise<boolean> {
  const other = { location };
  const place = [loginText('uid'), location.origin, claimedApp(other)].join(' ');
  const known = found.get(place);
  if (known) return known;
  if (found.size >= MOST_FOUND) found.clear();
  const answer = lookUp(other);
  found.set(place, answer);
  const forget = () => setTimeout(() => found.delete(place), ASKED_AGAIN_MS);
  answer.then((isOurs) => !isOurs && forget(), forget);
  return answer;
}

export const isStranger = async (app: AppBridge, other?: CallContext): Promise<boolean> =>
  !isListed(app, other) && !(other && (await isOurPlace(other.location)));

/** Whether a page may learn who the user is to an app: each for itself, and those of our own for all. */
export async function maySignOn(
  app: AppBridge,
  other: CallContext | undefined,
  appId: string,
  known: SsoParams,
): Promise<boolean> {
  if (isWhiteListDomain(other) || isOfClient(other)) return true;
  if (isListed(app, other) && app.id === appId) return true;
  if (await isInDomainOf(appId, other, known)) return true;
  return (await appsAt(hostOf(other))).includes(appId);
}

export const refused = (what: string, other?: CallContext) => {
  const address = addressOf(other);
  const where = address && `，应用URL：${address}`;
  return { _code: '400', errmsg: `H5APP 缺少 ${what} 权限${where}` };
};
