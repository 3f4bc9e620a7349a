import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';
import { dialog, ipcMain } from 'electron';
import JSZip from 'jszip';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { FakeWindow } from '../../fakes';
import type { AppSdk } from '../app-sdk';
import { MiniApp, type MiniAppStartParams } from '.';
import { asyncPrefix, syncPrefix } from './channels';
import { getMD5 } from './digest';

const home = mkdtempSync(join(tmpdir(), 'mini-app-'));
const cache = join(home, 'miniapp');
const files = new Map<string, Buffer>();
let info: { err_code: string; err_msg?: string; datas?: object };
let fetched: string[] = [];
let tokens = new Set<string | null>();

/** The server answers once this is over. */
let delay: Promise<unknown> | undefined;

const server = createServer(async (request, response) => {
  const { pathname, searchParams } = new URL(request.url ?? '', 'http://a.example');
  const asked = pathname === '/file/get' ? searchParams : new URLSearchParams(await text(request));
  const fid = asked.get('fid') ?? '';
  tokens.add(asked.get('access_token'));
  fetched.push(fid || `${asked.get('app_id')} for ${asked.get('uid')}`);
  const file = files.get(fid);
  await delay;
  if (!fid) response.end(JSON.stringify(info));
  else response.writeHead(200, file ? {} : { 'Response-Code': '404' }).end(file ?? 'no such file');
});

class ShellWindow extends FakeWindow {
  title = '';
  getTitle = () => this.title;
  getSize = () => [400, 700];
  setTitle = (title: string) => {
    this.title = title;
  };
  setIcon = vi.fn();
  destroy = () => {
    this.isGone = true;
    this.emit('closed');
  };
}

let windows: ShellWindow[] = [];
const openWindow = vi.fn(({ url }: { url: string; onHang(): Promise<void> }) => {
  const win = new ShellWindow(url);
  Object.assign(win.webContents, { isLoading: () => false });
  windows.push(win);
  setImmediate(() => win.emit('ready-to-show'));
  return win;
});
/** Who is logged in at the main page. */
let account = {};
const commonParams = async () => ({ errCode: 0, errMsg: 'ok', data: account });
const appSdk = { openWindow, commonParams } as unknown as AppSdk;

async function pack(contents: Record<string, string>) {
  const archive = new JSZip();
  for (const [name, content] of Object.entries(contents)) archive.file(name, content);
  return archive.generateAsync({ type: 'nodebuffer' });
}

beforeAll(async () => {
  files.set('shared', await pack({ 'page.html': 'shared', 'bridge.js': 'shared' }));
  files.set('own', await pack({ 'app.json': '{"pages":[{"route":"a"}]}', 'page.html': 'own' }));
  files.set('logo', Buffer.from('logo'));
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
});

const digest = (fid: string) => getMD5(files.get(fid) ?? '');

beforeEach(() => {
  fetched = [];
  tokens = new Set();
  account = {};
  windows = [];
  info = {
    err_code: '0',
    datas: {
      name: '订会议室',
      package_fid: 'own',
      md5: digest('own'),
      public_package_config: { fid: 'shared', md5: digest('shared') },
      logo_media_id: 'logo',
    },
  };
});

afterEach(() => {
  delay = undefined;
  for (const win of windows) if (!win.isGone) win.destroy();
  rmSync(cache, { recursive: true, force: true });
});
afterAll(() => {
  server.close();
  rmSync(home, { recursive: true });
});

function start(change: Partial<MiniAppStartParams> = {}): MiniApp {
  return new MiniApp(appSdk, {
    uid: '7',
    cid: '1',
    access_token: 'S3CRET',
    dev_type: '4',
    client_ver: '6',
    web_client: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    web_open: '',
    clientUmid: 'm',
    app_id: 'rooms',
    version_type: 'release',
    url: 'a?b=1',
    cachePath: home,
    ...change,
  });
}

const sent = (win = windows[0]) => win?.webContents.send.mock.calls ?? [];
const orderOf = (name: string, win = windows[0]) => sent(win).find(([order]) => order === name);
const untilShown = (win = 0) =>
  expect.poll(() => windows[win]?.plCustomizedShow.mock.calls.length).toBeGreaterThan(0);

test.each([
  ['the renewed token of its user', '7', 'N3W'],
  ['never that of another user', '8', 'S3CRET'],
])(
  'an app that is open for long goes on with %s, also when it is started anew',
  async (_what, uid, token) => {
    const app = start();
    await untilShown();
    account = { uid, accessToken: 'N3W' };
    tokens.clear();
    expect(await app.authParams()).toMatchObject({ uid: '7', access_token: token });
    app.reopen();
    await untilShown(1);
    expect([...tokens]).toEqual([token]);
  },
);

