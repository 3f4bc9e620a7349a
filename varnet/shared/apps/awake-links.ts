import { escapeRegExp } from 'lodash-es';
import settings from '../../../settings.json';
import { contactKey, messageKey, vantryKey } from '../app-config/constants';
import { addUrlQuery, getParam } from '../values/address';
import { table } from '../values/read';

const SCHEMES = '^(?:zelvox|pellin)://';

const HOSTS = [
  'dormix',
  'chat',
  'contracts',
  'vantry',
  'vantry_with_ns',
  'umapp',
  'message/open_message',
  'conference/showZoomVCWithParam',
  'conference/create_conference',
  'h5app/open',
];

const startsWith = (path: string): RegExp => new RegExp(SCHEMES + path);

/** A link of one of the client's own schemes. */
export const zelvoxRE = startsWith('');
/** A link that the client can do something with. */
export const zxUrlRE = startsWith(`(?:${HOSTS.join('|')})(?:$|[?/])`);
/** A meeting of the outside meeting client. */
export const zoomRE = startsWith('conference/showZoomVCWithParam');
/** A meeting on the organisation's own site, if it has one. */
const onMeetingSite = settings.meetingSite
  ? `|^https?://${escapeRegExp(new URL(settings.meetingSite).host)}/?\\?.*roomid=`
  : '';
/** A meeting in the video-meeting web app. */
export const dormixUriRE = new RegExp(`/fed/web-meeting${onMeetingSite}`);

const bareRE = startsWith('(\\w+)$');
const vantryNsRE = startsWith('vantry_with_ns');
const meetingRE = new RegExp(`(?:${SCHEMES}dormix|^https?://[^/?#]+/fed/web-meeting)(?:$|[?/])`);

/** The page's actions by the links that start them; the first match counts. */
const ACTIONS: [test: (link: string) => boolean, action: string][] = [
  [matches(startsWith('message/open_message')), 'toConversation'],
  [isMeeting, 'openH5App'],
  [matches(startsWith('h5app/open')), 'openH5App'],
  [matches(startsWith('conference/create_conference')), 'createConference'],
  [matches(startsWith('chat')), 'navToChat'],
  [matches(startsWith('contracts')), 'navToContracts'],
  [matches(vantryNsRE), 'navToVantryNS'],
  [matches(startsWith('vantry')), 'navToVantry'],
];

const BOUND = table<string>({ chat: messageKey, contracts: contactKey, vantry: vantryKey });

function matches(pattern: RegExp): (link: string) => boolean {
  return (link) => pattern.test(link);
}

function isMeeting(link: string): boolean {
  return meetingRE.test(link) || dormixUriRE.test(link);
}

/** The navigation item that a link without anything after its host stands for. */
export function getBindNavKeyByAwakeUrl(link?: string | null): string | null {
  const host = bareRE.exec(link ?? '')?.[1];
  return (host && BOUND[host]) || null;
}

export const isVantryNsUrl = (link?: string | null): boolean => vantryNsRE.test(link ?? '');

/** Whether the page runs the link itself, without the host. */
export const isWebViewActUrl = (link: string): boolean => ACTIONS.some(([test]) => test(link));

/** Runs the link as an action of the page; true when one was started. */
export function zxurl2fun(link: string, params: Record<string, string> = getParam(link)): boolean {
  const actions = window._wvq_navtiveBridgeActions ?? {};
  for (const [test, name] of ACTIONS) {
    if (!test(link)) continue;
    const action = actions[name];
    if (action) {
      if (name === 'openH5App' && isMeeting(link) && !params.appId) params.appId = 'dormix';
      void action(params);
      return true;
    }
    // Such a link passes the last test too, but means another place.
    if (name === 'navToVantryNS') return false;
  }
  return false;
}

/** Runs the link as an action of the page, else opens it through the window, where the host decides. */
export function zxurlOpen(link: string, tabAppId?: string, params?: Record<string, string>): void {
  let address = link;
  let given = params;
  if (tabAppId) {
    given = getParam(link);
    if (!given.tabappid) {
      given.tabappid = tabAppId;
      address = addUrlQuery({ tabappid: tabAppId }, link);
    }
  }
  if (!zxurl2fun(address, given)) window.open(address);
}
