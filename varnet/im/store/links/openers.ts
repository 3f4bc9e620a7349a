import { handsFree } from '../../../shared/answers/free-hands';
import { choosePlace } from '../../../shared/answers/here';
import { zelvoxRE, zxurl2fun, zxurlOpen } from '../../../shared/apps/awake-links';
import { getText } from '../../../shared/lang';
import { bus, mainAction } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import { preprocessUrl } from '../../../shared/shared-utils';
import { getParam, pageParams } from '../../../shared/values/address';
import { webHost } from '../../../shared/values/web-host';
import { showDevelopingNotice } from '../../../shared/widgets/dialogs';
import { requestTip } from '../../../shared/widgets/request-tip';
import { isTrusted, openable } from './address';
import type { SidePanel } from './side-panel';
import { signedOn } from './sign-on';

/** A window, the panel beside the messages, or the view of an app in the navigation column. */
type Place = 'window' | 'panel' | 'unseen' | { app: string };

interface OpenOptions {
  /** "os.browser": outside the client. */
  urltarget?: string;
}

export function openers({ setSideIframe }: Pick<SidePanel, 'setSideIframe'>) {
  /**
   * Opens an address in the place meant for it. Pages learn who the user is only where they may,
   * and no foreign page stands in the place of one of the organisation's apps.
   */
  function show(url: string, place: Place): void {
    const isInside = webHost(url) !== '';
    if (isInside && typeof place === 'object' && isTrusted(url)) {
      mainAction()?.mainInfo.setCurrent(place.app, { url, appid: place.app });
    } else if (isInside && (place === 'panel' || place === 'unseen')) {
      setSideIframe({ url, visible: true, hide: place === 'unseen' });
    } else window.open(url, '_blank', 'noopener');
  }

  /** Opens the address of a link in a message. */
  async function openMsgUrl(address: unknown): Promise<void> {
    const url = openable(address);
    if (!url) return;
    const params = getParam(url);
    if (zxurl2fun(url, params)) return;
    choosePlace();
    const isWanted = handsFree();
    const signed = await signedOn(url, params, isWanted);
    if (!signed || !isWanted()) return;
    const { PellinH5App, navappid: app } = params;
    if (PellinH5App === '1') show(signed, 'panel');
    else show(signed, app ? { app } : 'window');
  }

  async function openWebPage(url: string, isOutside: boolean): Promise<void> {
    const params = getParam(url, true);
    const isWanted = handsFree();
    const signed = await signedOn(url, params, isWanted);
    if (!signed || !isWanted()) return;
    const { navappid: app, open_window } = params;
    if (app) return show(signed, { app });
    if (isOutside && open_window !== 'hidden') return show(signed, 'window');
    show(signed, isOutside ? 'unseen' : 'panel');
    bus()?.emit('hideRightMenus');
  }

  /**
   * Opens an address that belongs to a conversation. The user has chosen the conversation already,
   * so this doesn't count as another choice.
   */
  async function openUrlBeside(
    address?: string,
    { urltarget }: OpenOptions = {},
    inNewWindow?: boolean,
  ): Promise<void> {
    if (!address) {
      const errMsg = getText('openLink.noAddress', '参数错误，缺少要打开的目标URL。');
      return requestTip.show({ errMsg, errStatus: 'error' });
    }
    const url = preprocessUrl(address);
    const params = getParam(url, true);
    const isOutside = urltarget === 'os.browser' || params.target === 'new';
    if (zelvoxRE.test(url)) zxurlOpen(url);
    else if (/^https?:/i.test(url)) await openWebPage(url, inNewWindow ?? isOutside);
    else if (url.includes('view=userProfile')) bus()?.emit(main.personalInfo, { uid: params.uid });
    else showDevelopingNotice();
  }

  /** Opens an address that one of the client's own screens names. */
  function openUrl(...page: Parameters<typeof openUrlBeside>): Promise<void> {
    choosePlace();
    return openUrlBeside(...page);
  }

  /** The client's own address may name a page to start with. */
  function showFirstPage(): void {
    const { h5appUrl } = pageParams;
    if (h5appUrl && webHost(h5appUrl)) show(h5appUrl, 'panel');
  }

  return { openMsgUrl, openUrl, openUrlBeside, showFirstPage };
}
