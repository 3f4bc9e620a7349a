import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import http, { type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { app } from 'electron';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import {
  downloadAsync,
  encodeForm,
  MultipartData,
  postFormAsync,
  postMultipartAsync,
  requestAsync,
} from '.';

interface Seen {
  method?: string;
  url?: string;
  headers: IncomingMessage['headers'];
  body: string;
}

let seen: Seen[] = [];
let folder: string;
/** Two hosts, as far as a request can tell. */
const here = http.createServer(answer);
const elsewhere = http.createServer(answer);
const at = (path: string, server = here) =>
  `http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`;

const replies: Record<string, (response: ServerResponse) => void> = {
  '/ok': (response) => response.end('你好'),
  '/none': (response) => response.writeHead(204).end(),
  '/broken': (response) => response.writeHead(200, { 'Content-Length': 10 }).write('half'),
  '/twice': (response) =>
    response
      .writeHead(200, ['Set-Cookie', 'a=1', 'Set-Cookie', 'b=2', 'Response-Code', '0'])
      .end('{"a":1}'),
  '/moved': (response) => response.writeHead(302, { Location: 'ok' }).end(),
  '/moved-away': (response) => response.writeHead(301, { Location: at('/ok', elsewhere) }).end(),
  '/loop': (response) => response.writeHead(302, { Location: '/loop' }).end(),
  '/nowhere': (response) => response.writeHead(301).end(),
  '/other-way': (response) => response.writeHead(307, { Location: '/ok' }).end(),
};

async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const { method, url = '', headers } = request;
  seen.push({ method, url, headers, body: await text(request) });
  replies[url]?.(response);
  if (url === '/broken') setTimeout(() => response.destroy(), 50);
}

beforeAll(async () => {
  for (const server of [here, elsewhere]) {
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  }
  folder = await mkdtemp(join(tmpdir(), 'http-'));
});
beforeEach(() => {
  seen = [];
});
afterAll(async () => {
  for (const server of [here, elsewhere]) server.close();
  await rm(folder, { recursive: true });
});

test('headers keep their names, and the last of a name counts', async () => {
  const { body, headers } = await requestAsync({ url: at('/twice'), retType: 'json' });
  expect(body).toEqual({ a: 1 });
  expect(headers).toMatchObject({ _STATUS: '200 OK', 'Set-Cookie': 'b=2', 'Response-Code': '0' });
});

test('what no header can hold travels encoded, and its length is the true one', async () => {
  const headers = { 'X-Name': '小明\r\nX-Other: 1', 'Content-Length': '1', 'X-Half': '\ud800' };
  await requestAsync({ url: at('/ok'), headers, data: '{"é":1}' });
  expect(seen[0]).toMatchObject({
    body: '{"é":1}',
    headers: {
      'x-name': '%E5%B0%8F%E6%98%8E%0D%0AX-Other: 1',
      'x-half': '%EF%BF%BD',
      'user-agent': `${app.userAgentFallback} Borvminiapp`,
    },
  });
  expect(seen[0]?.headers).not.toHaveProperty('x-other');
});

test.each([
  ['the same host', '/moved', { authorization: 'a', cookie: 'b', 'x-own': 'c' }],
  ['another host', '/moved-away', { 'x-own': 'c' }],
])('a redirect to %s gets the body, and only its own secrets', async (_to, path, expected) => {
  const headers = { Authorization: 'a', cookie: 'b', 'X-Own': 'c' };
  const { body } = await requestAsync({ url: at(path), method: 'POST', headers, data: 'text' });
  expect(body).toBe('你好');
  const last = seen.at(-1);
  expect(last).toMatchObject({ method: 'POST', body: 'text', headers: expected });
  expect(Object.keys(last?.headers ?? {}).includes('cookie')).toBe('cookie' in expected);
  expect(Object.keys(last?.headers ?? {}).includes('authorization')).toBe('cookie' in expected);
});

test.each([
  ['a loop', '/loop', 302, '网络错误(302)'],
  ['a redirect to nowhere', '/nowhere', 301, '网络错误(301)'],
  ['a redirect of another kind', '/other-way', 307, '网络错误(307)'],
  ['a body that is no JSON', '/ok', 200, '数据解析错误'],
  ['no body where JSON is due', '/none', 204, '数据解析错误'],
  ['an answer that breaks off', '/broken', -1, '网络错误(1)'],
  ['no address', 'nonsense', -1, '网络错误(1)'],
])('%s fails with what is known of it', async (_what, path, statusCode, errmsg) => {
  const url = path.startsWith('/') ? at(path) : path;
  const failed = requestAsync({ url, retType: 'json' });
  await expect(failed).rejects.toMatchObject({ statusCode, errmsg, error: { errShow: errmsg } });
});

test('forms are encoded whole, and files travel as they are', async () => {
  const record = { 'a b': '&=', none: undefined, 名: 1 };
  await expect(postFormAsync(at('/ok'), record)).rejects.toMatchObject({ statusCode: 200 });
  expect(seen[0]?.body).toBe('a%20b=%26%3D&none=&%E5%90%8D=1');
  expect(encodeForm({})).toBe('');

  const form = new MultipartData();
  form.appendMap({ a: 1 });
  form.appendFile('f"\r\nX: 1', Buffer.from('bytes'), '/some/where/图.png');
  form.end();
  await postMultipartAsync(at('/ok'), undefined, form);
  expect(seen[1]?.headers['content-type']).toBe(form.contentType);
  expect(seen[1]?.body.split('\r\n')).toEqual([
    `--${form.boundary}`,
    'Content-Disposition: form-data; name="a"',
    '',
    '1',
    `--${form.boundary}`,
    'Content-Disposition: form-data; name="f%22%0D%0AX: 1"; filename="图.png"',
    'Content-Type: application/octet-stream',
    '',
    'bytes',
    `--${form.boundary}--`,
    '',
  ]);
});

test('a download replaces the file only once it is whole', async () => {
  const path = join(folder, 'file');
  await writeFile(path, 'old');
  await expect(downloadAsync(at('/broken'), {}, path)).rejects.toMatchObject({ statusCode: -1 });
  expect(await readFile(path, 'utf8')).toBe('old');
  expect(await downloadAsync(at('/ok'), {}, path)).toMatchObject({ _STATUS: '200 OK' });
  expect(await readFile(path, 'utf8')).toBe('你好');
  expect(await readdir(folder)).toEqual(['file']);

  const nowhere = downloadAsync(at('/ok'), {}, join(folder, 'none', 'file'));
  await expect(nowhere).rejects.toMatchObject({ code: 'ENOENT' });
});
