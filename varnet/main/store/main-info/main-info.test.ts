// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { local } from '../../../shared/page/storage';
import { io } from '../../io';
import { store } from '..';

const { mainInfo, loginInfo } = store.action;
const state = store.state.mainInfo;

/**
 * Base fields that each test app shares; the helpers below add an id and an info record to them.
 */
const APP = { title: 'App', logo_url: 'logo.png', show_todo_num: 2, open_type: 1 };
const webApp = (app_id: string, more = {}) => ({
  ...APP,
  app_id,
  info: { type: 2, need_awake: 0, home_url: 'https://a.example' },
  ...more,
});
/**
 * The extra fields are spread last, so this info replaces the standard one whole and such an app
 * has no home_url.
 */
const awakeApp = (app_id: string, link: string) =>
  webApp(app_id, { info: { type: 2, need_awake: 1, awake_mac: link } });

beforeEach(() => {
  // The tests share one store, so what one leaves behind would reach the next. Storage is emptied
  // before the reset, so that no kept preference is there to be read.
  localStorage.clear();
  mainInfo.destroy();
  // This answer carries no badges, so a mark in these tests comes from the app's own data or from
  // a setter.
  Object.assign(io.application, { GoGetAppsBadge: vi.fn(async () => ({ err_code: '0' })) });
});

test('promises of a login that was started anew settle together, with one value', async () => {
  const first = mainInfo.loginPromise;
  mainInfo.resetLoginPromise();
  // Only the newest resolver is called. It hands the value on to the one before it, so the promise
  // taken before the reset settles too. With false, no message train is started.
  mainInfo._loginPromiseResolve?.(false);
  expect(await Promise.all([first, mainInfo.loginPromise])).toEqual([false, false]);
});

test('apps become items; what can’t be run is left out, what is set up wrongly stays', async () => {
  await mainInfo.setCloudNavs([
    webApp('a'),
    awakeApp('b', 'zelvox://nowhere'),
    webApp('c', { logo_url: '' }),
    awakeApp('d', 'zelvox://chat'),
  ]);
  // The link of b leads to nothing known, so b is dropped. The missing logo of c is only a mistake
  // in the setup, and c stays.
  expect(state.centerNavs.map(({ key }) => key)).toEqual(['a', 'c', 'd']);
  expect(state.navConfs.sortArr).toEqual([
    'message',
    'vantry',
    'contact',
    'workbench',
    'a',
    'c',
    'd',
    'favorite',
  ]);
});

test('an app that stands for the messages takes their place and their badge, and counts once', async () => {
  mainInfo.setMarkNumber(60);
  // The 60 was set on the messages before the apps came, so d has to take it over when it is put
  // in their place.
  await mainInfo.setCloudNavs([webApp('a', { mark: 50 }), awakeApp('d', 'pellin://chat')]);
  expect(mainInfo.getNavByKey('message')?.show).toBe(false);
  expect(mainInfo.getNavByKey('d')).toMatchObject({ mark: 60, showBadge: true });
  // Only a with 50 and the hidden message item with 60 are added up. d shows the same 60 but has a
  // bindKey and is skipped, or the sum would be 170.
  expect([mainInfo.getNavsTotalMarkNum(), mainInfo.getNavsTotalMarkNum(true)]).toEqual([
    110,
    '99+',
  ]);
  // As a dot, a no longer counts, whatever its number, so 110 falls to 60.
  mainInfo.setNavMarkNum(7, 'a', true);
  expect(mainInfo.getNavsTotalMarkNum()).toBe(60);
});

test('a built-in item is back as soon as the organisation has none of its own in its place', async () => {
  const isShown = () => ['message', 'contact'].map((key) => mainInfo.getNavByKey(key)?.show);
  // This client is built without contacts.
  mainInfo.setNavByKey('contact', { show: false });
  const own = [awakeApp('d', 'zelvox://chat'), awakeApp('e', 'zelvox://contracts')];
  await mainInfo.setCloudNavs(own);
  mainInfo.renewCloudNavs(own);
  expect(isShown()).toEqual([false, false]);
  // With the apps gone the messages return, while contacts stay off because of the setting above.
  mainInfo.renewCloudNavs([]);
  expect(isShown()).toEqual([true, false]);
});

test('a badge is the one that was asked for last', async () => {
  await mainInfo.setCloudNavs([webApp('a')]);
  const arrivals: (() => void)[] = [];
  const ask = vi.fn(async () => {
    // The number is taken before the wait: the first request will answer 1 and the second 2, in
    // whatever order they arrive.
    const badge = ask.mock.calls.length;
    await new Promise<void>((resolve) => arrivals.push(resolve));
    return { datas: { apps: [{ id: 'a', badge }] } };
  });
  Object.assign(io.application, { GoGetAppsBadge: ask });
  const answers = [mainInfo.getAppsBadge(['a']), mainInfo.getAppsBadge(['a'])];
  // Both requests must have gone out by now, since the loop reaches only the resolvers collected
  // so far. The second answer arrives first, and the late 1 must not replace its 2.
  for (const arrive of arrivals.reverse()) arrive();
  await Promise.all(answers);
  expect(mainInfo.getNavByKey('a')?.mark).toBe(2);
});

test('what the organisation sets while its settings are on their way is newer', async () => {
  const GoGetUserConfig = vi.fn(async () => {
    // The setter runs while the request is still open, so its '1' has to outlive the older '0' in
    // the answer. The water_mark is still taken from that answer.
    mainInfo.setCompanyConfigWater('1');
    return { err_code: '0', corp_conf: { data_no_landing: '0', water_mark: '1' } };
  });
  Object.assign(io.user, { GoGetUserConfig });
  await mainInfo.getCompanyConfig();
  const { corp_conf } = state.companyConfig;
  expect(corp_conf).toMatchObject({ data_no_landing: '1', water_mark: '1' });
});

