import { dormixUriRE, isWebViewActUrl } from '../../../shared/apps/awake-links';
import { addUrlQuery, getParam } from '../../../shared/values/address';

declare global {
  /** Logs where clicked links lead. */
  var _debug_talq_url: unknown;
}

const PASSWORD = /会议密码：(\w+)/;

/** The meeting's password stands beside the link, for people. */
function withPassword(link: HTMLAnchorElement): string {
  const { href } = link;
  const message = dormixUriRE.test(href) && link.closest<HTMLElement>('.msg-info');
  // biome-ignore lint/performance/useDomNodeTextContent: the password ends where its line does
  const password = message ? PASSWORD.exec(message.innerText)?.[1] : undefined;
  const address = password ? addUrlQuery({ password }, href) : href;
  if (globalThis._debug_talq_url) console.log('pw-before:', href, 'pw-after:', address);
  return address;
}

function isForClient(address: string): boolean {
  const { pellin_sso_appid, PellinH5App, navappid } = getParam(address);
  return isWebViewActUrl(address) || Boolean(pellin_sso_appid || PellinH5App === '1' || navappid);
}

/** Takes the links that the client has something to do for; the others open by themselves. */
export const linkClicks =
  (openMsgUrl: (address: string) => unknown) =>
  (event: Pick<Event, 'target' | 'preventDefault'>): void => {
    const { target } = event;
    const link = target instanceof Element ? target.closest('a') : null;
    if (!(link instanceof HTMLAnchorElement) || !link.href) return;
    const address = withPassword(link);
    if (!isForClient(address)) return;
    event.preventDefault();
    void openMsgUrl(address);
  };
