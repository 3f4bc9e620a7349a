// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';

const PACKED = '/Applications/Pellin.app/Contents/Resources/app.asar/dist/index.html';
const UNPACKED = PACKED.replace('/app.asar/', '/app/');

async function start(path = '/im/index.html') {
  vi.resetModules();
  globalThis._zxlocalStorage = undefined;
  globalThis._zxSessionStorage = undefined;
  history.replaceState(null, '', path);
  return import('./storage');
}

beforeEach(() => {
  localStorage.clear();
  Reflect.deleteProperty(globalThis, 'zxBridge');
});

test('values come back as they were stored', async () => {
  const { local } = await start();
  for (const value of [0, false, null, '', 'text', { a: [1] }]) {
    local.set('key', value);
    expect(local.get('key')).toEqual(value);
  }
  local.set('key', undefined);
  expect(local.has('key')).toBe(true);
  expect(local.get('key')).toBeNull();
  localStorage.setItem('/im/index.html' + 'foreign', 'no json');
  expect(local.get('foreign')).toBeNull();
});

test('clearing leaves global keys and those of other pages', async () => {
  localStorage.setItem('/other.htmlkey', '1');
  const { local } = await start();
  local.set('Language', 'en', true);
  local.set('own', 1);
  expect(local.longth).toBe(1);
  local.clear();
  expect(local.has('own')).toBe(false);
  expect(local.get('Language', true)).toBe('en');
  expect(localStorage.length).toBe(2);
});

test('a refused write is logged, not thrown', async () => {
  const { local } = await start();
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  local.set('key', 'value');
  full.mockRestore();
  expect(log).toHaveBeenCalledOnce();
});

test('every start drops stale download records, whatever page they are of', async () => {
  localStorage.setItem('/x/downloadInfo', '1');
  localStorage.setItem('refreshLog', '1');
  localStorage.setItem('/x/downloadInfos', '1');
  await start();
  expect(Object.keys(localStorage)).toEqual(['/x/downloadInfos']);
});

test('the first packed start on macOS takes over the keys of the unpacked page, once', async () => {
  Object.assign(globalThis, { zxBridge: { isWindows: false } });
  localStorage.setItem(`${UNPACKED}bridge_umid`, '"old"');
  localStorage.setItem('/else/app/page.htmlkey', '1');
  const { local } = await start(PACKED);
  expect(local.get('bridge_umid')).toBe('old');
  expect(localStorage.getItem('/else/app/page.htmlkey')).toBe('1');

  localStorage.setItem(`${UNPACKED}bridge_umid`, '"newer"');
  expect((await start(PACKED)).local.get('bridge_umid')).toBe('old');
});

test('a client in another folder begins with what the last one had, and both go on by themselves', async () => {
  const [first, second, third] = ['/a', '/b', '/c'].map((at) => `${at}/dist/index.html`);
  localStorage.setItem(`${first}user`, '"li"');
  Object.assign(globalThis, { zxBridge: { isWindows: true } });
  (await start(second)).local.set('user', 'wang');
  expect((await start(first)).local.get('user')).toBe('li');
  expect((await start(second)).local.get('user')).toBe('wang');
  expect((await start(third)).local.get('user')).toBe('wang');
});

test('however many folders the client has lain in, it has its settings and room for more', async () => {
  const folders = Array.from({ length: 8 }, (_, at) => `/${at}/dist/index.html`);
  Object.assign(globalThis, { zxBridge: { isWindows: true } });
  for (let at = 0; at < 10; at += 1) {
    localStorage.setItem(`${folders[0]}7-value ${at}`, JSON.stringify('x'.repeat(99_000)));
  }
  localStorage.setItem(`${folders[0]}user`, '"li"');
  for (const folder of folders) {
    const { local } = await start(folder);
    local.set('drafts', 'x'.repeat(50_000));
    expect([folder, local.get('user'), local.has('drafts')]).toEqual([folder, 'li', true]);
  }
  // What apps have stored comes along while there is room.
  expect(localStorage.getItem(`${folders[1]}7-value 9`)).not.toBeNull();
});

test('a copy that finds no room leaves nothing half', async () => {
  Object.assign(globalThis, { zxBridge: { isWindows: true } });
  localStorage.setItem('/a/dist/index.htmluser', '"li"');
  localStorage.setItem('/a/dist/index.htmldrafts', 'x'.repeat(1_000_000));
  localStorage.setItem('other', 'x'.repeat(3_500_000));
  const before = Object.keys(localStorage);
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  await start('/b/dist/index.html');
  log.mockRestore();
  expect(Object.keys(localStorage)).toEqual(before);
});

test('a client that was built for another server begins by itself, whatever address was chosen', async () => {
  const [first, second, third, fourth] = ['/a', '/b', '/c', '/d'].map(
    (at) => `${at}/dist/index.html`,
  );
  Object.assign(globalThis, { zxBridge: { isWindows: true } });
  // Earlier versions noted no more than the address in use.
  localStorage.setItem(`${first}serverIp`, '"https://tried.example"');
  const { local } = await start(second);
  expect(local.has('serverIp')).toBe(false);

  local.set('serverIp', 'https://chosen.example');
  expect((await start(third)).local.get('serverIp')).toBe('https://chosen.example');
  localStorage.setItem('clientServer', '"https://tried.example"');
  expect((await start(fourth)).local.has('serverIp')).toBe(false);
});

test('the server is the chosen one, else where the page came from', async () => {
  const { local } = await start();
  expect(local.getServerIp()).toBe(location.origin);
  local.set('serverIp', 'https://chat.example');
  expect(local.getServerIp()).toBe('https://chat.example');
});

test('an installation keeps its id', async () => {
  await start();
  const { deviceUmid, getUuid } = await import('./client-id');
  expect(deviceUmid()).toMatch(/^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/);
  expect(deviceUmid()).toBe(deviceUmid());
  expect(getUuid()).toMatch(/^[0-9A-F]{32}$/);
});
