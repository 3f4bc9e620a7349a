/*
 * Runs the network and share handlers against a real HTTP server on this machine, which notes each
 * request in `seen` and answers by its url. Before each test `seen` is emptied and a new app's
 * server addresses are pointed at it, so that sign-on and picture uploads arrive there too. A test
 * that makes its own app has to set those addresses again if it needs them.
 */
import { existsSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { call, fakeApp } from './fakes';

type Seen = Pick<IncomingMessage, 'method' | 'url' | 'headers'> & { body: string };
let seen: Seen[] = [];
/**
 * Written out as JSON when a sign-on request arrives, so a test sets it before it calls.
 */
let ssoAnswer: unknown;

const server = createServer(async (request, response) => {
  const { method, url = '', headers } = request;
  // The request is noted only after its whole body has been read, and before the answer goes out.
  // A test that has its answer can therefore rely on `seen`.
  seen.push({ method, url, headers, body: await text(request) });
  response.statusCode = url === '/none' ? 404 : 200;
  if (url.startsWith('/v1/sso')) response.end(JSON.stringify(ssoAnswer));
  else if (url === '/file/upload') response.end('{"err_code":"0","fid":"f1"}');
  else response.end('answer');
});
let address = '';
let app = fakeApp();

beforeAll(async () => {
  // Port 0 lets the system pick a free one, so the address is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
beforeEach(() => {
  seen = [];
  app = fakeApp();
  Object.assign(app.startParams, { web_open: address, web_client: address });
});
afterAll(() => void server.close());

test('an app asks any server, in JSON unless it names another type', async () => {
  const data = { url: `${address}/a`, method: 'POST', data: '{}' };
  // The empty content type counts as none, so JSON takes its place, and the number 1 is sent as
  // the text '1'.
  const header = { 'content-type': '', 'X-Own': 1 };
  expect(await call(app, 'biz.network.request', { ...data, header })).toEqual({
    data: 'answer',
    statusCode: 200,
    header: expect.objectContaining({ _STATUS: '200 OK' }),
  });
  const headers = { 'content-type': 'application/json', 'x-own': '1', connection: 'keep-alive' };
  expect(seen).toMatchObject([{ method: 'POST', body: '{}', headers }]);
  const record = call(app, 'biz.network.request', { ...data, data: {} });
  await expect(record).rejects.toThrow('"data" must be text, not object');
});

test("a server's refusal reaches the app whole", async () => {
  const asked = call(app, 'biz.network.request', { url: `${address}/none`, method: 'GET' });
  // A 404 makes the call fail, but the error still carries the status for the app to read.
  await expect(asked).rejects.toMatchObject({ errmsg: '网络错误(404)', statusCode: 404 });
});

test('signing on gives the ticket, and nothing else of the answer', async () => {
  const params = { appid: '7', msgSignature: 'm', timeStamp: 't', nonce: 'n', encrypt: 'e' };
  // The extra `secret` shows that the answer is picked by name and not passed on as it came.
  ssoAnswer = { err_code: '0', params: { ...params, secret: 's' } };
  expect(await call(app, 'biz.network.login')).toEqual(params);
  expect(seen[0]?.url).toBe('/v1/sso/sign_in?uid=1&access_token=t');
  // Only the text '0' means success; the number 0 is refused even though the params are there.
  ssoAnswer = { err_code: 0, params };
  await expect(call(app, 'biz.network.login')).rejects.toThrow('sso error 0');
});

test('a download lands in a new file, or in one that the app names in its folder', async () => {
  const url = `${address}/a`;
  const download = (filePath?: unknown) =>
    call(app, 'biz.networkd.downloadFile', { url, filePath });
  const { tempFilePath, filePath } = (await download()) as Record<string, string>;
  expect(filePath).toBe(undefined);
  // Without a name of its own the download goes to the app's temp folder, and `filePath` stays out
  // of the answer.
  expect(tempFilePath).toMatch(/[\\/]temp[\\/][0-9A-F]{32}\.tmp$/);
  expect(readFileSync(tempFilePath ?? '', 'utf8')).toBe('answer');

  const named = join(app.app_cache_dir, 'own');
  expect(await download(named)).toMatchObject({ tempFilePath: named, filePath: named });
  expect(readFileSync(named, 'utf8')).toBe('answer');

  symlinkSync(app.root, join(app.app_cache_dir, 'up'));
  // Both lead to `own` in the root folder, one by climbing up and the other through a link, so one
  // check below covers both.
  const outside = ['../../own', 'up/own'].map((name) => `${app.app_cache_dir}/${name}`);
  // The package's folder may be read but not written, and a path that is given but isn't text is
  // refused, not treated as missing.
  for (const path of [...outside, `${app.pageDir}own`, {}]) {
    await expect(download(path)).rejects.toThrow('bad params');
  }
  expect(existsSync(join(app.root, 'own'))).toBe(false);
  expect(existsSync(`${app.pageDir}own`)).toBe(false);
});

test('an upload carries the fields and the file', async () => {
  const filePath = join(app.app_cache_dir, '图.txt');
  writeFileSync(filePath, 'words');
  const data = { url: `${address}/a`, filePath, name: 'part', formData: { a: 1, b: '二' } };
  expect(await call(app, 'biz.networkd.uploadFile', data)).toEqual({
    data: 'answer',
    statusCode: 200,
  });
  // The pattern also matches the end of `filename="..."`, which is why the file's own name follows
  // its field name 'part'. The fields come before the file, and the Chinese name must arrive
  // unchanged.
  const names = [...(seen[0]?.body ?? '').matchAll(/name="(.*?)"/g)].map(([, name]) => name);
  expect(names).toEqual(['a', 'b', 'part', '图.txt']);
  const stolen = { ...data, filePath: join(app.root, 'file') };
  await expect(call(app, 'biz.networkd.uploadFile', stolen)).rejects.toThrow('bad params');
});

/**
 * What the client knows of the app, and below it the card that sharing should make of it. `fId`
 * comes from `package_fid`, `img_fid` from the server's answer to the upload.
 */
const appInfo = { datas: { name: 'App', package_fid: 'p', logo_media_id: 'l' } };
const card = {
  img_fid: 'f1',
  title: 'App',
  style: 0,
  showImg: 1,
  fId: 'p',
  logo_media_id: 'l',
  name: 'App',
  version_type: 'trial',
  appId: '7',
};

// On the home page the card has no `path`, even though '/home' is written with a slash and
// `entryPagePath` without. A title or path from the app goes before what is seen now.
test.each<[string, object, object, object]>([
  ['what is seen now', {}, { _currPageUrl: 'a?b=1' }, { ...card, path: 'a?b=1' }],
  ['the home page', {}, { _currPageUrl: '/home' }, card],
  [
    'what the app says',
    { title: 'T', path: 'p' },
    { _currPageUrl: 'a' },
    { ...card, title: 'T', path: 'p' },
  ],
  ['a picture of the package', { imageUrl: 'logo.png' }, {}, card],
])('sharing sends %s', async (_what, data, parts, expected) => {
  const capture = async () => Buffer.from('image');
  app = fakeApp({ appInfo, appJson: { entryPagePath: 'home' }, capture, ...parts });
  // This app replaces the one from `beforeEach`, so the upload address must be set again.
  Object.assign(app.startParams, { web_client: address });
  writeFileSync(join(app.pageDir, 'logo.png'), 'image');
  expect(await call(app, 'biz.util.shareApp', data)).toEqual({ errCode: 0, errMsg: 'ok' });
  expect(app.appSdk.call.mock.calls).toEqual([['shareApp', expected]]);
  expect(seen[0]?.body).toContain('name="partition"\r\n\r\n0-5\r\n');
  expect(seen[0]?.body).toContain('image');
});

test.each([
  ['the window has gone', {}],
  ['the server has none', { imageUrl: '/none' }],
  ['the picture lies elsewhere', { imageUrl: '../../file' }],
])('an app is shared without a picture when %s', async (_why, data) => {
  app = fakeApp({ appInfo, capture: async () => undefined });
  // This file exists where '../../file' leads from the package, so it is left out for its place
  // and not for being missing.
  writeFileSync(join(app.root, 'file'), 'secret');
  await call(app, 'biz.util.shareApp', data);
  // Without a picture the card lacks `img_fid` and is otherwise the same; sharing itself must not
  // fail.
  const { img_fid, ...others } = card;
  expect(app.appSdk.call.mock.calls).toEqual([['shareApp', others]]);
  expect(seen).toEqual([]);
});