test('an app starts with its files over the shared ones, and the next time without a transfer', async () => {
  const app = start();
  await untilShown();
  expect(readFileSync(join(app.html_dir, 'page.html'), 'utf8')).toBe('own');
  expect(readFileSync(join(app.html_dir, 'bridge.js'), 'utf8')).toBe('shared');
  const [, config, pages] = orderOf('setConfig') ?? [];
  expect(config).toMatchObject({ url: 'a?b=1', pages: [{ route: 'a' }], appInfo: info });
  expect(pages).toMatch(/^http:.*\.localhost:\d+\/$/);
  expect(windows[0]?.title).toBe('订会议室');
  await expect.poll(() => fetched).toEqual(['rooms for 7', 'shared', 'own', 'logo']);

  const log = app.folders.getLogPath();
  const modes = [join(log, '..'), log].map((path) => statSync(path).mode & 0o777);
  expect(modes).toEqual([0o700, 0o600]);

  writeFileSync(join(app.html_dir, 'left over'), '');
  windows[0]?.destroy();
  start();
  await untilShown(1);
  await expect.poll(() => fetched.slice(4)).toEqual(['rooms for 7', 'logo']);
  expect(readdirSync(app.html_dir).sort()).toEqual(['app.json', 'bridge.js', 'page.html']);
});

test.each<[string, () => void, string]>([
  ['the server refuses it', () => (info = { err_code: '5', err_msg: '没有权限' }), '没有权限'],
  [
    'its description has gaps',
    () => Object.assign(info.datas ?? {}, { name: '' }),
    '小程序包信息异常',
  ],
  [
    'its file has no plain name',
    () => Object.assign(info.datas ?? {}, { package_fid: '../x' }),
    '小程序包信息异常',
  ],
  [
    'its package is another',
    () => Object.assign(info.datas ?? {}, { md5: 'other' }),
    '网络错误(1)',
  ],
  [
    'its package is gone',
    () => Object.assign(info.datas ?? {}, { package_fid: 'gone' }),
    '网络错误(1)',
  ],
  [
    'its package is none',
    () => Object.assign(info.datas ?? {}, { package_fid: 'logo', md5: digest('logo') }),
    '解压缩错误',
  ],
  [
    'it has no manifest',
    () => Object.assign(info.datas ?? {}, { package_fid: 'shared', md5: digest('shared') }),
    '数据解析错误',
  ],
])('the window says what is wrong when %s', async (_what, spoil, said) => {
  spoil();
  start();
  await untilShown();
  expect(sent()).toEqual([
    ['setConfig', { url: 'a?b=1', app_id: 'rooms', version_type: 'release' }],
    ['showErrPanel', said],
  ]);
});

test('an app has one window, unless another user opens it', async () => {
  start();
  start({ version_type: 'trial' });
  await untilShown();
  expect(windows).toHaveLength(1);
  start({ uid: '8' });
  await untilShown(1);
  expect(windows.map(({ isGone }) => isGone)).toEqual([true, false]);
  expect(fetched).toContain('rooms for 8');
});

test('a start whose window was closed leaves the folder to the next', async () => {
  let goOn = () => {};
  delay = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  const { html_dir } = start();
  // An earlier app's logo may still be on its way.
  await expect.poll(() => fetched).toContain('rooms for 7');
  await expect.poll(() => windows).toHaveLength(1);
  windows[0]?.destroy();
  delay = undefined;
  start();
  await untilShown(1);
  writeFileSync(join(html_dir, 'of the next'), '');
  goOn();
  // In which the first would have emptied the folder.
  await wait(200);
  expect(readdirSync(html_dir)).toContain('of the next');
});

test('what an app keeps outlives its window, but not a restart', async () => {
  const app = start();
  await untilShown();
  app.setStorage('a/b:c', '值');
  expect(readFileSync(join(app.app_cache_dir, 'storage', 'a_b_c'), 'utf8')).toBe('值');
  windows[0]?.destroy();
  const next = start();
  await untilShown(1);
  expect(next.getStorage('a/b:c')).toBe('值');
  next.restart();
  await untilShown(2);
  expect(next.getStorage('a/b:c')).toBeUndefined();
  expect(next.removeStorage('a/b:c')).toBe(true);
  expect(() => next.setStorage('', 'a')).toThrow('bad params');
  expect(() => next.setStorage('a', 'x'.repeat(101 * 1024 ** 2))).toThrow('storage full');
  expect(next.setStorage('a', 'x')).toBe(true);
});

