// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { local, session } from '../../../shared/page/storage';
import { io } from '../../io';
import { store } from '..';
import { turnToServerOfStart } from './server-of-start';

/**
 * The import builds one store for all tests here, so they share its state and `beforeEach` has to
 * empty it.
 */
const { loginInfo } = store.action;
const { loginInfo: map } = store.state.loginInfo;

const ANSWER = {
  res: { err_code: '0', err_msg: '' },
  uid: '7',
  token: 'T1',
  refresh_token: 'R1',
  corp_infos: [{ cid: '3', corp_uc: '1', role_id: '2' }],
  addr_conf: { web_client: [{ address: 'https://a.example' }] },
  user_info: { account: 'zhangsan', name: '张三', init_flag: '1' },
};

/**
 * Merges only the top level: a given `user_info` replaces the whole record. Each call makes a new
 * object, so the marks that `login` writes on it don't reach `ANSWER`.
 */
const answerWith = (answer: object) => vi.fn(async () => ({ ...ANSWER, ...answer })) as never;
const failure = (err_code: string) => ({ res: { err_code, err_msg: 'no' } });

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  loginInfo.destroy();
  Object.assign(io.login, { GoLogin: answerWith({}), GoLoginToken: answerWith({}) });
});

test('a login fills the session and keeps its credentials for this page only', async () => {
  // Taken before the login, as waiting code would do; it must resolve to the map itself.
  const { loginPromise } = store.action.mainInfo;
  await loginInfo.login({ auth_key: 'k' });
  expect(map.get('token')).toBe('T1');
  expect(map.get('imgUrlPrefix')).toBe('https://a.example/file/get?fid=');
  expect([session.get('refreshToken'), local.get('refreshToken')]).toEqual(['R1', null]);
  expect(await loginPromise).toBe(map);
});

test('a first login gets no token and leaves no credentials', async () => {
  Object.assign(io.login, {
    GoLogin: answerWith({ user_info: { account: 'new', init_flag: '0' } }),
  });
  await loginInfo.login({ auth_key: 'k', isAuto: true });
  // `init_flag` '0' makes `init` true, so `fill` skips the token and the credentials although
  // `isAuto` is set. The token is `undefined` and not null because its key isn't written at all.
  expect([map.get('init'), map.get('token')]).toEqual([true, undefined]);
  expect(loginInfo.getStorage()).toMatchObject({ refreshToken: null, token: null });
});

test('a renewed token replaces the lasting one as well', async () => {
  await loginInfo.login({ auth_key: 'k', isAuto: true });
  loginInfo.setServerIp('https://a.example');
  Object.assign(io.login, { GoLoginToken: answerWith({ refresh_token: 'R2' }) });
  expect(await loginInfo.refreshToken()).toMatchObject({ isOk: true, errCode: 0 });
  expect([session.get('refreshToken'), local.get('refreshToken')]).toEqual(['R2', 'R2']);
});

test('where the host can keep no secret, the login outlives a refresh all the same', async () => {
  // `keep` answers false, as a host without encryption does, so `keepCredentials` must leave a
  // copy of the token in session storage.
  const secrets = { keep: async () => false, read: () => null, remove: async () => true };
  Object.assign(window, { zxBridge: { secrets } });
  loginInfo.setServerIp('https://a.example');
  await loginInfo.login({ auth_key: 'k', isAuto: true });
  // Gives `keepSecret` a turn to handle the refusal and forget the token it had noted.
  await Promise.resolve();
  expect(loginInfo.getStorage().refreshToken).toBe('R1');
  expect(local.get('refreshToken')).toBeNull();
  expect(await loginInfo.refreshToken()).toMatchObject({ isOk: true });
  Object.assign(window, { zxBridge: undefined });
});

test('a login that breaks down lets everybody go on who waits for it', async () => {
  const broken = Promise.reject(new Error('broken'));
  Object.assign(io.login, { GoLogin: () => broken });
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  expect(await loginInfo.login({ auth_key: 'k' })).toEqual({});
  expect(await store.action.mainInfo.loginPromise).toBe(false);
});

const firstLogin = { user_info: { account: 'new', init_flag: '0' } };

