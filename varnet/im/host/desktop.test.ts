// @vitest-environment jsdom
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { HostListener, ZxBridge } from '../../../host/channel';
import { clearPage, type FakePage, fakePage } from '../../shared/page/page.fake';
import type { SessionView } from '../store/views';

/**
 * These are hoisted because `vi.mock` runs ahead of the imports, before ordinary constants would
 * have a value.
 */
const openOrCreateSession = vi.hoisted(() => vi.fn());
const openPictures = vi.hoisted(() => vi.fn());
const forwardMessage = vi.hoisted(() => vi.fn());
const chooseAny = vi.hoisted(() => vi.fn());
vi.mock(import('../opener'), () => ({ openOrCreateSession }));
vi.mock(import('../message-view/preview'), () => ({ open: openPictures }));
vi.mock(import('../pickers'), () => ({ forwardMessage, chooseAny }));

/**
 * Collects what the page sends to the host through `zxBridge.send`.
 */
const sent = vi.fn<(type: string, data?: unknown) => void>();
/**
 * The listeners by channel name. Tests call them directly and so play the host.
 */
const channels = new Map<string, HostListener>();
const emitted: [string, unknown][] = [];

interface Start extends Omit<FakePage, 'sessions'> {
  sessions?: Partial<SessionView>[];
  isWindows?: boolean;
}

const LOGIN = {
  uid: '7',
  cid: '1',
  token: 'T',
  groupInfo: [{ cid: '1' }, { cid: '2' }],
  addrConf: { web_client: [{ address: 'https://im.example' }] },
};

/**
 * The bridge and the fake page must stand before the import, because the message box works out
 * `isOn` once, while its module loads.
 */
async function start({ sessions = [], isWindows = false, ...page }: Start = {}) {
  // Otherwise a later `start` would get the modules of an earlier one, with `isOn` already
  // decided.
  vi.resetModules();
  delete window._zx_funs;
  // `createDesktop` answers an existing desktop and registers no listeners then, so a leftover
  // would leave `channels` empty.
  delete window.__zxDesktop__;
  window.zxBridge = {
    isWindows,
    bridgeEvtKey: 'asynchronous-reply',
    msgBoxEvtKey: 'msg-box-event',
    send: async (type: string, data: unknown) => sent(type, data),
    hostChannel: { on: (name: string, listen: HostListener) => channels.set(name, listen) },
  } as unknown as ZxBridge;
  // Observable, so that a test can change the list and see the message box's `autorun` run again.
  const list = observable(sessions);
  const session = { recentAllSessions: list as SessionView[] };
  const { bus } = fakePage({ login: LOGIN, imComputed: { session }, ...page });
  // The spy replaces `emit`: events are noted with their first value and don't reach listeners on
  // the bus.
  vi.spyOn(bus, 'emit').mockImplementation((name, ...[value]) => void emitted.push([name, value]));
  const { createDesktop } = await import('.');
  return { desktop: createDesktop(), sessions: list };
}

/** Asks the page as the host does. */
const ask = (type: string, data?: unknown): Promise<unknown> =>
  new Promise((resolve) => {
    // `answerHost` sends its answer to this sender. A request without an answer leaves the promise
    // pending until the test times out.
    const sender = { send: (_id: string, answer: unknown) => resolve(answer) };
    channels.get('asynchronous-reply')?.({ sender }, { type, data, callbackId: 'mcb_1' });
  });

/**
 * The conversations of each update to the box, oldest first, so `at(-1)` is what the host shows
 * now.
 */
const boxes = () =>
  sent.mock.calls
    .filter(([type]) => type === 'setMsgBoxConversations')
    .map(([, data]) => (data as { conversations: object[] }).conversations);

/**
 * Keeps each notification it creates in `shown` and leaves the events to the tests, which call
 * `onclick` or `show()` themselves.
 */
