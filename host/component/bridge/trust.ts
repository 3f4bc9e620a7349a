import { trustedHosts } from '../../config';
import type { MainLogic } from '../../main-logic';
import type { Page } from '../../types';
import { parseUrl } from '../util/address';

/** A page from the application's own files. */
export function isOwnPage(page: Page): boolean {
  return parseUrl(page.getURL())?.protocol === 'file:';
}

/** Any link in a message can open a browser window; only pages of the organisation may ask for the user's data. */
export function isTrustedPage(main: MainLogic, page: Page): boolean {
  const url = parseUrl(page.getURL());
  if (!url || !/^https?:$/.test(url.protocol)) return false;
  return [...trustedHosts, parseUrl(main.bridge.getWebFedConf())?.host].includes(url.host);
}
