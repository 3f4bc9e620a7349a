/*
 * Calls the handlers by the names that pages use, through `call`, and checks what they answer, how
 * they fail, or which orders reach the mocked `sendToWeb`. A new fake app before each test keeps
 * session values and recorded orders from leaking into the next one. What `describeSystem` sets
 * lives outside the app, so a new app doesn't undo it.
 */
import { screen } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';
import { describeSystem } from '../../../system';
import { getApi } from '.';
import { call, fakeApp } from './fakes';

let app = fakeApp();
beforeEach(() => {
  app = fakeApp();
});

test('apps are told every name, and reach nothing but those', async () => {
  const { apiList } = (await call(app, 'biz.miniapp.initSync')) as { apiList: { key: string }[] };
  const keys = apiList.map(({ key }) => key);
  // The count and the picked places pin down the order in which the table spreads its groups.
  // Device names take places 9 to 11, dialogs 12 to 19, navigation 20 to 25 and media 26 to 28, so
  // a name added or moved shifts what follows and these numbers must change with it.
  expect(keys).toHaveLength(55);
  expect(keys.every(getApi)).toBe(true);
  expect([keys[0], keys[1], keys[9], keys[28], keys[42], keys[54]]).toEqual([
    'biz.miniapp.initSync',
    'biz.file.readFileSync',
    'device.local.getLang',
    'biz.util.previewImage',
    'biz.util.shareApp',
    'api.file.openDocument',
  ]);
  // The first three exist on every plain object's prototype, so a bare `table[key]` would find
  // something for them. `Object.hasOwn` keeps them out.
  for (const key of ['constructor', '__proto__', 'toString', ''])
    expect(getApi(key)).toBe(undefined);
  // A key without a handler would resolve to undefined, so this failure shows that the name has an
  // entry of its own, which throws.
  await expect(call(app, 'api.device.scanCode')).rejects.toThrow('api not support');
});

test('what an app keeps for this run is there until it goes', async () => {
  const get = (key: unknown) => call(app, 'biz.util.getSessionStorageSync', [key]);
  const set = (...data: unknown[]) => call(app, 'biz.util.setSessionStorageSync', data);
  expect(await set('a', { b: [null] })).toBe(true);
  expect(await get('a')).toEqual({ b: [null] });
  // Setting a key without a value succeeds and leaves nothing to read under it.
  expect(await set('a')).toBe(true);
  expect(await get('a')).toBe(undefined);
  await set('b', 0);
  expect(await call(app, 'biz.util.removeSessionStorageSync', ['b'])).toBe(true);
  expect(await get('b')).toBe(undefined);
  // A stored `false` must come back as `false`, not as if the key were missing.
  await set('c', false);
  expect(await get('c')).toBe(false);
  expect(await call(app, 'biz.util.clearSessionStorageSync')).toBe(true);
  expect(await get('c')).toBe(undefined);
});

test("an app can't fill the host's memory, and has room again for what it gives back", async () => {
  const set = (key: string, value: unknown) =>
    call(app, 'biz.util.setSessionStorageSync', [key, value]);
  // Two such texts fit together and a third does not.
  const large = 'x'.repeat(8_000_000);
  await set('a', large);
  await set('b', large);
  await expect(set('c', large)).rejects.toThrow('storage full');
  // Replacing a value must first give back the room of the old one. If both counted, this would
  // come to 24 million characters, as many as were just refused.
  await set('b', large);
  await set('a', 1);
  await set('c', large);
  // Clearing must reset the count of used room along with the values, or the two large texts below
  // would no longer fit.
  await call(app, 'biz.util.clearSessionStorageSync');
  await set('a', large);
  await set('b', large);
});

test('what an app keeps for good is text', async () => {
  // An empty text is a value like others: it is read back as '' and not as undefined, which stands
  // for a removed key.
  expect(await call(app, 'biz.util.setStorage', { key: 'a', data: '' })).toEqual({ data: '' });
  expect(await call(app, 'biz.util.getStorage', { key: 'a' })).toBe('');
  expect(await call(app, 'biz.util.removeStorage', { key: 'a' })).toBe(true);
  expect(await call(app, 'biz.util.getStorage', { key: 'a' })).toBe(undefined);
  const record = call(app, 'biz.util.setStorage', { key: 'a', data: {} });
  await expect(record).rejects.toThrow('"data" must be text, not object');
});

