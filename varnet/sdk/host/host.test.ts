// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { im } from '../../shared/page/event-names';
import { clearPage, fakePage } from '../../shared/page/page.fake';
import { fakeApp } from '../app.fake';
import { MESSAGE_TYPE } from '../channel/messages';
import { H5AppHost, type HostOptions } from './index';

/**
 * Each host that start() makes is kept here. The splice empties the list while its hosts are
 * destroyed, so none is destroyed again after the next test.
 */
const hosts: H5AppHost[] = [];
/** Whether the user can see the apps. */
let isSeen = true;
beforeEach(() => {
  isSeen = true;
  // The function reads isSeen at each call, so a test can hide the apps midway.
  Object.assign(Element.prototype, { checkVisibility: () => isSeen });
});
afterEach(() => {
  for (const host of hosts.splice(0)) host.destroy();
  clearPage();
  vi.useRealTimers();
});

const DONE = { err_code: '0', res: { err_code: '0', err_msg: '' } };
/**
 * getSsoParams gives this same domain for whatever app it is asked about, so a page under
 * apps.example belongs to the app 7 and the app 9 alike.
 */
const SSO = { encrypt: 'x', secureDomain: 'apps.example' };
const TEAM_SPACE = {
  key: 'vantry',
  title: '',
  mark: 0,
  url: 'https://team.example/fed/index.html',
};
const getSsoParams = vi.fn(async () => SSO);
const openH5AppById = vi.fn();

async function start(options: Partial<HostOptions> = {}) {
  // What the shell holds for the app 7 to be opened with. Clearing really deletes the entry, which
  // lets a test see that it is handed over once.
  const params: Record<string, Record<string, unknown>> = { 7: { a: 1 } };
  // The page knows three kinds of address that the tests rely on: our own server with its port,
  // the team space, and the home of the app 9 in the workbench's list. The app 7 is in no list
  // here; what marks it is the id and isListed given to the host.
  const page = fakePage({
    login: { uid: '1', token: 'secret', addrConf: { web_fed: ['https://ours.example:8443'] } },
    action: {
      mainInfo: {
        getSsoParams,
        getVantryNav: () => TEAM_SPACE,
        openH5AppById,
        readH5AppTransParam: (id: string) => params[id],
        clearH5AppTransParam: (id: string) => delete params[id],
      },
    },
    io: {
      open: { GoGetAuthCode: async () => ({ ...DONE, code: 'c' }) },
      workbench: {
        GoGetAppListV2: async () => ({
          ...DONE,
          datas: { app_list: [{ app_id: '9', home_url: 'https://nine.example/home' }] },
        }),
      },
    },
  });
  const url = options.url ?? 'https://app.example/';
  const host = new H5AppHost({ id: '7', isListed: true, ...options, url });
  // Kept before the handshake, so that the host is destroyed even if opening fails.
  hosts.push(host);
  // The fake has to speak from the origin of the url under test, or the channel drops its replies
  // and open() leaves the handshake undone.
  const app = fakeApp(host.element, new URL(url).origin);
  await app.open();
  return { ...page, host, app };
}

test('an app is told what it can call, and what of its wishes this client hasn’t got', async () => {
  const { app } = await start();
  const { data } = (await app.call('config', {
    jsApiList: ['biz.chat.toConversation', 'biz.moon.fly'],
  })) as { data: { clientApiList: { key: string; event: string }[]; nonExistentLists: string[] } };
  const keys = data.clientApiList.map(({ key }) => key);
  expect(data.nonExistentLists).toEqual(['biz.moon.fly']);
  expect(keys.slice(0, 3)).toEqual([
    'biz.chat.toConversation',
    'biz.chat.pickConversation',
    'biz.chat.shareLink',
  ]);
  expect(keys).toEqual(expect.arrayContaining(['biz.file.open', 'zelvox.file.open']));
  // No operation may be listed twice, whether the app has wished for it or not.
  expect(new Set(keys).size).toBe(keys.length);
  expect(data.clientApiList).toContainEqual({
    key: 'zelvox.file.uploadFile',
    event: '0',
    isNeedRegistId: '1',
  });
  // An operation that doesn't exist is answered too, with a code in text form, so the app's
  // callback isn't left waiting.
  expect(await app.call('biz.moon.fly')).toEqual({
    errcode: '100',
    errmsg: '不支持的接口',
    data: { errmsg: '不支持的接口：biz.moon.fly' },
  });
});

