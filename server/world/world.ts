import { Logins } from './logins';
import { Sessions } from './sessions';

export interface Corp {
  cid: string;
  name: string;
  disabled: boolean;
}

export interface User {
  uid: string;
  cid: string;
  account: string;
  areaCode: string;
  phone: string;
  email: string;
  name: string;
  enName: string;
  /** File id of the picture. */
  avatar: string;
  /** MD5 of the password in lower-case hexadecimal digits, as clients send it. */
  passwordDigest: string;
  /** False while the password is the one that the administrator gave out. */
  choseOwnPassword: boolean;
  /** Set: a device that never logged in before has to show a code sent by SMS. */
  checksNewDevices: boolean;
  devices: Set<string>;
  disabled: boolean;
}

export interface WorldOptions {
  /** Seconds for which an access token holds. */
  tokenLifetime: number;
  /** The code of every SMS; without it each one gets its own. */
  smsCode?: string;
}

/** Everything that the server knows, in memory. */
export class World {
  readonly corps = new Map<string, Corp>();
  readonly users = new Map<string, User>();
  readonly sessions: Sessions;
  readonly logins: Logins;

  constructor(options: WorldOptions) {
    this.sessions = new Sessions(() => this.now(), options.tokenLifetime);
    this.logins = new Logins(() => this.now(), options.smsCode);
  }

  /** Server time in seconds. */
  now(): number {
    return Math.floor(Date.now() / 1000);
  }
}
