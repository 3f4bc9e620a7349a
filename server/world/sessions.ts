import { randomBytes } from 'node:crypto';

export interface Device {
  /** "1" Windows, "2" macOS, "3" Android, "4" iOS, "5" a browser or another system. */
  type: string;
  id: string;
}

export interface Session {
  /** Stays when the tokens are refreshed. */
  login: string;
  uid: string;
  cid: string;
  device: Device;
  accessToken: string;
  refreshToken: string;
  opened: number;
  /** End of the access token, in seconds. */
  expires: number;
}

const token = () => randomBytes(24).toString('hex');

/** Who is logged in where. A refreshed session gets tokens of its own. */
export class Sessions {
  readonly #byAccess = new Map<string, Session>();
  readonly #byRefresh = new Map<string, Session>();
  readonly #replaced = new WeakMap<Session, Session>();

  constructor(
    private readonly now: () => number,
    private readonly lifetime: number,
  ) {}

  open(user: { uid: string; cid: string }, device: Device, login = token()): Session {
    this.#forgetExpired();
    const session: Session = {
      login,
      uid: user.uid,
      cid: user.cid,
      device,
      accessToken: token(),
      refreshToken: token(),
      opened: this.now(),
      expires: this.now() + this.lifetime,
    };
    this.put(session);
    return session;
  }

  get all(): Session[] {
    return [...new Set([...this.#byAccess.values(), ...this.#byRefresh.values()])];
  }

  put(session: Session): void {
    this.#byAccess.set(session.accessToken, session);
    this.#byRefresh.set(session.refreshToken, session);
  }

  find(accessToken: string): Session | undefined {
    const session = this.#byAccess.get(accessToken);
    if (!session || session.expires <= this.now()) return undefined;
    this.#forgetReplaced(session);
    return session;
  }

  refresh(refreshToken: string, uid: string): Session | undefined {
    const old = this.#byRefresh.get(refreshToken);
    if (!old || old.uid !== uid) return undefined;
    this.#forgetReplaced(old);
    const session = this.open(old, old.device, old.login);
    this.#replaced.set(session, old);
    return session;
  }

  /** Ends a login with all the tokens that it was given. */
  end({ uid, login }: Session): void {
    for (const session of this.of(uid).filter((one) => one.login === login)) {
      this.#byAccess.delete(session.accessToken);
      this.#byRefresh.delete(session.refreshToken);
    }
  }

  of(uid: string): Session[] {
    return [...this.#byAccess.values()].filter((session) => session.uid === uid);
  }

  /** An old refresh token lives until its successor is used: the answer that carried it may be lost. */
  #forgetReplaced(session: Session): void {
    const old = this.#replaced.get(session);
    if (!old) return;
    this.#byRefresh.delete(old.refreshToken);
    this.#replaced.delete(session);
  }

  #forgetExpired(): void {
    for (const [key, { expires, refreshToken }] of this.#byAccess) {
      if (expires <= this.now() && !this.#byRefresh.has(refreshToken)) this.#byAccess.delete(key);
    }
  }
}