// A result without a code is a success, and becomes the data if there is any. A _code makes it a
// failure and keeps its type, number or text. For code 1 a general text takes the place of errmsg,
// while -110 keeps its own; both repeat their own text in data. JSON has no form for a BigInt, and
// that result ends as the unknown error -1.
test.each([
  [undefined, { errcode: 0, errmsg: 'ok' }],
  [
    { _code: 1, errmsg: 'x' },
    { errcode: 1, errmsg: '参数错误', data: { errmsg: 'x' } },
  ],
  [
    { _code: '-110', errmsg: 'y' },
    { errcode: '-110', errmsg: 'y', data: { errmsg: 'y' } },
  ],
  [[1], { errcode: 0, errmsg: 'ok', data: [1] }],
  [{ big: 1n }, { errcode: -1, errmsg: '未知错误' }],
])('the result %o is answered as %o', async (result, reply) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { app } = await start({ api: { 'own.group.run': () => result } });
  expect(await app.call('own.group.run')).toEqual(reply);
});

test('what an app is to open waits until it listens, and is handed over once', async () => {
  vi.useFakeTimers();
  const { host, app } = await start();
  // Asked for before the app has called anything: five seconds pass without an event. After config
  // the second request delivers, and although two were made, the app gets the parameters once.
  void host.sendH5AppParams();
  await vi.advanceTimersByTimeAsync(5000);
  const event = 'biz.util.onH5AppParams';
  expect(app.events(event)).toEqual([]);
  await app.call('config');
  void host.sendH5AppParams();
  await vi.advanceTimersByTimeAsync(1000);
  expect(app.events(event)).toEqual([{ errcode: '0', errmsg: 'ok', data: { a: 1 } }]);
});

/** What a page would like to be taken for. */
const CLAIMED = {
  location: { origin: 'https://ours.example:8443', href: 'https://ours.example' },
};
/**
 * Without an id and a listing, only the page's address can tell whose it is.
 */
const OF_LINK = { id: '', isListed: false };

/** For the app 9, for the app 7, and for whichever app the page belongs to. */
const SIGN_ON = [
  ['biz.user.login', { appId: '9' }],
  ['vantry.util.getSsoParams', { appid: '7' }],
  ['runtime.permission.requestAuthCode', undefined],
] as const;

// The codes stand in the order of SIGN_ON: for the app 9, for the app 7, for the page's own app. A
// success is the number 0, a refusal the text '400'. The app 7 is refused only what belongs to 9,
// and the page at nine.example the reverse, since its host is that of the app 9 in the workbench's
// list. The last row names the app 9 in its address and still gets nothing.
test.each([
  ['one of our own servers', { ...OF_LINK, url: 'https://ours.example:8443/a' }, [0, 0, 0]],
  ['the team space', { ...OF_LINK, url: 'https://team.example/fed/a' }, [0, 0, 0]],
  ['the app 7, which the shell has opened', {}, ['400', 0, 0]],
  [
    'the app 9, which a card has opened',
    { ...OF_LINK, url: 'https://nine.example/b' },
    [0, '400', 0],
  ],
  [
    'a page in the domain of both',
    { ...OF_LINK, url: 'https://a.apps.example/?appid=9' },
    [0, 0, 0],
  ],
  ['a stranger', { ...OF_LINK, url: 'https://evil.example/?appid=9' }, ['400', '400', '400']],
])('%s is signed on to what is its own', async (_who, options, codes) => {
  const { app } = await start(options);
  // CLAIMED goes along with each call as the page's word about itself. The refusals in the table
  // show that this word doesn't count. The three calls run side by side, and their numbered
  // callbacks keep the answers apart.
  const answers = SIGN_ON.map(([key, data]) => app.call(key, data, CLAIMED));
  expect((await Promise.all(answers)).map((answer) => answer?.errcode)).toEqual(codes);
});

test('the user’s token is for our own servers alone', async () => {
  const stranger = await start();
  // The whole answer is searched as text, so the token would be found at any depth.
  expect(JSON.stringify(await stranger.app.call('zelvox.user.getInfo'))).not.toContain('secret');
  const { app } = await start({ url: 'https://ours.example:8443/a' });
  expect(await app.call('zelvox.user.getInfo')).toMatchObject({ data: { token: 'secret' } });
});

