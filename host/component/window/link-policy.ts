import { BrowserWindow, type LoadURLOptions } from 'electron';
import { dormixUrlPrefixs, meetingSite, umappUrlPrefixs, zoomUrlPrefix } from '../../config';
import type { MainLogic } from '../../main-logic';
import { system } from '../../system';
import type { HostWindow, Page } from '../../types';
import { isOurAddress } from '../bridge/trust';
import { isMiniAppPage } from '../miniapps/page-server';
import { processZelvoxProtocol } from '../protocol';
import { isWebAddress, parseUrl, readQuery } from '../util/address';
import { openOutside } from './open-outside';
import { tellPage } from './tell-page';

/** Takes a link, or leaves it to the next rule. */
type Rule = (main: MainLogic, link: string) => boolean;

/** Where a link goes that would open a new window. The first rule that takes it decides. */
const rules: Rule[] = [
  (_main, link) => isMiniAppPage(link),
  openIndependentWindow,
  processZelvoxProtocol,
  openOutsideMeeting,
  openMiniApp,
  openVideoMeeting,
];

/**
 * No page ever gets a child window of the platform's own. What a form sends to a new window stays in the client, since
 * only an address can be handed on. A stranger's page sends in the user's name to nobody but its own server.
 */
export function bindLinkPolicy(
  main: MainLogic,
  page: Page,
  openForm: (url: string, form: LoadURLOptions) => void,
): void {
  page.setWindowOpenHandler(({ url, postBody, referrer }) => {
    const origin = parseUrl(referrer?.url)?.origin;
    const maySend = origin === parseUrl(url)?.origin || isOurAddress(main, referrer?.url ?? '');
    if (postBody && maySend && isWebAddress(url)) {
      const extraHeaders = `Content-Type: ${postBody.contentType}\nOrigin: ${origin}`;
      openForm(url, { postData: postBody.data, extraHeaders });
    } else followLink(main, url);
    return { action: 'deny' };
  });
}

export function followLink(main: MainLogic, link: string): void {
  if (!rules.some((rule) => rule(main, link))) void openOutside(main, link);
}

function openIndependentWindow(main: MainLogic, link: string): boolean {
  if (!link.includes('pl_independent_win=1') || !isWebAddress(link)) return false;
  const open = link.includes('pl_multi_instance=1') ? undefined : findWindow(link);
  if (open) {
    tellPage(open.webContents, 'onBlockedUrl', link);
    open.plCustomizedShow();
  } else {
    main.bridge.openBrowserWindow({ url: link });
  }
  return true;
}

function findWindow(link: string): HostWindow | undefined {
  const address = cut(link);
  return (BrowserWindow.getAllWindows() as Partial<HostWindow>[]).find(
    (win): win is HostWindow =>
      win._plInitialUrl !== undefined && cut(win._plInitialUrl) === address,
  );
}

const cut = (link: string) => link.split(/[?#]/, 1)[0];

function openOutsideMeeting(main: MainLogic, link: string): boolean {
  if (!begins(link, zoomUrlPrefix)) return false;
  if (system.isWindows) void main.bridge.openWindowsZoom({ isJoinZoom: true });
  else void main.bridge.openZoomFull({ invite_url: link });
  return true;
}

function openMiniApp(main: MainLogic, link: string): boolean {
  if (!begins(withPlaceholder(main, link), umappUrlPrefixs)) return false;
  const query = readQuery(new URL(link).searchParams);
  if (!query.appId && !query.app_id) return false;
  void main.bridge.openMiniAppFull(query);
  return true;
}

function openVideoMeeting(main: MainLogic, link: string): boolean {
  if (!begins(withPlaceholder(main, link), dormixUrlPrefixs)) return false;
  const { host, pathname, searchParams } = new URL(link);
  const isMeeting =
    host === 'dormix' || pathname === '/fed/web-meeting/' || host === parseUrl(meetingSite)?.host;
  if (isMeeting) void main.appSdk.openDormix(readQuery(searchParams));
  return isMeeting;
}

function begins(link: string, prefixes: string[]): boolean {
  return prefixes.some((prefix) => link.startsWith(prefix));
}

/** The settings name the content server "<web-fed>", since each deployment has its own. */
function withPlaceholder(main: MainLogic, link: string): string {
  const webFed = main.bridge.getWebFedConf();
  return webFed ? link.replace(webFed, () => '<web-fed>') : link;
}
