import { safeStorage } from 'electron';
import { type Fields, fields } from '../util/read';
import type { LocalSetting } from '.';

const KEY = 'Secrets';

/** Encrypts with a key of the system; where it has none, nothing is kept. */
export class SecretStore {
  readonly #settings: LocalSetting;

  constructor(settings: LocalSetting) {
    this.#settings = settings;
  }

  keep(name: string, value: string): boolean {
    if (!name || !canEncrypt()) return false;
    const secret = safeStorage.encryptString(value).toString('base64');
    return this.#settings.set(KEY, { ...this.#all(), [name]: secret });
  }

  read(name: string): string | null {
    const secret = this.#all()[name];
    if (typeof secret !== 'string' || !canEncrypt()) return null;
    try {
      return safeStorage.decryptString(Buffer.from(secret, 'base64'));
    } catch {
      // The system no longer has the key that encrypted this secret.
      return null;
    }
  }

  remove(name: string): boolean {
    const { [name]: removed, ...others } = this.#all();
    return removed === undefined || this.#settings.set(KEY, others);
  }

  #all(): Fields {
    return fields(this.#settings.get(KEY));
  }
}

function canEncrypt(): boolean {
  // On Linux without a keyring the runtime "encrypts" with a password that everybody knows.
  const isPlain =
    process.platform === 'linux' && safeStorage.getSelectedStorageBackend() === 'basic_text';
  return !isPlain && safeStorage.isEncryptionAvailable();
}
