// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { event } from '../event/bus';
import { io } from '../io';
import { store } from '../store';
import { drawConnectionBar } from './connection-bar.fake';
import { ConnectionMonitor } from './connection-monitor';

const good = { res: { err_code: '0' } };

let monitor: ConnectionMonitor;
const heard: unknown[] = [];
const refreshToken = vi.fn();

/**
 * Drawn once for all tests. Each call of `notice` searches again, giving null while no notice
 * stands.
 */
const notice = drawConnectionBar();

beforeEach(() => {
  vi.useFakeTimers();
  heard.length = 0;
  refreshToken.mockReset().mockResolvedValue({ isOk: true, errCode: 0 });
  store.action.loginInfo.refreshToken = refreshToken;
  // Without a uid the monitor skips refreshToken, and the tests of renewal would see no call.
  store.action.loginInfo.update({ uid: '7' });
  event.on('socketStateChange', (state) => heard.push(state));
  event.on('pellinWebSocketRebirth', () => heard.push('rebirth'));
  // Has to come before `start`, which reports trouble at once if the link isn't logged on; `heard`
  // would then begin with an extra 'offline'.
  vi.spyOn(io.login, 'isLoggedOn', 'get').mockReturnValue(true);
  monitor = new ConnectionMonitor();
  monitor.start();
});

afterEach(() => {
  // Stops before the real timers return, so that the pending timeouts are cleared on the fake
  // clock that made them.
  monitor.stop();
  event.off('socketStateChange');
  event.off('pellinWebSocketRebirth');
  vi.useRealTimers();
});

test('trouble of less than three seconds is told to the modules, not to the user', async () => {
  io.ToDisconnect.trigger('transport close');
  await vi.advanceTimersByTimeAsync(2900);
  io.ToReLogon.trigger({});
  await vi.advanceTimersByTimeAsync(5000);
  // The logon at 2900 ms also ends the tries, the first of which would come after 3750 ms at the
  // earliest. There is no 'rebirth', since that takes a good beat after the logon.
  expect(heard).toEqual(['offline', 'online']);
  expect(notice()).toBeNull();
});

test('longer trouble brings a notice, which tells the latest cause', async () => {
  io.ToDisconnect.trigger('transport close');
  io.ToConnectError.trigger({});
  await vi.advanceTimersByTimeAsync(4000);
  await vi.waitUntil(notice);
  io.ToReconnectError.trigger({});
  await vi.advanceTimersByTimeAsync(4000);
  expect(notice()?.getAttribute('title')).toMatch('重连服务器失败');
});

test('modules load again after the first good beat, unless new trouble comes', async () => {
  io.ToDisconnect.trigger('transport close');
  io.login.ToKeepAlive.trigger(good);
  io.ToDisconnect.trigger('transport close');
  // Longer than the 300 ms between a good beat and 'rebirth'. The second disconnect cleared that
  // timer, so nothing is heard.
  await vi.advanceTimersByTimeAsync(400);
  expect(heard).not.toContain('rebirth');
  io.login.ToKeepAlive.trigger(good);
  // The beat before has already confirmed the link, so this one sets no second timer.
  io.login.ToKeepAlive.trigger(good);
  await vi.advanceTimersByTimeAsync(400);
  expect(heard.filter((entry) => entry === 'rebirth')).toHaveLength(1);
});

test('modules load again also when a link was replaced on purpose', async () => {
  // No disconnect comes before it: the logon by itself marks the link as unconfirmed, and the next
  // good beat then leads to 'rebirth'.
  io.ToReLogon.trigger({});
  io.login.ToKeepAlive.trigger(good);
  await vi.advanceTimersByTimeAsync(400);
  expect(heard).toContain('rebirth');
});

test.each([
  ['117', true],
  ['125', true],
  ['5', false],
])(
  'a beat refused with %s renews the login, its token counting as invalid: %s',
  async (code, isInvalid) => {
    io.login.ToKeepAlive.trigger({ res: { err_code: code } });
    await vi.advanceTimersByTimeAsync(400);
    // The first argument is the same for every renewal; the second tells whether the code is among
    // those of an invalid token. The renewal starts at all only because the link counts as logged
    // on.
    expect(refreshToken.mock.calls).toEqual([[true, isInvalid]]);
  },
);

test('a burst of requests renews once, and nobody logged in renews nothing', async () => {
  void monitor.refreshLogin(true);
  // Replaces the timer of the call before, so its arguments win: the token isn't invalid, which
  // gives the false expected below.
  void monitor.refreshLogin(false, true);
  await vi.advanceTimersByTimeAsync(400);
  expect(refreshToken.mock.calls).toEqual([[true, false]]);
  store.action.loginInfo.update({ uid: null });
  // The timer still runs out, but the renewal returns before refreshToken because the uid is gone.
  // The count stays at 1.
  void monitor.refreshLogin(true);
  await vi.advanceTimersByTimeAsync(400);
  expect(refreshToken).toHaveBeenCalledTimes(1);
});

test('after a long sleep the login is renewed before the user counts as back', async () => {
  let renewed = (_: { isOk: boolean; errCode: number }) => {};
  // Keeps the renewal open until the test calls `renewed`, to show that onUnlock really waits for
  // it.
  refreshToken.mockReturnValue(
    new Promise((resolve) => {
      renewed = resolve;
    }),
  );
  const isBack = vi.fn();
  // A new monitor has had no beat, so its last one counts as time 0. That is far more than 30
  // seconds ago and takes the branch for a long sleep.
  void monitor.onUnlock().then(isBack);
  await vi.advanceTimersByTimeAsync(1000);
  expect(isBack).not.toHaveBeenCalled();
  renewed({ isOk: true, errCode: 0 });
  // Moves no time, but lets the chain of promises behind the renewal run to its end.
  await vi.advanceTimersByTimeAsync(0);
  expect(isBack).toHaveBeenCalled();
});