test('an app that calls much waits for itself; one that floods the client isn’t served until it is calm', async () => {
  vi.useFakeTimers();
  const run = vi.fn();
  const { app } = await start({ api: { 'biz.navigation.reload': run } });
  const flood = (calls: number) => {
    // Emitted rather than called, because call() would wait for each answer. All share the
    // callback "a", as the answers are only counted.
    for (let count = 0; count < calls; count += 1) {
      app.emit('biz.navigation.reload', { callback: 'a' });
    }
  };
  // Twenty run at once; the other 980 are put off, not lost, and have all run within five seconds.
  flood(1000);
  expect(run).toHaveBeenCalledTimes(20);
  await vi.advanceTimersByTimeAsync(5000);
  expect(run).toHaveBeenCalledTimes(1000);

  // This is too much: 20 run, which makes 1020, and the rest are never carried out. Each single
  // call after 900 ms comes too early and isn't served; only after a full second of silence does
  // one run again.
  flood(10_000);
  await vi.advanceTimersByTimeAsync(900);
  flood(1);
  await vi.advanceTimersByTimeAsync(900);
  flood(1);
  expect(run).toHaveBeenCalledTimes(1020);
  await vi.advanceTimersByTimeAsync(1000);
  flood(1);
  expect(run).toHaveBeenCalledTimes(1021);
  await vi.advanceTimersByTimeAsync(0);
  // Calls that aren't carried out are answered all the same: 1000 + 10,000 + 3 single ones make
  // 11,003.
  expect(app.sent.filter(({ data }) => data?.key === 'a')).toHaveLength(11_003);
});

test('an app asks its next question when the last one is answered, and lets the user leave it', async () => {
  vi.useFakeTimers();
  const answers: (() => void)[] = [];
  const ask = vi.fn(() => new Promise<void>((resolve) => answers.push(resolve)));
  const { app } = await start({ api: { 'device.notification.alert': ask } });
  for (let count = 0; count < 20; count += 1) app.emit('device.notification.alert');
  // Each round answers the newest question, and the next appears without any time passing. The
  // first counts as 0 in the row and the fifth as 4; the sixth reaches the limit of 5 and has to
  // wait out the pause of 1000 ms.
  for (const asked of [1, 2, 3, 4, 5]) {
    await vi.advanceTimersByTimeAsync(0);
    expect(ask).toHaveBeenCalledTimes(asked);
    answers.at(-1)?.();
  }
  await vi.advanceTimersByTimeAsync(999);
  expect(ask).toHaveBeenCalledTimes(5);
  await vi.advanceTimersByTimeAsync(1);
  expect(ask).toHaveBeenCalledTimes(6);
});

test('an app that the navigation doesn’t know comes back where it is, other apps as ever', async () => {
  vi.useFakeTimers();
  const bringUp = vi.fn();
  const { app } = await start({ bringUp });
  // The mock is shared by all tests of the file and still holds the calls of earlier ones.
  openH5AppById.mockClear();
  const params = { a: 1 };
  // An app that names its own id isn't sent through the navigation: it is brought up where it is,
  // and gets the parameters as an event. Another id goes to the navigation with the same
  // parameters.
  await app.call('biz.util.openH5App', { appId: '7', params });
  expect(app.events('biz.util.onH5AppParams')).toMatchObject([{ data: params }]);
  expect([bringUp.mock.calls.length, openH5AppById.mock.calls.length]).toEqual([1, 0]);
  await app.call('biz.util.openH5App', { appId: '8', params });
  expect(openH5AppById).toHaveBeenCalledWith('8', params);
});

test('windows and tabs open for an app in view alone, one in two seconds', async () => {
  vi.useFakeTimers();
  const { app } = await start();
  // The clock of each test begins anew, and what others have opened counts.
  await vi.advanceTimersByTimeAsync(60_000);
  openH5AppById.mockClear();
  const open = async () => {
    const call = { data: { appId: '8', params: {} } };
    // Of 25 calls made in the same instant, two open something in the ten seconds that follow; the
    // others open nothing.
    for (let count = 0; count < 25; count += 1) app.emit('biz.util.openH5App', call);
    await vi.advanceTimersByTimeAsync(10_000);
  };
  await open();
  expect(openH5AppById).toHaveBeenCalledTimes(2);
  // The second round adds nothing to the count of two, which isn't cleared in between.
  isSeen = false;
  await open();
  expect(openH5AppById).toHaveBeenCalledTimes(2);
});

