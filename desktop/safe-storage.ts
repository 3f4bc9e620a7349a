import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { folderOf } from './folders';
import type { Like } from './like';

const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/** Encrypts with a random key in a file that only the user can read. */
class SafeStorage implements Like<SafeStorage, Electron.SafeStorage> {
  #key?: Buffer;

  isEncryptionAvailable(): boolean {
    try {
      this.#readKey();
      return true;
    } catch {
      return false;
    }
  }

  getSelectedStorageBackend(): 'unknown' {
    return 'unknown';
  }

  encryptString(text: string): Buffer {
    const nonce = randomBytes(NONCE_BYTES);
    const cipher = createCipheriv('aes-256-gcm', this.#readKey(), nonce);
    const content = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
    return Buffer.concat([nonce, cipher.getAuthTag(), content]);
  }

  decryptString(encrypted: Buffer): string {
    const nonce = encrypted.subarray(0, NONCE_BYTES);
    const tag = encrypted.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES);
    const decipher = createDecipheriv('aes-256-gcm', this.#readKey(), nonce);
    decipher.setAuthTag(tag);
    const content = encrypted.subarray(NONCE_BYTES + TAG_BYTES);
    return Buffer.concat([decipher.update(content), decipher.final()]).toString('utf8');
  }

  #readKey(): Buffer {
    this.#key ??= readOrMakeKey(join(folderOf('userData'), 'storage.key'));
    return this.#key;
  }
}

/**
 * The stored key, or a new one. If the file is incomplete, nothing was ever encrypted with it, so
 * the new key loses nothing.
 */
function readOrMakeKey(file: string): Buffer {
  const known = existsSync(file) && readFileSync(file);
  if (known && known.length === KEY_BYTES) return known;
  const key = randomBytes(KEY_BYTES);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, key, { mode: 0o600 });
  return key;
}

export const safeStorage = new SafeStorage();