class FakeNotification {
  static permission = 'granted';
  /**
   * 'denied' is the result that `isAllowed` takes as a refusal. It is reached when `permission`
   * isn't 'granted'.
   */
  static requestPermission = vi.fn(async () => 'denied');
  static shown: FakeNotification[] = [];
  isClosed = false;
  /** A browser can't close a notification while it loads the picture. */
  isComing = false;
  onshow?: () => void;
  onclose?: () => void;
  onclick?: () => void;
  constructor(
    readonly title: string,
    readonly options: NotificationOptions,
  ) {
    FakeNotification.shown.push(this);
  }
  /**
   * Loading ends before the handler runs, so a `close()` inside `onshow` takes effect.
   */
  show() {
    this.isComing = false;
    this.onshow?.();
  }
  close() {
    // The call is lost, not queued, which is why `Notices` has to close such a notification again
    // in `onshow`.
    if (this.isComing) return;
    this.isClosed = true;
    this.onclose?.();
  }
}

beforeEach(() => {
  localStorage.clear();
  // This forgets the calls but keeps implementations, so a test that needs a certain answer sets
  // it itself.
  vi.clearAllMocks();
  channels.clear();
  emitted.length = 0;
  FakeNotification.shown = [];
  FakeNotification.permission = 'granted';
  FakeNotification.requestPermission.mockClear();
  vi.stubGlobal('Notification', FakeNotification);
});

// Undone here and not at the end of the tests, so that a failing test can't pass its fake timers
// on to the next.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  delete window.zxBridge;
  clearPage();
});

test('the host learns who is logged in, with the images only when it asks for them', async () => {
  const blind = { corp_conf: { water_mark_conf: { blind: 'BLIND' } } };
  await start({ company: blind });
  const answer = { errCode: 0, errMsg: 'ok', data: { uid: '7', accessToken: 'T' } };
  expect(await ask('commonParams')).toMatchObject({
    ...answer,
    data: { cids: ['1', '2'], hostDomain: 'https://im.example', openDomain: '' },
  });
  // The image stays out of the answer even though the company has one, because the request didn't
  // ask for it.
  expect(await ask('commonParams')).not.toHaveProperty('data.blind');
  expect(await ask('commonParams', { blind: true })).toHaveProperty('data.blind', 'BLIND');
  // This start has no company settings, so even an explicit request finds no image to add.
  await start();
  expect(await ask('commonParams', { blind: true })).not.toHaveProperty('data.blind');
});

test('what the page lacks or fails at is answered all the same', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The rejection passes through `imgOcrTxt` and becomes an answer in `run`, with the error's
  // message as its text.
  await start({ action: { file: { imgOcrTxt: () => Promise.reject(new Error('gone')) } } });
  // Plain objects inherit 'constructor', so a lookup without `Object.hasOwn` would find a function
  // there and call it.
  for (const name of ['foo', 'constructor']) {
    expect(await ask(name)).toEqual({ errCode: 404, errMsg: `"${name}" is not defined` });
  }
  expect(await ask('imgOcrTxt', { url: 'a' })).toEqual({ errCode: -1, errMsg: 'gone' });
});

// Each row holds the request, its data and the exact arguments for the shell: the id, then all
// parameters. In the second row the host's '9' gives way to the Vantry key.
test.each([
  ['openH5App', { app_id: '9', a: 1 }, ['9', { app_id: '9', a: 1 }]],
  ['navToVantry', { appId: '9' }, ['vantry', { appId: 'vantry' }]],
  ['navToVantryNS', { tabappid: '5' }, ['5', { appId: '5', tabappid: '5', isVantryNsApp: 1 }]],
])('%s opens the app meant', async (name, data, expected) => {
  const openH5AppById = vi.fn();
  await start({ action: { mainInfo: { openH5AppById } } });
  expect(await ask(name, data)).toEqual({ errCode: 0, errMsg: 'ok' });
  expect(openH5AppById.mock.calls).toEqual([expected]);
});

test('without the shell, navigation says so', async () => {
  await start();
  // With the store gone there is no shell. The Vantry actions put in their own text, but it must
  // end the same way.
  window.__zxMainStore__ = undefined;
  const texts = ['navToChat', 'navToContracts', 'navToVantry', 'navToVantryNS', 'openH5App'].map(
    async (name) => (await ask(name)) as { errMsg: string },
  );
  for (const { errMsg } of await Promise.all(texts)) expect(errMsg).toMatch(/运行环境未就绪$/);
});

