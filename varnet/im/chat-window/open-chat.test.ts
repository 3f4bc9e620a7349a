// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../shared/page/page.fake';
import { answered, emptyDisk, NOW, startStore } from '../store/store.fake';

// The disk is emptied while timers are still real. After that, delays pass only when a test
// advances the time.
beforeEach(async () => {
  await emptyDisk();
  vi.useFakeTimers();
});
// Dialogs are looked up in the whole document, so one left open by a test would be counted by the
// next.
afterEach(() => {
  vi.useRealTimers();
  clearPage();
  globalThis._zxToasts = undefined;
  document.body.replaceChildren();
});

type Answer = ReturnType<typeof answered>;

interface Given {
  type: '1' | '2' | '3';
  title?: string;
  cached?: number;
  /** 1 for a robot. */
  label?: number;
  /** What the server says of the person, group or app. */
  info?: Answer | Promise<Answer>;
  /** The client shows its messages, and not another screen. */
  isHere?: () => boolean;
}

/**
 * `entries(3)` gives the ids '1' to '3' with the orders 0 to 2, all at the same time.
 */
const entries = (length: number) =>
  Array.from({ length }, (_, order) => ({ id: String(order + 1), time: NOW, order }));

/**
 * Starts a store with a faked server, puts conversation '5' into it and opens that with an
 * `OpenChat`. `given.info` is the answer for a person, a group or an app alike, whichever `type`
 * asks for.
 */
async function open(given: Given) {
  const { type, title = '项目组', cached = 0, label, info = answered() } = given;
  const GoSyncMsg = vi.fn(async (_range?: unknown) => answered({ msg_list: [] }));
  const GoSyncGroupMemberList = vi.fn(async () => answered());
  const GoDelSessionList = vi.fn(async () => answered());
  const GoBotReport = vi.fn(async () => answered());
  // Waits for `info`, so a test can hold the answer back with a promise of its own.
  const getUserInfo = vi.fn(async () => ({ users: [], ...(await info) }));
  const page = await startStore({
    mainInfo: { locaIdxDb: false },
    io: {
      single: { GoSyncMsg },
      group: { GoSyncMsg, GoSyncGroupMemberList, GoGetInfo: async () => info },
      application: { GoSyncMsgWeb: GoSyncMsg, GoGetInfo: async () => info },
      sessionList: { GoDelSessionList, GoBotReport },
    },
    action: {
      userInfo: { getUserInfo },
      mainInfo: { currNavIsMsg: given.isHere ?? (() => true) },
    },
  });
  const { action, state } = page;
  // Opened before its record exists, so that this asks for nothing.
  await action.session.setCurrent('5');
  action.session.update({ key: '5', value: { id: '5', type, title, label } });
  if (cached > 0) action.message.messageListUpdate('5', entries(cached));
  const { toast } = await import('../../shared/widgets/toast');
  const warning = vi.spyOn(toast, 'warning');
  const { OpenChat } = await import('./open-chat');
  const chat = new OpenChat({ id: '5', type });
  const leave = chat.start();
  // Enough for answers that are there at once, but far less than the 300 ms before a reload and
  // the 3000 ms before a late first page.
  await vi.advanceTimersByTimeAsync(10);
  const isThere = () => state.session.sessionInfo.has('5');
  const asked = { GoSyncMsg, GoSyncGroupMemberList, GoBotReport, getUserInfo };
  return { ...page, ...asked, chat, leave, isThere, warning };
}

// The limit is 10 known messages. With 9 the request goes out at once and isn't repeated; with 10
// it waits 3000 ms, so the first count is 0 and the second 1.
test.each([
  { cached: 9, atOnce: 1, later: 1 },
  { cached: 10, atOnce: 0, later: 1 },
])('with $cached known messages the first page is asked for at once: $atOnce', async (given) => {
  const { GoSyncMsg } = await open({ type: '1', cached: given.cached });
  expect(GoSyncMsg).toHaveBeenCalledTimes(given.atOnce);
  await vi.advanceTimersByTimeAsync(3000);
  expect(GoSyncMsg).toHaveBeenCalledTimes(given.later);
});

