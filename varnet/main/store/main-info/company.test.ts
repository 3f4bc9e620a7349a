// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { choosePlace } from '../../../shared/answers/here';
import { overdue } from '../../../shared/answers/overdue';
import { wait } from '../../../shared/answers/wait';
import { pageDatabase } from '../../../shared/page-db';
import { io } from '../../io';
import { store } from '..';

/**
 * The tests share one store and one fake database that nobody empties, so each test logs in with
 * uids that no other test uses.
 */
const { mainInfo, loginInfo, renewals } = store.action;
const state = store.state.mainInfo;

/**
 * A lost answer, after which the client asks again; REFUSAL is an answer that the server did give.
 */
const SILENCE = { err_code: '-5', err_msg: '请求超时' };
const REFUSAL = { err_code: '10001002', err_msg: 'no' };
const app = {
  app_id: 'a',
  title: 'App',
  logo_url: 'logo.png',
  info: { type: 2, need_awake: 0, home_url: 'https://a.example' },
};
/**
 * The value of data_no_landing shows which answer the state holds: the tests change it between '1'
 * and '0'.
 */
const settings = (data_no_landing: string) => ({
  err_code: '0',
  app_conf: [app],
  corp_conf: { data_no_landing, water_mark: '1' },
});

const config = vi.fn();
const words = vi.fn();

/**
 * Works like a restart of the client: the state goes back to its start values while the database
 * stays. With the same uid, whatever turns up afterwards was stored.
 */
function logIn(uid: string): void {
  renewals.end();
  mainInfo.destroy();
  loginInfo.update({ uid, cid: '1' });
}

beforeEach(() => {
  // Short pauses, so that a repeated request comes while vi.waitFor is still waiting.
  Object.assign(overdue.pauses, { first: 10, longest: 2000 });
  Object.assign(io.application, { GoGetAppsBadge: async () => ({ err_code: '0' }) });
  Object.assign(io.user, { GoGetUserConfig: config, GoGetSensitive: words });
});
afterEach(() => {
  renewals.end();
  // Takes the answers from config and words too, hence each test sets those it needs.
  vi.resetAllMocks();
});

test('the last known settings, apps and words count until the server tells the new ones', async () => {
  logIn('1');
  config.mockResolvedValue(settings('1'));
  words.mockResolvedValue({ err_code: '0', datas: { words: ['底价'] } });
  await Promise.all([mainInfo.getCompanyConfig(), mainInfo.getSensitive()]);
  await vi.waitFor(() => expect(state.centerNavs).toHaveLength(1));
  mainInfo.setNavConfByDrop('a', 'message', true, false);
  // The order must be in the database before the next login resets the state.
  await mainInfo.writeIdxDbNavConfs.flush();

  // Another user of this machine has none of it.
  logIn('2');
  config.mockResolvedValue(SILENCE);
  await mainInfo.getCompanyConfig();
  expect([state.companyConfig.corp_conf?.water_mark, state.centerNavs]).toEqual([undefined, []]);

  logIn('1');
  let fail = (_: object): void => {};
  const failure = new Promise<object>((resolve) => {
    fail = resolve;
  });
  // The first request hangs until fail is called, and only a repeated one brings '0'. Until then
  // all that the state shows comes from the kept answer.
  config.mockReset().mockReturnValueOnce(failure).mockResolvedValue(settings('0'));
  words.mockReset().mockResolvedValue(SILENCE);
  // Emptied by hand, so that the pattern expected below can only come from the kept words.
  runInAction(() => Object.assign(state, { badWords: [], badWordsRegExp: null }));
  void mainInfo.getCompanyConfig();
  await mainInfo.getSensitive();
  expect(state.badWordsRegExp).toEqual(/(底价)/g);
  // The kept settings are enough to know the rules, although the request is still on its way.
  expect(await mainInfo.knowsFileRules()).toBe(true);
  expect(state.companyConfig.corp_conf?.data_no_landing).toBe('1');
  fail(SILENCE);
  await vi.waitFor(() => expect(state.centerNavs.map(({ key }) => key)).toEqual(['a']));
  // The place that the drop gave the app before the second login was read back from the database.
  expect(state.navConfs.sortArr[0]).toBe('a');
  await vi.waitFor(() => expect(state.companyConfig.corp_conf?.data_no_landing).toBe('0'));
});

