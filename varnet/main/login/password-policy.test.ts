/*
 * Holds the password check to its limits: lengths 5, 6, 20 and 21, text outside ASCII, two to four
 * kinds of characters, and levels given as number or string.
 */
import { expect, test } from 'vitest';
import { PasswordPolicy } from './password-policy';

test.each([
  ['12345', 0, false],
  ['123456', 0, true],
  ['a'.repeat(20), 0, true],
  ['a'.repeat(21), 0, false],
  ['密码密码密码', 0, false],
  ['abcd1234', 1, false],
  ['Abcd1234', 1, true],
  ['abcd 123', '1', true],
  ['Abcd1234', 2, false],
  ['Abcd_123', 2, true],
  ['Abcd1234', '3', false],
])('%s at level %s: %s', (password, level, isGood) => {
  expect(PasswordPolicy.checkPasswordtype(password, level)).toBe(isGood);
});