// Leaving falls into the 3000 ms that `load` waits with 12 known messages. It looks at `#isLeft`
// only after the wait, and that has to stop the request.
test('nothing is asked for a conversation that was left within the first seconds', async () => {
  const { GoSyncMsg, leave } = await open({ type: '1', cached: 12 });
  leave();
  await vi.advanceTimersByTimeAsync(5000);
  expect(GoSyncMsg).not.toHaveBeenCalled();
});

test('a link that comes back several times reloads messages and members once', async () => {
  const { bus, action, GoSyncMsg, GoSyncGroupMemberList } = await open({ type: '2' });
  void action.session.setCurrent('5');
  await vi.advanceTimersByTimeAsync(100);
  action.message.messageListUpdate('5', entries(30));
  // Forgets the requests made by the opening, so that only those of the reload are counted.
  GoSyncGroupMemberList.mockClear();
  GoSyncMsg.mockClear();
  // Each event starts the 300 ms anew. With events at 0, 100 and 200 ms the one reload is due at
  // 500 ms, and the wait after the loop goes on to 600 ms.
  for (let time = 0; time < 3; time += 1) {
    bus.emit('pellinWebSocketRebirth');
    await vi.advanceTimersByTimeAsync(100);
  }
  await vi.advanceTimersByTimeAsync(300);
  // Any shown message may have been changed meanwhile, so all 40 are asked for.
  expect(GoSyncMsg.mock.calls).toMatchObject([[{ limit: 40 }]]);
  expect(GoSyncGroupMemberList).toHaveBeenCalledTimes(1);
});

// The first lookup doesn't succeed, so `whenTold` isn't called and no report goes out. The next
// one succeeds and reports. After that `#isReported` holds back further reports, until a new
// `OpenChat` brings a flag of its own.
test('a robot hears of each opening once, as soon as the line stands, and of no broken line', async () => {
  const { bus, leave, GoBotReport, getUserInfo } = await open({
    type: '1',
    label: 1,
    info: answered({}, '-3'),
  });
  const comeBack = async () => {
    bus.emit('pellinWebSocketRebirth');
    // Longer than the 300 ms by which a reload is put off.
    await vi.advanceTimersByTimeAsync(500);
  };
  expect(GoBotReport).not.toHaveBeenCalled();
  getUserInfo.mockResolvedValue({ users: [], ...answered() });
  await comeBack();
  expect(GoBotReport.mock.calls).toEqual([[{ bot_id: '5' }]]);
  await comeBack();
  expect(GoBotReport).toHaveBeenCalledTimes(1);
  leave();
  const { OpenChat } = await import('./open-chat');
  new OpenChat({ id: '5', type: '1' }).start();
  await vi.advanceTimersByTimeAsync(500);
  expect(GoBotReport).toHaveBeenCalledTimes(2);
});

// The two rows with 10009323 differ only in the title: the conversation called 项目组 stays without a
// word, while the one with an empty title gets the dialog.
test.each([
  { type: '2', code: '10005001', says: '群聊项目组已被解散' },
  { type: '2', code: '10005004', says: '你已被移出群聊【项目组】' },
  { type: '2', code: '10009323', says: '' },
  { type: '2', code: '10009323', title: '', says: '群信息获取失败，该会话将被移除' },
  { type: '2', code: '-5', says: '' },
  { type: '1', code: '10001', says: '会话已删除' },
  { type: '1', code: '117', says: '' },
  { type: '1', code: '500', says: '' },
  { type: '1', code: '100000000000000000000000000', says: '' },
] as const)('after code $code a conversation of type $type says "$says"', async (given) => {
  const { esc, isThere } = await open({ ...given, info: answered({}, given.code) });
  // Any text contains an empty `says`, so for those rows the number of dialogs is the real check.
  expect(document.body.textContent).toContain(given.says);
  expect(document.querySelectorAll('[role=alertdialog]')).toHaveLength(given.says ? 1 : 0);
  expect(isThere()).toBe(true);
  if (!given.says) return;
  // However the dialog is closed, the conversation goes.
  esc.press();
  await vi.advanceTimersByTimeAsync(500);
  expect(isThere()).toBe(false);
});

