import { randomBytes, randomInt } from 'node:crypto';
import type { User } from './world';

interface QrCode {
  /** Settles with a key for the user who confirms the login on a phone. */
  confirmed: Promise<string>;
  confirm(user: User): void;
}

const KEY_SECONDS = 300;
const SMS_SECONDS = 300;

/** Values that expire. Expired ones are removed when the next one is set. */
class Passing<Value> {
  readonly #entries = new Map<string, { value: Value; until: number }>();

  constructor(private readonly now: () => number) {}

  set(key: string, value: Value, seconds: number): void {
    for (const [old, { until }] of this.#entries) {
      if (until <= this.now()) this.#entries.delete(old);
    }
    this.#entries.set(key, { value, until: this.now() + seconds });
  }

  get(key: string): Value | undefined {
    const entry = this.#entries.get(key);
    return entry && entry.until > this.now() ? entry.value : undefined;
  }

  /** What can be used once. */
  take(key: string): Value | undefined {
    const value = this.get(key);
    this.#entries.delete(key);
    return value;
  }

  newest(): Value | undefined {
    return [...this.#entries.values()].at(-1)?.value;
  }
}

const randomKey = () => randomBytes(16).toString('hex');

/** What stands between a password and a token: keys of verified accounts, SMS codes, QR codes. */
export class Logins {
  readonly #keys: Passing<User>;
  readonly #codes: Passing<string>;
  readonly #qrCodes: Passing<QrCode>;

  constructor(
    now: () => number,
    private readonly fixedSmsCode?: string,
  ) {
    this.#keys = new Passing(now);
    this.#codes = new Passing(now);
    this.#qrCodes = new Passing(now);
  }

  /** A key that buys one token. */
  keyFor(user: User): string {
    const key = randomKey();
    this.#keys.set(key, user, KEY_SECONDS);
    return key;
  }

  redeem(key: string): User | undefined {
    return this.#keys.take(key);
  }

  sendCode(phone: string): void {
    const code = this.fixedSmsCode ?? String(randomInt(100_000, 1_000_000));
    this.#codes.set(phone, code, SMS_SECONDS);
  }

  /** A right code is used up. */
  checkCode(phone: string, code: string): boolean {
    return this.#codes.get(phone) === code && this.#codes.take(phone) === code;
  }

  newQrCode(seconds: number): string {
    const key = randomKey();
    let confirm: QrCode['confirm'] = () => {};
    const confirmed = new Promise<string>((done) => {
      // A promise resolves only once: however often a client asks, one code logs in one device.
      confirm = (user) => done(this.keyFor(user));
    });
    this.#qrCodes.set(key, { confirmed, confirm }, seconds);
    return key;
  }

  qrCode(key: string): QrCode | undefined {
    return this.#qrCodes.get(key);
  }

  newestQrCode(): QrCode | undefined {
    return this.#qrCodes.newest();
  }
}