// One entry in `datas` leads to a second login, whose `init_flag` '1' turns `init` false and
// brings the token T1. An empty list leaves nothing to log in with, so the token and the
// credentials end as null.
test.each([
  ['goes on with the new password, as automatic as was chosen', [{ auth_key: 'n' }], 'T1', 'R1'],
  ['or leads back to the login page when that fails', [], null, null],
])('a first password %s', async (_, datas, token, refreshToken) => {
  loginInfo.setServerIp('https://a.example');
  Object.assign(io.login, { GoLogin: answerWith(firstLogin) });
  await loginInfo.login({ auth_key: 'k', isAuto: true });
  Object.assign(io.user, { GoResetPwd: answerWith({}) });
  // Replaced only now, because the login above had to be answered as a first login and the next
  // one as a normal one.
  Object.assign(io.login, { GoLogin: answerWith({}), GoVerifyAccountsV2: answerWith({ datas }) });
  await loginInfo.resetPwd({ type: '3', uname: 'new', password: 'old', newPwd: 'Brand-new 1' });
  expect([map.get('init'), map.get('token')]).toEqual([false, token]);
  // R1 in the lasting storage shows that the `isAuto` of the first login was used again, since
  // `resetPwd` isn't given it.
  expect(local.get('refreshToken')).toBe(refreshToken);
});

// Only the last code is a refusal: -3 isn't above 0, 500 and 404 lie between 300 and 599, and the
// long number is no safe integer. 10000017 passes these checks, so the credentials go.
test.each([
  ['-3', 'networkErr', 'R1'],
  ['500', 'networkErr', 'R1'],
  ['404', 'networkErr', 'R1'],
  ['100000000000000000000000000', 'networkErr', 'R1'],
  ['10000017', 'err', null],
])('a refresh that fails with %s gives %s and leaves the token %s', async (code, result, token) => {
  await loginInfo.login({ auth_key: 'k', isAuto: true });
  loginInfo.setServerIp('https://a.example');
  Object.assign(io.login, { GoLoginToken: vi.fn(async () => failure(code)) });
  expect(await loginInfo.refresh()).toBe(result);
  expect(loginInfo.getStorage().refreshToken).toBe(token);
  expect(map.get('token')).toBeNull();
});

test('without a server address nobody is asked, and the login page follows', async () => {
  // `beforeEach` has emptied the storage and no `setServerIp` follows, so there is no address to
  // ask.
  await loginInfo.login({ auth_key: 'k', isAuto: true });
  const ask = vi.fn();
  Object.assign(io.login, { GoLoginToken: ask });
  expect(await loginInfo.refresh()).toBe('err');
  expect(ask).not.toHaveBeenCalled();
  expect(loginInfo.getStorage().refreshToken).toBeNull();
});

test('who logs out leaves his meeting first, while the server still hears it', async () => {
  await loginInfo.login({ auth_key: 'k' });
  const order: string[] = [];
  const does = (what: string) => async () => void order.push(what);
  Object.assign(window, { 'varnet-im': { services: { leaveMeeting: does('left the meeting') } } });
  Object.assign(io.login, { GoLogout: does('logged out') });
  await loginInfo.logout();
  Object.assign(window, { 'varnet-im': undefined });
  expect(order).toEqual(['left the meeting', 'logged out']);
});

test('whoever sees the missing token sees the emptied storage, too', async () => {
  await loginInfo.login({ auth_key: 'k', isAuto: true });
  const { reaction } = await import('mobx');
  const seen: unknown[] = [];
  // A reaction runs when the outermost action has ended, so it reads the storage as any observer
  // would. R1 in `seen` would mean that the token went before the credentials.
  const stop = reaction(
    () => map.get('token'),
    () => seen.push(loginInfo.getStorage().refreshToken),
  );
  await loginInfo.logout({ offline: true });
  stop();
  expect(seen).toEqual([null]);
});

test.each([
  ['a wrong scheme', 'https://a.example:1', 'R1'],
  ['another server, whose login it doesn’t get to know', 'https://b.example', null],
])('the server of the start takes the place of %s, once', async (_, typed, refreshToken) => {
  await loginInfo.login({ auth_key: 'k', isAuto: true });
  loginInfo.setServerIp(typed);
  // In the first row host and port are the same and only the scheme differs, so R1 stays;
  // `b.example` is another host, so the token is dropped.
  turnToServerOfStart('http://a.example:1');
  expect(loginInfo.getStorage()).toMatchObject({ serverIp: 'http://a.example:1', refreshToken });
  loginInfo.setServerIp('https://c.example');
  // The same start address has no effect a second time: what was typed since then stays.
  turnToServerOfStart('http://a.example:1');
  expect(loginInfo.getStorage().serverIp).toBe('https://c.example');
});
