// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';

interface Page {
  build?: Record<string, string>;
  bridge?: { isWindows: boolean };
  version?: string;
}

async function start({ build, bridge, version }: Page = {}) {
  // The configuration is worked out while the modules load, so each case needs them loaded anew.
  // The record on `globalThis` outlives that reset and has to be removed by hand, or the previous
  // case's switches would stay.
  vi.resetModules();
  globalThis._zxPackConfig = undefined;
  // What a case leaves out is set to undefined, which also removes what the case before has put
  // there.
  Object.assign(globalThis, {
    projectOtherConfig: build,
    zxBridge: bridge,
    versions: version && { client: version },
  });
  return import('./index');
}

beforeEach(() => {
  // A build without `client_ver` logs an error on loading, as in most of these cases.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

test.each([
  [undefined, '5'],
  [{ isWindows: true }, '1'],
  [{ isWindows: false }, '2'],
])('a page with the bridge %j declares device type %s', async (bridge, type) => {
  expect((await start({ bridge })).default.dev_type).toBe(type);
});

test("the installed application's version wins over the build's", async () => {
  const build = { client_ver: '6.13.6' };
  expect((await start({ build })).default.client_ver).toBe('6.13.6');
  expect((await start({ build, version: '6.0.0' })).default.client_ver).toBe('6.0.0');
});

test('switches act on their exact text', async () => {
  // "no" isn't "0", so contacts stay visible. An empty `default_go` still counts as given, and a
  // missing `login_type` replaces the default "1" with undefined.
  const build = { message: '0', contact: 'no', default_go: '', auth_transparent: 'a,b' };
  const { packConfig } = await start({ build });
  expect(packConfig.main).toMatchObject({ showMessage: false, showContact: true, defaultGo: '' });
  expect(packConfig.login).toMatchObject({
    authTransparent: ['a', 'b'],
    loginTypeTransfer: undefined,
  });
});

test('a page from a server offers that server, whatever the build says', async () => {
  // The jsdom page has a host of its own, so its origin is taken before `server_ip` is looked at.
  const { packConfig } = await start({ build: { server_ip: 'https://other.example' } });
  expect(packConfig.login.changIpTo).toBe(location.origin);
});

test('login by another site needs its address', async () => {
  const closed = await start({ build: { oauth_login: '1' } });
  expect(closed.packConfig.login.showIframe).toBe(false);
  expect(console.warn).toHaveBeenCalledWith('打包配置错误', expect.anything());
  const url = 'https://login.example';
  const open = await start({ build: { oauth_login: '1', oauth_url: url } });
  expect(open.packConfig.login).toMatchObject({ showIframe: true, changIframeUrlTo: url });
});

test('later modules take over the first record', async () => {
  const { packConfig } = await start();
  // Loads a second copy of the module, which must find the first one's record on `globalThis`: the
  // same object, not an equal one.
  vi.resetModules();
  expect((await import('./index')).packConfig).toBe(packConfig);
});