test('a conversation opens, and its window comes to the front only then', async () => {
  // Session '5' is the one that can be opened; other ids get the server's -303.
  openOrCreateSession.mockImplementation(async ({ sessionId }) => ({
    res: sessionId === '5' ? { err_code: '0' } : { err_code: '-303', err_msg: '会话不存在！' },
  }));
  await start();
  expect(await ask('toConversation', { id: '4' })).toEqual({
    errCode: -303,
    errMsg: '会话不存在！',
  });
  // A failed opening must not pull the window over what the user is doing.
  expect(sent).not.toHaveBeenCalledWith('comeToFront', undefined);
  // `chatId` wins over `id`: were '4' used, the mock would answer -303.
  expect(await ask('toConversation', { id: '4', chatId: '5', msgId: '8' })).toMatchObject({
    errCode: 0,
  });
  expect(openOrCreateSession).toHaveBeenLastCalledWith(
    expect.objectContaining({ sessionId: '5', serverId: '8', openSession: true }),
  );
  expect(sent).toHaveBeenCalledWith('comeToFront', undefined);
});

test('a call starts once the user has agreed', async () => {
  // Again '5' alone can be opened. The call to '6' further down meets -502.
  openOrCreateSession.mockImplementation(async ({ sessionId }) => ({
    res: { err_code: sessionId === '5' ? '0' : '-502' },
  }));
  await start({ users: { 5: { name: '王五' } } });
  const questions: string[] = [];
  // The dialog appears some time after the request, hence the wait. Its text is noted before the
  // click, so `questions` also tells how many dialogs came up.
  const answer = async (button: string) => {
    await vi.waitFor(() => expect(document.querySelector('.kv-modal--footer')).not.toBeNull());
    questions.push(document.querySelector('.kv-modal')?.textContent ?? '');
    const buttons = [...document.querySelectorAll<HTMLElement>('.kv-modal--footer button')];
    buttons.find(({ textContent }) => textContent === button)?.click();
  };
  // The request is sent but not awaited at first, because its answer depends on the button that is
  // clicked next.
  const call = async (uid: string, button: string) => {
    const asked = ask('createConference', { uid, media: '1', user_name: '李四' });
    await answer(button);
    return asked;
  };
  expect(await ask('createConference', {})).toMatchObject({ errCode: -3 });
  // '7' is the user's own id in `LOGIN`. The host hears 0, while the user reads the reason on the
  // page.
  expect(await ask('createConference', { uid: '7' })).toEqual({ errCode: 0 });
  await vi.waitFor(() => expect(document.body.textContent).toContain('不能给自己发起视频会议'));
  // The second request comes while the first still waits for the user. It gets 0 and no dialog of
  // its own, as the single entry in `questions` shows.
  const [first, further] = [call('5', '取消'), ask('createConference', { uid: '6' })];
  expect(await Promise.all([first, further])).toEqual([{ errCode: 0 }, { errCode: 0 }]);
  // The link calls him 李四.
  expect(questions).toEqual([expect.stringContaining('确定要给 王五 发起语音会议吗')]);
  // Cancelling must leave no trace: the conversation is opened after the consent, not before.
  expect(openOrCreateSession).not.toHaveBeenCalled();
  expect(await call('5', '确定')).toEqual({ errCode: 0 });
  expect(emitted).toContainEqual(['createConference', { sessionId: '5', media: '1' }]);
  // The opener's code goes back to the host, and the page itself shows no message about the
  // missing conversation.
  expect(await call('6', '确定')).toMatchObject({ errCode: -502 });
  expect(document.body.textContent).not.toContain('目标会话不存在');
});

test('the host can show pictures, forward, and have people chosen', async () => {
  // `false` plays a user who closes the picker without a choice, which `shareApp` answers with
  // 'cancel'.
  forwardMessage.mockImplementation(({ onCallback }) => onCallback(false));
  chooseAny.mockImplementation(({ onCallback }) => onCallback({ buttonType: 'ok', users: [1] }));
  await start();
  await ask('previewImage', { images: ['a', 'b'], current: 'b' });
  // 'c' isn't among the pictures, so the viewer falls back to position 0, while 'b' above gives 1.
  await ask('previewImage', { images: ['a', 'b'], current: 'c' });
  expect(openPictures.mock.calls.map(([{ defFid }]) => defFid)).toEqual([1, 0]);
  // A number isn't text, so the action fails before the picker opens.
  expect(await ask('forwardTextMsg', 5)).toEqual({
    errCode: -1,
    errMsg: '缺少要转发的消息内容',
  });
  expect(forwardMessage).not.toHaveBeenCalled();
  expect(await ask('shareApp', { appId: '3' })).toEqual({ errCode: -1, errMsg: 'cancel' });
  expect(await ask('chooseAny', { type: 'user' })).toEqual({
    errCode: 0,
    errMsg: 'ok',
    data: { buttonType: 'ok', users: [1] },
  });
});