// Each row lacks a usable key, path or method, or has no data at all. The `setStorage` row also
// has data that isn't text, yet must fail with `bad params`: the missing key is reported first.
test.each([
  ['biz.util.getSessionStorageSync', []],
  ['biz.util.setSessionStorageSync', undefined],
  ['biz.util.removeSessionStorageSync', [{}]],
  ['biz.util.getStorage', { key: '' }],
  ['biz.util.setStorage', { data: {} }],
  ['biz.util.removeStorage', null],
  ['biz.file.readFileSync', []],
  ['biz.file.readFile', 'a'],
  ['biz.network.request', { url: 'http://127.0.0.1', method: 'get' }],
])('%s needs more than %j', async (key, data) => {
  await expect(call(app, key, data)).rejects.toThrow('bad params');
});

test('the device is described as apps expect it', async () => {
  // With a scale factor of 2, 1920 by 1080 is reported as 3840 by 2160. The ratio 1920 / 1080 is
  // 1.78 and becomes the text '1.8'.
  const display = { ...screen.getPrimaryDisplay(), size: { width: 1920, height: 1080 } };
  vi.spyOn(screen, 'getPrimaryDisplay').mockReturnValueOnce({ ...display, scaleFactor: 2 });
  describeSystem('mac 23.1');
  expect(await call(app, 'device.base.getSystemInfo')).toMatchObject({
    scalling: 2,
    screenWidth: 3840,
    screenHeight: 2160,
    pixelRatio: '1.8',
    platform: 'Mac',
    system: '23.1',
    version: '6.1',
    SDKVersion: '2.0.0',
  });
  describeSystem();
  // The fake app's `clientUmid` is 'id'. The app gets its digest and never the id itself.
  expect(await call(app, 'device.base.getUUID')).toEqual({
    uuid: 'b80bb7740288fda1f201890375a60c8f',
  });
});

// Leading slashes and backslashes are dropped from a url while its query stays, and a missing url
// becomes an empty path.
test.each<[string, unknown, unknown[]]>([
  ['biz.util.navigateTo', { url: '\\//pages/a?b=1' }, ['pushRouteStack', 'pages/a?b=1']],
  ['biz.util.navigateTo', undefined, ['pushRouteStack', '']],
  ['biz.util.redirectTo', { url: '/a' }, ['pushRouteStack', 'a', true]],
  ['biz.util.switchTab', { url: '/pages/home' }, ['switchTab', 'pages/home']],
  ['biz.util.navigateBack', { delta: 2 }, ['navigateBack', { delta: 2 }]],
  [
    'biz.navigation.setNavigationBarTitle',
    { title: 'a' },
    ['setNavigationBarTitle', { title: 'a' }],
  ],
  [
    'biz.navigation.setNavigationBarColor',
    { backgroundColor: '#fff' },
    ['setBackgroundColor', { backgroundColor: '#fff' }],
  ],
  ['device.notification.showLoading', { title: 'a' }, ['showLoading', 'a']],
  ['device.notification.hideLoading', undefined, ['hideLoading']],
  ['device.notification.showToast', { title: 'a' }, ['showToast', { title: 'a' }]],
])('%s of %j tells the shell', async (key, data, sent) => {
  // The null in the tab list checks that a broken entry is passed over and the tab after it still
  // found.
  app = fakeApp({ appJson: { tabBar: { list: [null, { pagePath: 'pages/home' }] } } });
  expect(await call(app, key, data)).toBe(true);
  expect(app.sendToWeb.mock.calls).toEqual([sent]);
});

// The fake app has no `appJson` here, so reading its tabs must also cope with undefined.
test.each([
  [{}, 'bad url'],
  [{ url: 'pages/none' }, 'url not a tab'],
])('no tab is shown for %j', async (data, failure) => {
  await expect(call(app, 'biz.util.switchTab', data)).rejects.toThrow(failure);
  expect(app.sendToWeb).not.toHaveBeenCalled();
});