test('while nobody knows which apps there are, the user’s order of them stays', async () => {
  logIn('3');
  runInAction(() => {
    const sortArr = ['b', 'message', 'a'];
    state.navConfs = { hideConf: { b: 1 }, sortArr, workbenchPosReseted: true };
  });
  // Stored and then lost from the state by the login, so the order below has to come from the
  // database.
  await mainInfo.writeIdxDbNavConfs();
  await mainInfo.writeIdxDbNavConfs.flush();
  logIn('3');
  config.mockResolvedValue(SILENCE);
  // No answer was ever kept for this user, so the column is built without a list of apps.
  await mainInfo.getCompanyConfig();
  await vi.waitFor(() => expect(state.navConfs.hideConf).toEqual({ b: 1 }));
  // The apps here have keys of one letter and the built-in items longer ones, so this leaves just
  // the apps.
  const cloud = () => state.navConfs.sortArr.filter((key) => key.length === 1);
  // Moving built-in items must not push out b and a, though no such app is known at this time.
  mainInfo.setNavConfByDrop('message', 'contact', false, false);
  expect(cloud()).toEqual(['b', 'a']);
});

test('an order that can’t be read isn’t written over, and keeps what is changed meanwhile', async () => {
  logIn('5');
  const confs = { hideConf: {}, sortArr: ['a', 'contact', 'message'], workbenchPosReseted: true };
  await pageDatabase().setAnyStore('nav_confs_5', confs);
  // From here on reading fails, so the order in the database is unknown to the store when the drop
  // asks for a write.
  vi.spyOn(pageDatabase(), 'getAnyStore').mockResolvedValue({ error: 'stuck' });
  await mainInfo.setCloudNavs([app]);
  mainInfo.setNavConfByDrop('message', 'contact', true, false);
  await mainInfo.writeIdxDbNavConfs.flush();
  // Reading works again, and the next change gets both changes written on top of the stored order.
  vi.restoreAllMocks();
  mainInfo.setNavHide('contact', true);
  await mainInfo.writeIdxDbNavConfs.flush();
  const { sortArr, hideConf } = await mainInfo.readIdxDbNavConfs();
  // The stored a, contact, message with message dropped before contact gives a, message, contact.
  // Had the unread order been written over, a would have lost its place.
  expect(sortArr.slice(0, 3)).toEqual(['a', 'message', 'contact']);
  expect(Object.keys(hideConf)).toEqual(['contact']);
});

test.each([
  ['has done nothing', () => {}, 'a'],
  ['types', () => document.dispatchEvent(new KeyboardEvent('keydown')), 'message'],
  ['has opened something', () => void choosePlace(), 'message'],
])('late tabs don’t move whoever is at work: one who %s', async (_, act, shown) => {
  logIn('6');
  Object.assign(io.workbench, { GoGetAppSsoUrl: async () => ({ url: 'https://a.example' }) });
  // The user acts while the request is under way, that is after getCompanyConfig has begun to
  // watch for idle hands and before any tab opens.
  config.mockImplementation(async () => {
    act();
    return settings('0');
  });
  await mainInfo.getCompanyConfig();
  await vi.waitFor(() => expect(state.centerNavs).toHaveLength(1));
  // Puts the app first, so that whoever is moved ends on a and whoever is left alone stays on
  // message.
  mainInfo.setNavConfByDrop('a', 'message', true, false);
  // Both calls of openFirstNavTab wait for the login and then equally long. The one from
  // setCloudNavs began earlier, so it has decided when the one below returns.
  mainInfo._loginPromiseResolve?.(false);
  // This one comes later and moves nobody.
  await mainInfo.openFirstNavTab(true);
  await vi.waitFor(() => expect(state.currNav.key).toBe(shown));
});

