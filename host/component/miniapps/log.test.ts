import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { emptyLog, logWithCaller } from './log';

const folder = mkdtempSync(join(tmpdir(), 'log-'));
const path = join(folder, 'app.log');
afterAll(() => rmSync(folder, { recursive: true }));

const read = () => readFileSync(path, 'utf8');

async function logged(...values: unknown[]): Promise<string> {
  emptyLog(path);
  logWithCaller(path, 3, ...values);
  await expect.poll(read).toMatch(/\n\n$/);
  return read().split('\n').slice(1, -2).join('\n');
}

test('an entry names the time and the function that asked', async () => {
  emptyLog(path);
  const log = (...values: unknown[]) => logWithCaller(path, 4, ...values);
  function onRequest() {
    log('a', undefined, 1, { b: [true] });
  }
  onRequest();
  await expect.poll(read).toMatch(/\n\n$/);
  expect(read()).toMatch(/\.\d{3} onRequest\(log\.test\.ts:\d+:\d+\)\na {2}1 \{\n {2}"b": \[\n/);
});

test('what refers to itself is written as far as it can be', async () => {
  const circle: { self?: object } = {};
  circle.self = circle;
  expect(await logged(circle)).toMatch(/^\[object Object\] TypeError: Converting circular/);
});

test.each<[string, unknown]>([
  ['members', { access_token: 'S3CRET', data: { encrypt: 'S3CRET', msgSignature: ['S3CRET'] } }],
  [
    'headers',
    { header: { Authorization: 'Bearer S3CRET', cookie: 'a=S3CRET', 'Set-Cookie': 'S3CRET' } },
  ],
  ['a query', 'GET http://a.example/file/get?uid=1&access_token=S3CRET&fid=2'],
  ['an encoded address', 'next=http%3A%2F%2Fa%2F%3Faccess_token%3DS3CRET%26b%3D1'],
  ['an error', new Error('No answer from /x?msgSignature=S3CRET')],
  ['a header line', 'Cookie: sid=S3CRET; other=S3CRET'],
  ['JSON in a member', { data: JSON.stringify({ access_token: 'S3CRET', a: 1 }) }],
  ['JSON in JSON', { data: JSON.stringify({ a: JSON.stringify({ encrypt: 'S3CRET' }) }) }],
])('nobody learns a secret from %s', async (_where, value) => {
  const text = await logged(value);
  expect(text).toContain('***');
  expect(text).not.toContain('S3CRET');
});

test('a flood ends with the log, and not with the disk', async () => {
  emptyLog(path);
  const text = 'x'.repeat(1_000_000);
  for (let at = 0; at < 10_000; at += 1) logWithCaller(path, 3, { text });
  // The last entry is the one that goes beyond this, and is there to its end.
  await expect.poll(() => read().slice(20_000_000)).toMatch(/\n\n$/);
  expect(read().length).toBeLessThan(21_000_000);
  expect(await logged('the next start')).toBe('the next start');
});
