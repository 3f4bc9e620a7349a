/*
 * Runs the transport against a local HTTP server that echoes each request as JSON or answers as
 * the query tells it. One group checks what goes out, the other which values and rejections come
 * back. The server listens before the tests begin, and `host` is set only then, so `send` must be
 * called inside a test. The last test replaces the global `fetch`, because it looks at addresses
 * alone.
 */
import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { fetchParam, type RequestParam, recordOf } from './index';

let server: Server;
let host: string;

interface Echo {
  url?: string;
  type?: string;
  body: string;
}

const echo = async (request: IncomingMessage): Promise<Echo> => ({
  url: request.url,
  type: request.headers['content-type'],
  // A client that has given up has sent no whole text.
  body: await text(request).catch(() => ''),
});

/** `/?status=404&type=text/html&wait=50` answers so; anything else comes back as JSON. */
beforeAll(async () => {
  server = createServer(async (request, response) => {
    const asked = new URL(request.url ?? '', 'http://x').searchParams;
    // Without `wait` this is Number(null), which is 0.
    await sleep(Number(asked.get('wait')));
    const type = asked.get('type') ?? 'application/json';
    // An empty `type` isn't nullish, so it gets past the default and leaves the header out; an
    // absent one means JSON.
    response.writeHead(Number(asked.get('status') ?? 200), type ? { 'content-type': type } : {});
    response.end(asked.get('say') ?? JSON.stringify(await echo(request)));
  });
  // Port 0 lets the system choose a free port, which can be read once the server listens.
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  host = `127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  // Connections that are still open would keep the server from closing.
  server.closeAllConnections();
  server.close();
});

const send = (url: string, param?: RequestParam) => fetchParam({ host, url, param });

describe('what is sent', () => {
  const body = { list: ['x', 'y'], deep: { a: 'b c' } };
  // Elements of a plain list share the name `list[]`, a nested field becomes `deep[a]`, and a
  // space becomes "+".
  const form = 'list%5B%5D=x&list%5B%5D=y&deep%5Ba%5D=b+c';

  it.each<[string, RequestParam, Partial<Echo>]>([
    ['a form', {}, { type: 'application/x-www-form-urlencoded;charset=utf-8', body: form }],
    [
      'JSON',
      { isBodyJson: true },
      { type: 'application/json;charset=utf-8', body: JSON.stringify(body) },
    ],
    [
      'a query, in front of the address own',
      { method: 'GET', headers: { 'content-type': 'none' } },
      { url: `/path?${form}&b=1`, type: 'none', body: '' },
    ],
  ])('as %s', async (_, param, expected) => {
    // The options of a case come last, so its GET replaces POST and moves the body into the query.
    expect(await send('path?b=1', { method: 'POST', body, ...param })).toMatchObject(expected);
  });

  it.each([
    ['asked for', { isFormData: true, body }, ['name="list[0]"', 'name="deep[a]"']],
    [
      'a file is inside',
      { body: { a: { f: new Blob(['!']) }, b: 1 } },
      ['name="a[f]"', 'name="b"'],
    ],
  ])('as a multipart form when %s', async (_, param, names) => {
    // `isBodyJson` is set in both cases to show that the multipart form goes before JSON.
    const sent = (await send('', { method: 'POST', isBodyJson: true, ...param })) as Echo;
    expect(sent.type).toContain('multipart/form-data');
    for (const name of names) expect(sent.body).toContain(name);
  });
});

describe('what comes of it', () => {
  // 404 is below 500 and keeps its code with the text of "-3"; 500 has its own entry; 502 has
  // neither and becomes "-1".
  it.each([
    ['?status=404', { err_code: '404', err_msg: '当前网络不可用' }],
    ['?status=500', { err_code: '500', err_msg: '服务器500错误' }],
    ['?status=502', { err_code: '-1', err_msg: '未知错误' }],
    ['?type=text/html&say=hi', 'hi'],
    ['?type=text/plain&say=hi', { raw: 'hi' }],
    ['?type=&say=hi', { raw: 'hi' }],
  ])('%s', async (url, expected) => {
    const answer = await send(url);
    // A type that is neither JSON nor HTML gives a Blob; `raw` tells its text from an answer that
    // was a text already.
    expect(answer instanceof Blob ? { raw: await answer.text() } : answer).toEqual(expected);
  });

  it('is "-3" without a server, and the code error for those who expect a record', async () => {
    expect(await fetchParam({ host: '127.0.0.1:1' })).toMatchObject({ err_code: '-3' });
    await expect(send('?say={')).rejects.toThrow();
    // Broken JSON, a text and a missing address: `recordOf` turns each into a record instead of
    // rejecting.
    const calls = [send('?say={'), send('?type=text/html&say=hi'), fetchParam({ host: '' })];
    for (const answer of await Promise.all(calls.map((call) => recordOf(call)))) {
      expect(answer.err_msg).toBe('代码错误');
    }
  });

  it('is "-5" when the answer takes too long, and "-9" when the call was given up', async () => {
    expect(await send('?wait=200', { timeout: '20' })).toMatchObject({ err_code: '-5' });
    const call = send('?wait=200');
    // The call settles with "-9" before the transfer stops, so the failed fetch that follows can't
    // make it "-3", and a second abort changes nothing.
    call.abort('enough');
    call.abort();
    expect(await call).toEqual({ err_code: '-9', err_msg: '主动中止' });
  });
});

it('takes the scheme of the page for an address without one', async () => {
  const sent = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new Error('offline'));
  const addresses = ['x.example:80', '//x.example', 'https://x.example'];
  for (const protocol of ['https:', 'file:']) {
    vi.stubGlobal('location', { protocol });
    // With POST the address stays as it is; any other method would add "?" and a query. The
    // rejected fetch becomes a value, so the loop goes on.
    for (const address of addresses) await fetchParam({ host: address, param: { method: 'POST' } });
  }
  expect(sent.mock.calls.map(([address]) => address)).toEqual([
    'https://x.example:80',
    '//x.example',
    'https://x.example',
    'http://x.example:80',
    '//x.example',
    'https://x.example',
  ]);
  vi.unstubAllGlobals();
  sent.mockRestore();
});
