import { set } from 'lodash-es';
import type { Rec } from '../../../types';

/**
 * The server's time at login, and the time that has passed since. The machine's own clock isn't
 * used, because users and time servers may set it; only before a login, the time comes from there.
 */
const clock = { serverSeconds: 0, passed: () => Date.now() };

/** What the library knows of the session; requests are built from it. */
class SessionData {
  uid = '';
  cid = '';
  token = '';
  refresh_token = '';
  access_token = '';
  dev_type = '';
  client_ver = '';
  /** The address the user logs in at: token requests go there. */
  ip = '';
  /**
   * New profiles are merged into this one, so that one with few fields loses nothing. For another
   * user, it begins empty.
   */
  user_info: Rec = {};
  /** Host type ("web_client", "web_go", ...) -> its addresses, the best first. */
  addrConf: Record<string, string[]> = {};
  login_away_type = '';
  client_umid?: string;
  /** The last token answer. */
  tokenData?: Rec;

  get server_time(): number {
    return clock.serverSeconds + Math.round(clock.passed() / 1000);
  }

  set server_time(seconds: number | string) {
    clock.serverSeconds = Number(seconds);
    const setAt = performance.now();
    clock.passed = () => performance.now() - setAt;
  }
}

/** The one session record of the page, shared by every library instance. */
export const geData = new SessionData();

/** The copy that one library instance hands to its facades. */
export class InitGeData extends SessionData {
  setData(path: string, value: unknown): void;
  setData(path: string): (value: unknown) => void;
  setData(path: string, ...rest: [unknown?]): unknown {
    if (rest.length === 0) return (value: unknown) => this.setData(path, value);
    set(this, path, rest[0]);
  }
}
