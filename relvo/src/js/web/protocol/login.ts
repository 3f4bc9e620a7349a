/*
 * Declares the login, logout and keep-alive requests and the two pushes that end a session. A kick
 * arrives either as a common notice with a `notice_type` or as a pass-through notice with an
 * event; `fnData` adds `sdk_err_code` in both cases, so a listener can read the reason in one
 * place.
 */
import { errCode } from '../../helpers/err-code';
import type { PushDescriptor } from '../../types';
import { p2pNotice, protocol } from '../const';
import { geData } from '../data-handle/main/ge-data';
import { noticeParse } from '../data-handle/msg-analysis';
import { KeepAlive, Login, Logout } from '../interface/login';
import { transferNoticeArrivingKicked } from './msg';
import { request } from './request';

export const login = request(protocol.CMD_LOGIN, Login);
export const logout = request(protocol.CMD_LOGOUT, Logout);
export const keepAlive = request(protocol.CMD_CLIENT_KEEPALIVE, KeepAlive);

const kickTypes: Readonly<Record<string, string>> = {
  '2': errCode.TIREN_LOGIN_ELSEWHERE,
  '3': errCode.TIREN_ACTIVE_KICK,
};

const kickEvents: Readonly<Record<string, string>> = {
  [p2pNotice.KICKED_EVENT_MODIFY_PASSWORD]: errCode.TIREN_MODIFY_PASSWORD,
  [p2pNotice.KICKED_EVENT_USER_DISABLE]: errCode.TIREN_USER_DISABLE,
  [p2pNotice.KICKED_EVENT_USER_DELETE]: errCode.TIREN_USER_DELETE,
  [p2pNotice.KICKED_EVENT_FORCED_MODIFY_PASSWORD]: errCode.TIREN_FORCED_MODIFY_PASSWORD,
  [p2pNotice.KICKED_EVENT_ORG_DISABLE]: errCode.TIREN_ORG_DISABLE,
};

export const commonNoticeKicked: PushDescriptor = {
  key: protocol.CMD_COMMON_NOTICE,
  // Own keys only, compared as text: 2 and '2' both match, while '1' or an inherited name does
  // not.
  condition: ({ notice_type }) => Object.hasOwn(kickTypes, String(notice_type)),
};

/** The server sends this device off; `sdk_err_code` says why. */
export const kicked: PushDescriptor[] = [
  {
    ...commonNoticeKicked,
    fnData: (push) => ({ ...push, sdk_err_code: kickTypes[String(push.notice_type)] }),
  },
  {
    ...transferNoticeArrivingKicked,
    fnData: (push) => {
      const { event } = noticeParse(push);
      // Without an event there is no reason to derive, and the push goes on as it came.
      if (!event) return push;
      // An event outside the table gets protocol and event joined: '1007' and 5 give '10075'.
      const sdk_err_code = kickEvents[String(event)] ?? `${p2pNotice.KICKED_PROTOCOL}${event}`;
      return { ...push, sdk_err_code, server_time: String(geData.server_time) };
    },
  },
];
