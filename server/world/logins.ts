import { randomBytes, randomInt } from 'node:crypto';
import type { User } from './world';

interface Code {
  code: string;
  expires: number;
}

interface QrCode {
  /** Settled with the user who confirms the login on a phone. */
  confirmed: Promise<User>;
  confirm(user: User): void;
  expires: number;
}

const SMS_SECONDS = 300;

/** What stands between a password and a token: keys of verified accounts, SMS codes, QR codes. */
export class Logins {
  readonly #keys = new Map<string, User>();
  readonly #codes = new Map<string, Code>();
  readonly #qrCodes = new Map<string, QrCode>();

  constructor(
    private readonly now: () => number,
    private readonly fixedSmsCode?: string,
  ) {}

  /** A key that buys one token. */
  keyFor(user: User): string {
    const key = randomBytes(16).toString('hex');
    this.#keys.set(key, user);
    return key;
  }

  redeem(key: string): User | undefined {
    const user = this.#keys.get(key);
    this.#keys.delete(key);
    return user;
  }

  sendCode(phone: string): string {
    const code = this.fixedSmsCode ?? String(randomInt(100_000, 1_000_000));
    this.#codes.set(phone, { code, expires: this.now() + SMS_SECONDS });
    return code;
  }

  /** A right code is used up. */
  checkCode(phone: string, code: string): boolean {
    const sent = this.#codes.get(phone);
    if (!sent || sent.code !== code || sent.expires < this.now()) return false;
    this.#codes.delete(phone);
    return true;
  }

  newQrCode(seconds: number): string {
    const key = randomBytes(16).toString('hex');
    let confirm: QrCode['confirm'] = () => {};
    const confirmed = new Promise<User>((done) => {
      confirm = done;
    });
    this.#qrCodes.set(key, { confirmed, confirm, expires: this.now() + seconds });
    return key;
  }

  qrCode(key: string): QrCode | undefined {
    const code = this.#qrCodes.get(key);
    return code && code.expires > this.now() ? code : undefined;
  }

  newestQrCode(): QrCode | undefined {
    return [...this.#qrCodes.values()].at(-1);
  }
}
