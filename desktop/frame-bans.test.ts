/*
 * Checks `liftBan` against a faked engine session, so no browser is needed. `lift` builds a paused
 * answer from plain headers, runs `liftBan` on it and looks among the commands sent for the one
 * that makes the answer anew. The table asks only whether an answer is made anew; the last test
 * looks at the headers that come out.
 */
import { expect, test, vi } from 'vitest';
import type { Paused } from './engine/frames';
import { liftBan } from './frame-bans';

/**
 * `lift` gives every request this address, so `'self'` and SAMEORIGIN match a holder at APP and
 * not one at PORTAL.
 */
const APP = 'https://wiki.example/page';
const PORTAL = 'https://portal.example/';

/** What an answer becomes that is made anew: its headers; undefined if it goes on as it is. */
async function lift(headers: Record<string, string>, holders: string[], responseStatusCode = 200) {
  // One object replies to every command: `stream` serves the taking of the body, the rest serves
  // the reading. With `eof` set, an empty body is whole after one piece.
  const body = { stream: '1', data: '', base64Encoded: true, eof: true };
  const send = vi.fn(async (_name: string, _params: object) => body);
  const paused = {
    session: { send, on: vi.fn() },
    requestId: '1',
    request: { url: APP },
    responseStatusCode,
    responseHeaders: Object.entries(headers).map(([name, value]) => ({ name, value })),
  } as unknown as Paused;
  const isLifted = await liftBan(paused, holders);
  const [, answer] = send.mock.calls.find(([name]) => name === 'Fetch.fulfillRequest') ?? [];
  // `liftBan` also answers true when it fails a request whose body can't be read. Here reading
  // always works, so true has to go with a new answer.
  expect(isLifted).toBe(answer !== undefined);
  return answer && Reflect.get(answer, 'responseHeaders');
}

const policy = (text: string) => ({ 'Content-Security-Policy': text });
const deny = { 'X-Frame-Options': 'DENY' };

test.each<[string, Record<string, string>, string[], boolean]>([
  ['a page without a ban', { 'Content-Type': 'text/html' }, [], false],
  ['a ban of every frame, directly in our page', deny, [], true],
  ['a ban of every frame, within itself', deny, [APP], false],
  ['a ban of others, within itself', { 'x-frame-options': 'SameOrigin' }, [APP], true],
  ['a ban of others, within another', { 'x-frame-options': 'SameOrigin' }, [APP, PORTAL], false],
  [
    'a policy that names who is around it',
    policy('frame-ancestors https://*.example'),
    [PORTAL],
    true,
  ],
  [
    'a policy that names another port',
    policy('frame-ancestors portal.example:8443'),
    [PORTAL],
    false,
  ],
  [
    'a policy beside the older header',
    { ...deny, ...policy("frame-ancestors 'self'") },
    [APP],
    true,
  ],
  ['one of two policies', policy("frame-ancestors *, frame-ancestors 'none'"), [PORTAL], false],
  ['a file to save', { ...deny, 'Content-Disposition': 'attachment; filename=a.html' }, [], false],
  ['a file that only a download can be', { ...deny, 'Content-Type': 'application/zip' }, [], false],
])('%s', async (_what, headers, holders, isLifted) => {
  expect((await lift(headers, holders)) !== undefined).toBe(isLifted);
});

test('an answer keeps all but its ban and what was true of its old body', async () => {
  const headers = {
    'Content-Type': 'text/html; charset=gbk',
    'Content-Encoding': 'gzip',
    'Content-Length': '20',
    ...deny,
    ...policy("img-src 'self'; frame-ancestors 'none'; script-src *"),
  };
  expect(await lift(headers, [])).toEqual([
    { name: 'Content-Type', value: 'text/html; charset=gbk' },
    { name: 'Content-Security-Policy', value: "img-src 'self'; script-src *" },
  ]);
  // A redirect has no page to show, so the same headers are left alone.
  expect(await lift(headers, [], 302)).toBeUndefined();
});