test('after a break the new settings, apps and words come, and nothing moves', async () => {
  logIn('7');
  config.mockResolvedValue(settings('0'));
  words.mockResolvedValue({ err_code: '0', datas: { words: ['底价'] } });
  await Promise.all([mainInfo.getCompanyConfig(), mainInfo.getSensitive()]);
  mainInfo._loginPromiseResolve?.(false);
  await vi.waitFor(() => expect(state.centerNavs).toHaveLength(1));
  // A count that the new list has to take over; the badge answer of these tests names no apps and
  // so changes nothing.
  mainInfo.setNavMarkNum(3, 'a', true);
  mainInfo.setNavConfByDrop('a', 'message', true, false);
  // Lets the first tab of the login open before another item becomes the current one.
  await mainInfo.openFirstNavTab();
  // An app that a link has opened has no place in the column.
  mainInfo.setCurrent('linked');

  const changed = settings('1');
  config.mockResolvedValue({ ...changed, app_conf: [app, { ...app, app_id: 'b' }] });
  words.mockResolvedValue({ err_code: '0', datas: { words: ['财报'] } });
  renewals.begin();
  await Promise.all([renewals.now('organisation'), renewals.now('sensitiveWords')]);
  expect([state.companyConfig.corp_conf?.data_no_landing, state.badWords]).toEqual(['1', ['财报']]);
  await vi.waitFor(() => expect(state.centerNavs).toHaveLength(2));
  // The app is shown the same way in both lists, so its mark survives although the item was built
  // anew.
  expect(state.centerNavs[0]).toMatchObject({ mark: 3, isRedDot: true, showBadge: true });
  expect(state.navConfs.sortArr[0]).toBe('a');
  // As long as the first tab of a login waits.
  await wait(1000);
  expect(state.currNav.key).toBe('linked');
});

test('an order that nobody has read yet isn’t written over either', async () => {
  const confs = { hideConf: {}, sortArr: ['contact', 'a', 'message'], workbenchPosReseted: true };
  const { setAnyStore, getAnyStore } = pageDatabase();
  void setAnyStore('nav_confs_8', confs);
  // What others have just changed may be written first.
  const stored = () => getAnyStore('nav_confs_8');
  await expect.poll(stored).toMatchObject({ result: { data: confs } });
  logIn('8');
  // The drop comes before anything has read the stored order, so the flush must not replace it
  // with the start order.
  mainInfo.setNavConfByDrop('message', 'contact', true, false);
  await mainInfo.writeIdxDbNavConfs.flush();
  await mainInfo.setCloudNavs([app]);
  // Leaves out the other built-in items. The stored contact, a, message with message dropped
  // before contact gives message, contact, a.
  const cloud = () => state.navConfs.sortArr.filter((key) => confs.sortArr.includes(key));
  expect(cloud()).toEqual(['message', 'contact', 'a']);
});

test('the last known apps stand in the column while the settings are on their way', async () => {
  logIn('9');
  config.mockResolvedValue(settings('0'));
  await mainInfo.getCompanyConfig();
  await vi.waitFor(() => expect(state.centerNavs).toHaveLength(1));
  logIn('9');
  // Right after the login the column is empty, so the app seen below was recalled while the
  // request hangs.
  expect(state.centerNavs).toEqual([]);
  let answer = (_: object): void => {};
  config.mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  void mainInfo.getCompanyConfig();
  await vi.waitFor(() => expect(state.centerNavs.map(({ key }) => key)).toEqual(['a']));
  // An empty list from the server is an answer too: it removes the recalled app, which a lost
  // answer would not.
  answer({ ...settings('0'), app_conf: [] });
  await vi.waitFor(() => expect(state.centerNavs).toEqual([]));
});

test('a file waits for the rules that nobody knows yet, and goes where the server has none', async () => {
  // The wait for the rules lasts 60 s; 61 s of fake time pass it without holding up the test.
  vi.useFakeTimers();
  logIn('4');
  config.mockResolvedValue(SILENCE);
  const waiting = mainInfo.knowsFileRules();
  await vi.advanceTimersByTimeAsync(61_000);
  expect(await waiting).toBe(false);
  vi.useRealTimers();
  config.mockResolvedValue(REFUSAL);
  // A refusal settles the question at once, even though the settings themselves stay unknown.
  expect(await mainInfo.knowsFileRules()).toBe(true);
});
