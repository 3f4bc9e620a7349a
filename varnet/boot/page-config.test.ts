/*
 * Checks the QR code mode and client version a page starts with.
 */
import { expect, test } from 'vitest';
import { pageConfig } from './page-config';

// The text `qrcode=0` is looked for first, so it beats `qrcode=1` wherever it stands, even inside
// `noqrcode=0`.
test.each([
  ['file:///index.html', '1'],
  ['file:///index.html#/login?qrcode=0', '0'],
  ['https://a.example/?qrcode=1&x=2#qrcode=0', '0'],
  ['https://a.example/?noqrcode=0', '0'],
])('%s starts with QR code mode %s', (address, mode) => {
  expect(pageConfig(address).QRCode_login).toBe(mode);
});

test('the installed version is the one that servers see, even when it is lower', () => {
  expect(pageConfig('').client_ver).toBe('6.13.6');
  expect(pageConfig('', '6.2.0').client_ver).toBe('6.2.0');
});
