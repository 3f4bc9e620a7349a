import clientIdentity from '../../shared/app-config';
import { getCurrTs } from '../../shared/shared-utils';
import { store } from '../store';
import type { Kick } from '../store/login-info/state';
import { wsLog } from './ws-log';

/** The device type of a change made by an administrator or by the user elsewhere. */
const ANY_DEVICE = '6';

interface KickNotice {
  notice?: { content?: { dev_type?: unknown } };
  notice_data?: string;
  sdk_err_code?: string;
  server_time?: number;
}

function isThisDevice(data: string | undefined): boolean {
  try {
    return JSON.parse(data ?? '')?.deviceid === clientIdentity.client_umid;
  } catch {
    return false;
  }
}

function readKick(push: KickNotice): Kick {
  const device = push.notice?.content?.dev_type;
  const isMyChange =
    device === undefined ||
    device === null ||
    device === '' ||
    [clientIdentity.dev_type, ANY_DEVICE].includes(String(device));
  return {
    code: String(push.sdk_err_code ?? ''),
    // Only some of the notices carry it.
    time: Number(push.server_time) || getCurrTs(),
    isMyChange,
    isCurrDevice: isThisDevice(push.notice_data),
  };
}

/** The server has ended the login: the login page tells why. */
export function onKicked(push: KickNotice): void {
  wsLog('强制下线', push);
  store.action.loginInfo.setKick(readKick(push));
  void store.action.loginInfo.logout({ offline: true });
}
