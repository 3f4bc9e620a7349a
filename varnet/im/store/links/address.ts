import settings from '../../../../settings.json';
import { loginText, mainState } from '../../../shared/page';
import { preprocessUrl, supUrlProtocol } from '../../../shared/shared-utils';
import { list, record, text } from '../../../shared/values/read';
import { webHost } from '../../../shared/values/web-host';

const OPENED = /^(?:(?:https?|zelvox|pellin):\/\/|mailto:)/i;
/** Tells a scheme ("mailto:") from a host with its port ("host:80"). */
const OTHER_SCHEME = /^[a-z][a-z\d+.-]*:(?!\d)/i;

/**
 * The address as links and windows may have it, whoever wrote it; empty for one that could run a script or
 * reach into this machine.
 */
export function openable(address: unknown): string {
  const given = preprocessUrl(text(address) ?? '').trim();
  const isRefused = !OPENED.test(given) && OTHER_SCHEME.test(given);
  const complete = isRefused || OPENED.test(given) ? given : supUrlProtocol(given);
  return !isRefused && URL.canParse(complete) ? complete : '';
}

/** Whether an address lies on a server that the login has named. */
export function isOurs(address: string): boolean {
  const host = webHost(address);
  const hosts = Object.values(record(mainState()?.loginInfo.loginInfo.get('addrConf')));
  const named = hosts.flatMap(list).map((entry) => text(entry) ?? text(record(entry).address));
  return (
    host !== '' && [loginText('imgUrlPrefix'), ...named].some((one = '') => webHost(one) === host)
  );
}

/** Whether the address's pages may stand in the place of one of the organisation's apps. */
export const isTrusted = (address: string): boolean =>
  isOurs(address) || (settings.trustedHosts as string[]).includes(webHost(address));
