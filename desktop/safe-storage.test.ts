/*
 * Checks that a text survives encryption, that the key file has mode 0600, and that altered data
 * is refused.
 */
import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { setFolder } from './folders';
import { safeStorage } from './safe-storage';

test('secrets are bound to a key that only the user can read', () => {
  const folder = mkdtempSync(join(tmpdir(), 'storage-'));
  setFolder('userData', folder);
  const secret = safeStorage.encryptString('密码');
  expect(safeStorage.decryptString(secret)).toBe('密码');
  // Each call draws a new nonce, so equal texts differ.
  expect(safeStorage.encryptString('密码')).not.toEqual(secret);
  expect(statSync(join(folder, 'storage.key')).mode & 0o777).toBe(0o600);

  // Nonce and tag fill bytes 0 to 27, so this flips a bit of the content.
  secret.writeUInt8(secret.readUInt8(30) ^ 1, 30);
  expect(() => safeStorage.decryptString(secret)).toThrow();
  rmSync(folder, { recursive: true });
});