test('the first tab is one that opens in this window, whatever stands above it', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  Object.assign(io.workbench, { GoGetAppSsoUrl: async () => ({ url: 'https://a.example' }) });
  await mainInfo.setCloudNavs([webApp('a'), webApp('c', { logo_url: '' })]);
  // Each drop lands right before the messages, so the order begins with a, c, message. Neither a
  // nor c may be opened without a click.
  for (const key of ['a', 'c']) mainInfo.setNavConfByDrop(key, 'message', true, false);
  mainInfo._loginPromiseResolve?.(false);
  await mainInfo.openFirstNavTab();
  expect([state.currNav.key, open.mock.calls]).toEqual(['message', []]);
  // Once another item is current, asking for the first tab again leaves it open.
  mainInfo.setCurrent('contact');
  await mainInfo.openFirstNavTab();
  expect(state.currNav.key).toBe('contact');
  mainInfo.getNavByKey('a')?.onClick?.();
  // The window opens only after the sign-on address has been fetched, so the test has to wait for
  // it.
  await vi.waitFor(() =>
    expect(open).toHaveBeenCalledWith('https://a.example', '_blank', 'noopener'),
  );
});

test('what an app is to open stands before its sign-on, and nobody else’s sign-on with it', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const url = 'https://a.example/?msgSignature=own&timeStamp=1';
  const params = { msgSignature: 'own', corp: '8', appid: 'a' };
  Object.assign(io.workbench, { GoGetAppSsoUrl: async () => ({ url, params }) });
  await mainInfo.setCloudNavs([webApp('a')]);
  // These names belong to the sign-on or, like corp, are set by its answer, so the caller's values
  // are dropped. Names are compared with their case, which is why Nonce passes.
  const forged = { msgSignature: 'f', nonce: 'f', encrypt: 'f', secureDomain: 'f', corp: 'f' };
  mainInfo.openH5AppById('a', { ...forged, page: 'leave', Nonce: 'own' });
  // The caller's own fields come first, then those params that the address lacks, and last the
  // query that the address came with.
  const opened = `https://a.example/?page=leave&Nonce=own&corp=8&appid=a&${url.split('?')[1]}`;
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith(opened, '_blank', 'noopener'));
});

test('after a logout no item stands twice', () => {
  mainInfo.destroy();
  mainInfo.destroy();
  // A set drops repeats, so equal sizes mean that each key stands once.
  expect(new Set(state.navConfs.sortArr).size).toBe(state.navConfs.sortArr.length);
});

test.each([
  [[true], true],
  [[], false],
  [[{ type: 'click' }], true],
])('a preference given %j becomes %j, also for the next start', (given, expected) => {
  // The empty case calls the setter without a value, which means off. The click flips the standard
  // value, which is off, to on.
  mainInfo.setCodeHighlight(...given);
  expect([state.codeHighlight, local.get('codeHighlight')]).toEqual([expected, expected]);
});

test('0 is a limit of its own', () => {
  mainInfo.setSesLimit(0);
  // Text that is no number becomes 0 and is kept as 0. Neither limit may fall back to its
  // standard, 300 or 120, after the reset.
  mainInfo.setHisMsgsMaxLen('abc');
  mainInfo.destroy();
  expect([state.sesLimit, state.hisMsgsMaxLen]).toEqual([0, 0]);
});

test.each([
  ['4', { md5: 'abc', ext: 'png', name: 'x' }, 'abc.png'],
  ['4', { md5: 'abc' }, 'abc'],
  ['13', { name: 'report', ext: 'pdf' }, 'report.pdf'],
  ['13', { name: 'report.pdf', ext: 'pdf' }, 'report.pdf'],
])('a message of type %s with %j is dragged out as %s', (type, file, name) => {
  loginInfo.update({ imgUrlPrefix: 'https://a.example/file/get?fid=' });
  const setData = vi.fn();
  // The address carries the message id 9, not the md5, which serves only as the file name.
  mainInfo.getDragMsgAttrs(type, { ...file, mid: '9' }).onDragStart({ dataTransfer: { setData } });
  const address = `application/octet-stream:${name}:https://a.example/file/get?fid=9`;
  expect(setData).toHaveBeenCalledWith('DownloadURL', address);
  mainInfo.clearDragMsgData();
});

test('a selected text is shown shortened and looked up whole', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  mainInfo.setSearchConf({ outerName: '', outerUrl: 'https://s.example/?q={keyword}' });
  // The spaces around the text are cut off. The title shows 9 of the 30 signs, but the click looks
  // up all 30.
  const [outer] = mainInfo.getSearchMenus(` ${'字'.repeat(30)} `);
  expect(outer?.title).toBe(`搜索“${'字'.repeat(9)}…”`);
  outer?.onClick();
  expect(open).toHaveBeenCalledWith(`https://s.example/?q=${encodeURIComponent('字'.repeat(30))}`);
});

test('of two sensitive words that begin alike the longer one counts, sign by sign', async () => {
  const answer = { err_code: '0', datas: { words: ['ab', 'a.c', 'abc'] } };
  Object.assign(io.user, { GoGetSensitive: async () => answer });
  await mainInfo.getSensitive();
  // The pattern can be null. Replacing an empty text would then only put a star in front, and the
  // comparison below would fail.
  const masked = 'abcd abx a.c axc'.replace(state.badWordsRegExp ?? '', '*');
  expect(masked).toBe('*d *x * axc');
});