test('an app shows pictures at once, and opens a chat whatever else has just been opened', async () => {
  vi.useFakeTimers();
  const openPictures = vi.fn();
  vi.stubGlobal('varnet-im', { services: { openPictures } });
  const apps = [(await start()).app];
  const { app, bus } = await start({ id: '8' });
  apps.push(app);
  const openChat = vi.fn();
  // The listener is on the bus of the page made last, and the chats of both apps arrive there.
  bus.on(im.createSession, openChat);
  for (const one of apps) {
    // Each app first uses up a turn at opening another app, which must hold up neither its
    // pictures nor its first chat.
    one.emit('biz.util.openH5App', { data: { appId: '9', params: {} } });
    const picture = { data: { images: ['https://app.example/a.png'] } };
    for (const _click of [1, 2, 3]) one.emit('biz.util.imagePreview', picture);
    for (const _click of [1, 2]) one.emit('biz.chat.toConversation', { data: { chatId: '5' } });
  }
  await vi.advanceTimersByTimeAsync(0);
  // Three pictures from each of two apps make six, all at once. Of the two chats each app asks
  // for, one has opened and one still waits.
  expect([openPictures.mock.calls.length, openChat.mock.calls.length]).toEqual([6, 2]);
  // The wall clock jumps far back, and yet the waiting chats must open after the same two seconds:
  // a wait measured by the date would go wrong here.
  vi.setSystemTime(0);
  await vi.advanceTimersByTimeAsync(2000);
  expect(openChat).toHaveBeenCalledTimes(4);
  vi.unstubAllGlobals();
});

test('an app that shows pictures without end leaves the user time for something else', async () => {
  vi.useFakeTimers();
  const openPictures = vi.fn();
  vi.stubGlobal('varnet-im', { services: { openPictures } });
  const { app } = await start();
  // Asks for a picture every 100 ms and returns the total so far, not the number of this round.
  const showFor = async (seconds: number) => {
    for (let time = 0; time < seconds * 10; time += 1) {
      app.emit('biz.util.imagePreview', { data: { images: ['https://app.example/a.png'] } });
      await vi.advanceTimersByTimeAsync(100);
    }
    return openPictures.mock.calls.length;
  };
  // Ten requests in the first second show five pictures. The 200 requests of the next 20 seconds
  // show ten more, about one in two seconds, which gives 15.
  expect(await showFor(1)).toBe(5);
  expect(await showFor(20)).toBe(15);
  vi.unstubAllGlobals();
});

test('an app that has ended is told nothing more', async () => {
  const { host, app } = await start();
  host.onVisibilityChange('visible');
  // The channel awaits its handshake promise before each message, even when it is open, so the
  // event is posted a moment after the call.
  await Promise.resolve();
  expect(app.events('vantry.util.onVisibilityChange')).toHaveLength(1);
  host.destroy();
  host.onVisibilityChange('hidden');
  await Promise.resolve();
  // The host still records the state after its end; only the message to the app is left out.
  expect(host.visibleState).toBe('hidden');
  expect(app.events('vantry.util.onVisibilityChange')).toHaveLength(1);
  expect(document.querySelector('iframe')).toBeNull();
});

test('in the desktop runtime, an app that leads elsewhere takes no right with it', async () => {
  fakePage({
    action: { mainInfo: { getSsoParams } },
    io: { workbench: { GoGetAppListV2: async () => DONE } },
  });
  vi.stubGlobal('zxBridge', { h5appPreload: '/app.js', h5appZxMsgEvt: 'own-channel' });
  const host = new H5AppHost({ id: '7', url: 'https://app.example/', isListed: true });
  // The channel has chosen the view by now, so the bridge is no longer needed.
  vi.unstubAllGlobals();
  hosts.push(host);
  let address = 'https://app.example/';
  const send = vi.fn();
  // fakeApp works on inline frames alone, so the view's methods are supplied here. getURL reads
  // the variable at each call, which lets the test lead the app elsewhere without a new load.
  const view = Object.assign(host.element ?? document.body, {
    send,
    getURL: () => address,
    isDevToolsOpened: () => false,
  });
  const say = (message: object) => {
    const args = [{ type: MESSAGE_TYPE, ...message }];
    view.dispatchEvent(Object.assign(new Event('ipc-message'), { channel: 'own-channel', args }));
  };
  view.dispatchEvent(new Event('dom-ready'));
  say({ postmate: 'handshake-reply' });
  const askWho = async () => {
    await Promise.resolve();
    // Forgets the handshake and earlier answers, so that the wait below ends with the answer to
    // this question.
    send.mockClear();
    const call = { callback: 'answer', data: { appId: '7' } };
    say({ postmate: 'emit', value: { name: 'biz.user.login', data: call } });
    await vi.waitFor(() => expect(send).toHaveBeenCalled());
    // The view gets channel name, message and origin. The message's data holds the callback's key
    // and, under data again, the reply.
    return send.mock.lastCall?.[1].data.data.errcode;
  };
  expect(await askWho()).toBe(0);
  // The channel stays open, and the id in the new address is the right one. The answer turns to
  // '400' all the same, as rights go by where the page is at the time of the call.
  address = 'https://evil.example/?appid=7';
  expect(await askWho()).toBe('400');
});
