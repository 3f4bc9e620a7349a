import { guardState, valueMap } from '../../../shared/state';

/** Why the server ended the login. */
export interface Kick {
  code: string;
  /** Server time, seconds since 1970. */
  time: number;
  /** The user did it, on a device of this kind. */
  isMyChange: boolean;
  isCurrDevice: boolean;
}

/** Who is logged in. */
export class LoginInfoState {
  /** The session by field name; a `token` in it means logged in. */
  readonly loginInfo = valueMap<unknown>();
  kick: Kick | false = false;

  constructor() {
    guardState(this);
  }
}
