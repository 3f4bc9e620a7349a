/*
 * Wires the parts of the login together and returns their functions as one object. The parts are
 * factories that close over the shared state; `record` and `fill` are made first because entering,
 * leaving, passwords and renewal build on them. The call has effects of its own, too: it
 * initialises the session record, drops a formerly stored password and listens for renewed tokens.
 */
import { packConfig } from '../../../shared/app-config';
import { io } from '../../io';
import type { StoreState } from '..';
import type { MainInfoAction } from '../main-info';
import type { UserInfoAction } from '../user-info';
import { fillAddresses } from './addresses';
import { dropFormerPassword, renewRefreshToken } from './credentials';
import { filling } from './fill';
import { kept } from './kept';
import { logIn } from './log-in';
import { logOut } from './log-out';
import { passwords } from './passwords';
import { qrCode } from './qr-code';
import { renewal } from './renewal';
import { turnToServerOfStart } from './server-of-start';
import { sessionRecord } from './session-record';

export { LoginInfoState } from './state';

/** All that changes `LoginInfoState`. A duty is a file here and a line below. */
export function loginInfoActions(
  states: StoreState,
  userInfo: UserInfoAction,
  mainInfo: MainInfoAction,
) {
  const { loginInfo: state } = states;
  const record = sessionRecord(state);
  const fill = filling(states, userInfo, record);
  const entering = logIn(states, mainInfo, fill);
  const leaving = logOut(states, record);

  record.init();
  dropFormerPassword();
  turnToServerOfStart();
  // The new refresh token is stored at once: if anything fails afterwards, the next start needs it.
  io.login.ToRenewed.on(({ refresh_token }) => renewRefreshToken(refresh_token));
  const { authTransparent } = packConfig.login;
  // Follows the choice of the server, which the login needs. It isn't awaited, so the actions are
  // returned before the login's answer arrives.
  if (authTransparent) void entering.authLogin(authTransparent);

  return {
    state,
    // Without an `addrConf` the names in brackets stay as they are.
    preprocessUrl: (url = ''): string => fillAddresses(url, state.loginInfo.get('addrConf')),
    ...record,
    ...kept(),
    ...entering,
    ...leaving,
    ...qrCode(states, mainInfo, fill),
    ...passwords(states, { record, logIn: entering, logOut: leaving }),
    ...renewal(states, { mainInfo, record, fill, logOut: leaving }),
  };
}

export type LoginInfoAction = ReturnType<typeof loginInfoActions>;
