import { fileURLToPath } from 'node:url';
import { trustedHosts } from '../../config';
import type { MainLogic } from '../../main-logic';
import type { Page } from '../../types';
import { parseUrl } from '../util/address';

/** Whether the address is that of the file, whatever parameters it has. */
export function isAddressOf(address: string, path: string): boolean {
  try {
    return fileURLToPath(address) === path;
  } catch {
    return false;
  }
}

/** Whether the page is that file of ours, and not one that somebody sent and the user dropped on the window. */
export function isFile(page: Page, path: string): boolean {
  return isAddressOf(page.getURL(), path);
}

/** Any link in a message can open a browser window; only pages of the organisation may ask for the user's data. */
export function isTrustedPage(main: MainLogic, page: Page): boolean {
  const url = parseUrl(page.getURL());
  if (!url || !/^https?:$/.test(url.protocol)) return false;
  return [...trustedHosts, parseUrl(main.bridge.getWebFedConf())?.host].includes(url.host);
}
