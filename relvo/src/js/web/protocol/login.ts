import { errCode } from '../../helpers/err-code';
import type { PushDescriptor, Rec, RequestDescriptor } from '../../types';
import { isRecord } from '../../util/is-record';
import { toPlainObject } from '../../util/to-plain-object';
import { geData } from '../data-handle/main';
import { KeepAlive, Login, Logout } from '../interface/login';

export const login: RequestDescriptor = {
  key: '1000',
  interface: (data) => toPlainObject(Login(data)),
};

export const logout: RequestDescriptor = {
  key: '1002',
  interface: () => toPlainObject(Logout()),
};

export const keepAlive: RequestDescriptor = {
  key: '100',
  interface: () => toPlainObject(KeepAlive()),
};

const kickTypes: Readonly<Record<string, string>> = {
  '2': errCode.TIREN_LOGIN_ELSEWHERE,
  '3': errCode.TIREN_ACTIVE_KICK,
};

const kickEvents: Readonly<Record<string, string>> = {
  '1': errCode.TIREN_MODIFY_PASSWORD,
  '2': errCode.TIREN_USER_DISABLE,
  '3': errCode.TIREN_USER_DELETE,
  '4': errCode.TIREN_FORCED_MODIFY_PASSWORD,
  '7': errCode.TIREN_ORG_DISABLE,
};

export const commonNoticeKicked: PushDescriptor = {
  key: '1003',
  condition: ({ notice_type }) => String(notice_type) in kickTypes,
};

function readNotice(push: Rec): Rec {
  const notice: unknown = typeof push.notice === 'string' ? JSON.parse(push.notice) : push.notice;
  return isRecord(notice) ? notice : {};
}

/** The server sends this device off. `sdk_err_code` says why. */
export const kicked: PushDescriptor[] = [
  {
    ...commonNoticeKicked,
    fnData: (push) => ({ ...push, sdk_err_code: kickTypes[String(push.notice_type)] }),
  },
  {
    key: '10024',
    condition: (push) => readNotice(push).protocol === '1007',
    fnData: (push) => {
      const notice = readNotice(push);
      const event = isRecord(notice.content) && notice.content.event;
      if (!event) return { ...push, notice };
      const sdk_err_code = kickEvents[String(event)] ?? `1007${event}`;
      return { ...push, notice, sdk_err_code, server_time: String(geData.server_time) };
    },
  },
];