test('an app that hangs or crashes costs its user that app alone', async () => {
  const answer = vi.spyOn(dialog, 'showMessageBox');
  const say = (response: number) =>
    answer.mockResolvedValueOnce({ response, checkboxChecked: false });
  start();
  await untilShown();
  say(0);
  windows[0]?.webContents.emit('render-process-gone', {}, { reason: 'crashed' });
  await untilShown(1);
  expect(windows[0]?.isGone).toBe(true);

  const onHang = openWindow.mock.lastCall?.[0].onHang;
  say(1);
  await onHang?.();
  expect(windows[1]?.isGone).toBe(false);
  say(0);
  await onHang?.();
  expect(windows[1]?.isGone).toBe(true);
  expect(windows).toHaveLength(2);
});

test.each(['', '.', '..', '.. ', '../x', 'a/b', 'a\\b', 'C:', 'a\0'])(
  'no folder is touched for an app or a user called "%s"',
  (name) => {
    const kept = join(cache, 'user', 'kept');
    mkdirSync(kept, { recursive: true });
    for (const change of [{ app_id: name }, { uid: name }, { version_type: name }]) {
      expect(() => start(change)).toThrow('参数错误，无法打开小程序。');
    }
    expect(readdirSync(cache)).toEqual(['user']);
    expect(existsSync(kept)).toBe(true);
  },
);

test('only folders of mini-apps are deleted, wherever a path leads', async () => {
  const app = start();
  await untilShown();
  for (const path of [home, cache, join(cache, '..', 'other'), tmpdir()]) {
    mkdirSync(path, { recursive: true });
    expect(app.folders.remove(path)).toBe(false);
    expect(existsSync(path)).toBe(true);
  }
  expect(app.folders.remove(join(cache, 'nothing'))).toBe(true);
});

function ask(win: ShellWindow | undefined, message: string): string {
  const event = { sender: win?.webContents, returnValue: '' };
  ipcMain.emit('postMessages', event, message);
  return event.returnValue;
}

test.each([
  ['no JSON', 'false'],
  [`${syncPrefix}{"handlerName":`, 'false'],
  ['other://{"handlerName":"biz.miniapp.initSync"}', 'false'],
  [`${syncPrefix}{"handlerName":"constructor"}`, 'false'],
  [
    `${syncPrefix}{"handlerName":"biz.util.clearSessionStorageSync"}`,
    '{"errcode":"0","errmsg":"OK","data":true}',
  ],
  [
    `${syncPrefix}{"handlerName":"biz.util.getSessionStorageSync","data":["a"]}`,
    '{"errcode":"0","errmsg":"OK"}',
  ],
  [
    `${syncPrefix}{"handlerName":"biz.util.getSessionStorageSync"}`,
    '{"errcode":"-1","errmsg":"bad params","data":null}',
  ],
  [
    `${syncPrefix}{"handlerName":"device.notification.prompt"}`,
    '{"errcode":"0","errmsg":"OK","data":{}}',
  ],
])('a page that waits hears at once: %s', async (message, answer) => {
  start();
  await untilShown();
  expect(ask(windows[0], message)).toBe(answer);
  expect(ask(new ShellWindow(), message)).toBe('false');
});

test('the others hear later, with all that is known of a failure', async () => {
  start();
  await untilShown();
  const request = (handlerName: string, data?: unknown) =>
    asyncPrefix + JSON.stringify({ handlerName, data, callbackId: handlerName });
  expect(ask(windows[0], request('nothing'))).toBe('{}');
  ask(windows[0], `${asyncPrefix}{"handlerName":{"toString":1},"callbackId":"no name"}`);
  const nowhere = { url: `${new URL(windows[0]?._plInitialUrl ?? '').origin}/`, method: 'GET' };
  ask(windows[0], request('biz.network.request', nowhere));
  const answers = () =>
    sent()
      .filter(([order]) => order === 'asyncQueue')
      .map(([, answer]) => answer);
  await expect.poll(answers).toHaveLength(3);
  expect(answers()).toMatchObject([
    {
      responseId: 'nothing',
      responseData: { errcode: '-1', errmsg: 'no api nothing', data: null },
    },
    { responseId: 'no name', responseData: { errcode: '-1' } },
    {
      responseId: 'biz.network.request',
      responseData: {
        errcode: '-1',
        errmsg: expect.stringMatching(/^网络错误/),
        statusCode: expect.any(Number),
      },
    },
  ]);
});