test('departments count the people who still work there', async () => {
  // The counts arrive as strings; 12 less 2 gives the 10 expected below.
  const datas = { dept_name: '研发', dept_id: '3', dept_mem_num: '12', fdept_disabled_num: '2' };
  const answer = { res: { err_code: '0', err_msg: '' }, depts: [{ datas }] };
  await start({ io: { contacts: { GoGetDeptInfo: async () => answer } } });
  expect(await ask('getDepartmentInfo', { departmentIds: ['3'] })).toMatchObject({
    errCode: 0,
    data: { departments: [{ name: '研发', departmentId: '3', userCount: 10 }] },
  });
});

test('one notification shows for each conversation, for six seconds, and opens it', async () => {
  vi.useFakeTimers();
  const { desktop } = await start({ aliases: { 5: { alias: '老李' } } });
  // Both notices carry the tag '5', so the second ends the first. The alias replaces the title
  // because no `onClick` is given.
  await desktop.sendNotify({ tag: '5', title: '李四', body: '1' });
  await desktop.sendNotify({ tag: '5', title: '李四', body: '2' });
  const [first, second] = FakeNotification.shown;
  expect([first?.isClosed, second?.isClosed, second?.title]).toEqual([true, false, '老李']);
  second?.onclick?.();
  expect(emitted).toContainEqual(['createSessionIm', { sessionId: '5' }]);
  await desktop.sendNotify({ tag: '6', title: '', body: '' });
  // The click has already removed '5', so the one left is '6'. It is still there after 5999 ms and
  // goes with the next millisecond.
  vi.advanceTimersByTime(5999);
  expect(desktop.notifyArr.size).toBe(1);
  vi.advanceTimersByTime(1);
  expect(desktop.notifyArr.size).toBe(0);
});

test('a lasting notification stays until it is taken back, however long the user thinks about the permission', async () => {
  const { desktop } = await start();
  vi.useFakeTimers();
  const call = { tag: 'call', title: '李四', body: 'calls', onClick: () => {}, isLasting: true };
  await desktop.sendNotify(call);
  // Ten times the usual six seconds; a lasting notification has no timer that could end it.
  vi.advanceTimersByTime(60_000);
  expect(FakeNotification.shown.map(({ isClosed }) => isClosed)).toEqual([false]);
  desktop.killNotify('call');
  expect(FakeNotification.shown.map(({ isClosed }) => isClosed)).toEqual([true]);

  // Not awaited yet: `send` still waits for `isAllowed` when the tag is taken back. `close`
  // removes the options from `#wanted`, so `send` stops after the wait and `shown` stays at one.
  const later = desktop.sendNotify(call);
  desktop.killNotify('call');
  await later;
  expect(FakeNotification.shown).toHaveLength(1);
});

test('a notification that is taken back before it shows is gone once it does', async () => {
  const { desktop } = await start();
  await desktop.sendNotify({ tag: 'call', title: '李四', body: 'calls', isLasting: true });
  const [notice] = FakeNotification.shown;
  // From here on the fake ignores `close()`, as it would while the picture loads.
  Object.assign(notice ?? {}, { isComing: true });
  desktop.killNotify('call');
  // The tag is forgotten at once although the notification is still to come. That is how `onshow`
  // can tell that it is no longer open and closes it.
  expect(desktop.notifyArr.size).toBe(0);
  notice?.show();
  expect(notice?.isClosed).toBe(true);
});

test('a refusal switches notifications off, and then nobody is asked again', async () => {
  // Neither granted nor denied, so the first `sendNotify` has to ask.
  FakeNotification.permission = 'default';
  const { desktop } = await start();
  // The first round is refused and switches notices off; the second stops at `getNotifyClosed()`
  // before it could ask again.
  for (const body of ['1', '2']) await desktop.sendNotify({ tag: '5', title: '', body });
  expect(FakeNotification.requestPermission).toHaveBeenCalledOnce();
  expect(FakeNotification.shown).toEqual([]);
});