test('a user who has opened another conversation isn’t told that the last one has ended', async () => {
  // The promise runs its function at once, so `answer` is already the real `resolve` when `open`
  // is called. The empty function is only a first value.
  let answer = (_: Answer) => {};
  const info = new Promise<Answer>((resolve) => (answer = resolve));
  const { action, isThere } = await open({ type: '2', info });
  await action.session.setCurrent('6');
  // In the table above this code opens a dialog. Here it comes after '6' was opened, so it must
  // show nothing and remove nothing.
  answer(answered({}, '10005001'));
  await vi.advanceTimersByTimeAsync(10);
  expect(document.querySelector('[role=alertdialog]')).toBeNull();
  expect(isThere()).toBe(true);
});

test('a user who comes back from another tab is told that the group is gone', async () => {
  const { observable, runInAction } = await import('mobx');
  // Has to be observable: `OpenChat` watches `currNavIsMsg` in a MobX reaction, which wouldn't run
  // again for a plain variable.
  const screen = observable.box('contacts');
  const isHere = () => screen.get() === 'messages';
  await open({ type: '2', info: answered({}, '10005001'), isHere });
  expect(document.querySelector('[role=alertdialog]')).toBeNull();
  runInAction(() => screen.set('messages'));
  await vi.advanceTimersByTimeAsync(10);
  expect(document.querySelector('[role=alertdialog]')?.textContent).toContain('已被解散');
});

test('the filter of a channel stays as chosen until its user leaves, and then lets all messages through', async () => {
  const { observable, runInAction } = await import('mobx');
  const screen = observable.box('messages');
  // Two entries have the indexes 0 and 1, so the 2 expected at the end picks neither of them.
  const app_config = [{ key: '1' }, { key: '2' }];
  const channel_apps = [{ app_id: '7', channel_id: '5', app_config }];
  const { action, state, bus, leave } = await open({
    type: '3',
    info: answered({ datas: { app_id: '5', name: '待办', channel_apps } }),
    isHere: () => screen.get() === 'messages',
  });
  const { noteNewLine } = await import('./info');
  const chosen = () => state.message.configIndex;
  action.message.switchAppIndex(0, 1);

  runInAction(() => screen.set('workbench'));
  // What is known of the app is old from now on.
  noteNewLine();
  // Coming back sets off the reaction, and since the record counts as old, the app is really asked
  // for again. The choice has to outlast that answer, and the one after the reconnect below.
  runInAction(() => screen.set('messages'));
  await vi.advanceTimersByTimeAsync(10);
  expect(chosen()).toBe(1);
  bus.emit('pellinWebSocketRebirth');
  await vi.advanceTimersByTimeAsync(500);
  expect(chosen()).toBe(1);

  leave();
  await action.session.setCurrent('6');
  await action.session.setCurrent('5');
  const { OpenChat } = await import('./open-chat');
  // Without this the app could still count as fresh, and the new `OpenChat` wouldn't ask for it.
  noteNewLine();
  new OpenChat({ id: '5', type: '3' }).start();
  await vi.advanceTimersByTimeAsync(10);
  expect(chosen()).toBe(2);
});

// No dialog has to be closed here, unlike after a refusal: `takeAway` deletes the conversation by
// itself and leaves only a toast.
test('a group that the user is no longer in goes at once', async () => {
  const datas = { group_id: '5', name: '项目组', member_status: '0' };
  const { isThere, warning } = await open({ type: '2', info: answered({ datas }) });
  await vi.advanceTimersByTimeAsync(500);
  expect(isThere()).toBe(false);
  expect(warning).toHaveBeenCalledWith({ content: '你已被移出群聊', duration: 3 });
});

test('a first page that the server refuses can be asked for again', async () => {
  const { chat, GoSyncMsg } = await open({ type: '1' });
  // Holds for one request only; the next gets the normal answer again, which clears `hasFailed`.
  GoSyncMsg.mockResolvedValueOnce(answered({ msg_list: [] }, '500'));
  // Can be awaited directly because fewer than 10 messages are known. With more, `load` would wait
  // for a timer that nobody advances.
  await chat.load();
  expect([chat.isLoading, chat.hasFailed]).toEqual([false, true]);
  await chat.load();
  expect(chat.hasFailed).toBe(false);
});
