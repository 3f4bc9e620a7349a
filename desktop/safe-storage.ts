import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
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
      return this.#readKey().length === KEY_BYTES;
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

function readOrMakeKey(file: string): Buffer {
  mkdirSync(dirname(file), { recursive: true });
  try {
    // Fails when the file exists: a key that something was encrypted with is never replaced.
    writeFileSync(file, randomBytes(KEY_BYTES), { mode: 0o600, flag: 'wx' });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
  }
  return readFileSync(file);
}

export const safeStorage = new SafeStorage();
