import { fileURLToPath } from 'node:url';
import { trustedHosts } from '../../config';
import type { MainLogic } from '../../main-logic';
import type { Page } from '../../types';
import { isMiniAppPage } from '../miniapps/page-server';
import { isWebAddress, parseUrl } from '../util/address';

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

function isTrustedAddress(main: MainLogic, address: string): boolean {
  const contentServer = parseUrl(main.bridge.getWebFedConf())?.host;
  return isWebAddress(address) && [...trustedHosts, contentServer].includes(new URL(address).host);
}

/** Any link in a message can open a browser window; only pages of the organisation may ask for the user's data. */
export const isTrustedPage = (main: MainLogic, page: Page): boolean =>
  isTrustedAddress(main, page.getURL());

/** Whether the client itself, or an app of the organisation, has its pages there. */
export function isOurAddress(main: MainLogic, address: string): boolean {
  const url = parseUrl(address);
  // Nothing but our own pages is opened from the disk.
  if (url?.protocol === 'file:' || isMiniAppPage(address)) return true;
  const isOfApp = isWebAddress(address) && main.bridge.getAppHosts().has(url?.host ?? '');
  return isOfApp || isTrustedAddress(main, address);
}
