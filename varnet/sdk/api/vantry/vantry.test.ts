// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../../shared/page/page.fake';
import type { AppBridge } from '../types';
import { vantry } from './index';

const mainInfo = { setVantryMarkNumber: vi.fn(), setNavMarkNum: vi.fn() };
/**
 * The unused parameter gives the mock its type, so that a test can take the registered listener
 * from the last call and push to it. 'id' is what off has to be given later.
 */
const notices = { on: vi.fn((_listener: (push: object) => void) => 'id'), off: vi.fn() };
const event = vi.fn();

let page: ReturnType<typeof fakePage>;
let api: ReturnType<typeof vantry>;

beforeEach(() => {
  // The connection settles after an exact number of milliseconds, which the tests step through by
  // hand.
  vi.useFakeTimers();
  vi.clearAllMocks();
  page = fakePage({
    action: { mainInfo },
    io: { application: { ToVantryNotice: notices as never } },
  });
  const app: AppBridge = { id: '7', visibleState: 'hidden', listedOrigin: '', event, handler() {} };
  api = vantry(app);
});
afterEach(() => {
  clearPage();
  vi.useRealTimers();
});

// The second column is what the shell is called with, or undefined where it must not be called.
// The mocks are cleared before each row, so no earlier call can show up there.
test.each([
  [2.6, [3, false]],
  ['4', [4, false]],
  ['red_dot', [1, true]],
  [-1, undefined],
  ['many', undefined],
  [undefined, undefined],
])('the badge %j of the team space is set to %j', (num, set) => {
  // The message quotes num as the app gave it, for instance [-1] or [undefined].
  const errmsg = `vantry.util.setBadgeNum 参数 num 值必须是正整数，当前值是[${num}]`;
  expect(api.util.setBadgeNum?.({ num })).toEqual(set ? { _code: 0 } : { _code: 1, errmsg });
  expect(mainInfo.setVantryMarkNumber.mock.lastCall).toEqual(set);
});

// A text that is neither true nor false doesn't fail the call: the count is still set, and the dot
// is left undefined.
test.each([
  ['true', true],
  [false, false],
  ['perhaps', undefined],
])('the red dot %j of another app becomes %j', (isRedDot, dot) => {
  expect(api.util.setNavBadgeNum?.({ tabAppId: '5', num: 2, isRedDot })).toEqual({ _code: 0 });
  expect(mainInfo.setNavMarkNum).toHaveBeenCalledWith(2, '5', dot);
});

test('without the shell’s operations an app is told that it came too early', () => {
  // The group from beforeEach stays in use. It notices the change because it asks for the shell's
  // functions at every call.
  clearPage();
  const notReady = { _code: 101, errmsg: '运行环境未就绪' };
  expect(api.util.setBadgeNum?.({ num: 1 })).toEqual(notReady);
  expect(api.util.setNavBadgeNum?.({ num: 1, tabAppId: '5' })).toEqual(notReady);
});

test('a connection that comes back at once was never away', async () => {
  const answer = { isSupport: true, state: 'online' };
  expect(api.socket.onStateChangeRegister?.()).toEqual(answer);
  expect(api.socket.onStateChangeRegister?.()).toEqual(answer);
  const say = async (state: 'online' | 'offline', ms: number) => {
    page.bus.emit('socketStateChange', state);
    await vi.advanceTimersByTimeAsync(ms);
  };
  // One millisecond short of the 150 that count as a real change. The online that follows clears
  // this timer, and when its own runs out the state is still online, so nothing is told.
  await say('offline', 149);
  await say('online', 150);
  expect(event).not.toHaveBeenCalled();
  await say('offline', 150);
  // The same state once more runs its full time, but is no change and brings no second event.
  await say('offline', 150);
  expect(event.mock.calls).toEqual([['vantry.socket.onStateChange', { state: 'offline' }]]);
  expect(api.socket.onStateChangeRegister?.()).toEqual({ isSupport: true, state: 'offline' });
});

test('the team space hears each of its changes once, until it ends', () => {
  api.socket.onMsgRegister?.();
  api.socket.onMsgRegister?.();
  expect(notices.on).toHaveBeenCalledTimes(1);
  const push = { push_msg: { protocol: '6060' } };
  // Plays the server by calling the listener directly.
  notices.on.mock.lastCall?.[0](push);
  expect(event).toHaveBeenCalledWith('vantry.socket.onMsg', push);
  api.socket.destroy?.();
  expect(notices.off).toHaveBeenCalledWith('id');
});

test('an app learns whether it can be seen, until it ends', () => {
  // The app only listens to the changes.
  expect(api.util.onVisibilityChange?.data).toEqual({ event: '1' });
  // Both operations share one function and differ in this flag alone, which tells the app what it
  // can listen to.
  expect(api.util.getVisibilityState?.data?.event).toBeUndefined();
  expect(api.util.getVisibilityState?.()).toEqual({ visibility: 'hidden' });
  // Afterwards the visibility is missing from the answer, instead of staying at its last value.
  api.util.destroy?.();
  expect(api.util.getVisibilityState?.()).toEqual({});
});