/**
 * `updateTime` counts seconds here, and the entry's `ts` is a thousand times that: '10' becomes
 * 10_000.
 */
const SESSION = { type: '2', title: '', isCall: '0', updateTime: '10', msgTxt: '' };

test('the message box holds unread conversations; muted ones only when they mention the user', async () => {
  // The timers are faked before `start`, because `createDesktop` already starts the delayed
  // `autorun`.
  vi.useFakeTimers();
  // '1' has nothing unread. '2' is muted but mentions the user and counts 1, not 5. '3' is muted
  // without a mention and stays out.
  const { desktop, sessions } = await start({
    isWindows: true,
    sessions: [
      { ...SESSION, id: '1', mark: 0 },
      { ...SESSION, id: '2', mark: 5, isCall: '1', flags: { at: 1 } },
      { ...SESSION, id: '3', mark: 5, isCall: '1' },
    ],
  });
  // The next call has the same origin and clears this one's timer, so the empty list isn't sent.
  desktop.setMsgBoxConversations([], '99');
  desktop.setMsgBoxConversations(
    [{ key: 'h5', icon: '', name: '', msg: '', count: 1, ts: 99_000 }],
    '99',
  );
  // Two waits of 200 ms add up: the `autorun` is delayed once, and the `set` it calls waits again.
  vi.advanceTimersByTime(400);
  // The newest comes first, 99_000 before 10_000.
  expect(boxes().at(-1)).toMatchObject([
    { key: 'h5', count: 1 },
    { key: 'ses_2_2', count: 1, ts: 10_000 },
  ]);
  // One update for the origin '99' and one for 'im'.
  expect(boxes()).toHaveLength(2);

  // The watcher now hands over an empty list for 'im'. The entry 'h5' stays, because an update
  // replaces the entries of its own origin.
  runInAction(() => sessions.clear());
  vi.advanceTimersByTime(400);
  expect(boxes().at(-1)).toMatchObject([{ key: 'h5' }]);
});

test('of two quick clicks in the message box only the second opens its conversation', async () => {
  vi.useFakeTimers();
  const mark = 1;
  await start({
    isWindows: true,
    sessions: [
      { ...SESSION, id: '1', mark },
      { ...SESSION, id: '2', mark },
    ],
  });
  // The entries must be in the box before the clicks; a click on an unknown key does nothing.
  vi.advanceTimersByTime(400);
  const click = (key: string) =>
    channels.get('msg-box-event')?.({ sender: { send() {} } }, { key });
  // Its timer is cleared by the second click, so 300 ms later just '2' opens.
  click('ses_2_1');
  click('ses_2_2');
  vi.advanceTimersByTime(300);
  expect(emitted).toEqual([['createSessionIm', { sessionId: '2' }]]);
  expect(window.__zxByMsgBoxSid).toBe('2');
});

// A delay of `undefined` means that nothing is pasted. A good code isn't enough by itself: the
// third row lacks both flags.
test.each([
  [{ code: 1, isActive: true }, 0],
  [{ code: 1, jietuHideWin: true }, 400],
  [{ code: 1 }, undefined],
  [{ code: 0, isActive: true }, undefined],
])('a screenshot that ends with %o is pasted after %s ms', async (result, delay) => {
  vi.useFakeTimers();
  await start();
  const focus = vi.fn();
  Object.assign(window, { _msgInputCom: { focus } });
  channels.get('screenShotDone')?.({ sender: { send() {} } }, result);
  const isPasted = () => sent.mock.calls.some(([type]) => type === 'execPaste');
  // Skipped for 0 and `undefined`, as there is no earlier moment to look at.
  if (delay) {
    vi.advanceTimersByTime(delay - 1);
    expect(isPasted()).toBe(false);
  }
  vi.advanceTimersByTime(1);
  expect(isPasted()).toBe(delay !== undefined);
  // The input gets the focus once if something is pasted, and is left alone otherwise.
  expect(focus).toHaveBeenCalledTimes(delay === undefined ? 0 : 1);
  delete window._msgInputCom;
});
