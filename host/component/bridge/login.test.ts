/*
 * Runs the login operations on a fake window and checks how it changes between the small login
 * layout and the user's own layout, together with the state that goes with a login. `openResize`
 * brings in a user, `backToLogin` ends that and finishes its work in a timer, and `fitToZoom`
 * adapts the least size in between. Fake timers let the tests step over that delay.
 */
import { session } from 'electron';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeWindow, fakeMain } from '../../fakes';
import type { MainLogic } from '../../main-logic';
import { fitToZoom } from '../window/minimum';
import { loginOperations } from './login';

// Fixed sizes, so that the numbers expected below don't depend on the real configuration.
vi.mock(import('../../config'), async () => ({
  loginWinSize: { width: 800, height: 500 },
  mainWinDefaultSize: { width: 950, height: 650 },
  mainWinMinSize: { width: 800, height: 600 },
}));

/**
 * A Map has the `get` and `set` that the operations need from the settings.
 */
const stored = new Map<string, unknown>();
const updateDock = vi.fn();
const call = vi.fn(async () => ({ errCode: 0 }));
let win: FakeWindow;
let main: MainLogic;
let login: ReturnType<typeof loginOperations>;

beforeEach(() => {
  vi.useFakeTimers();
  stored.clear();
  win = new FakeWindow();
  main = fakeMain({
    mainWindow: win,
    _currImUid: null,
    localSetting: stored,
    appSdk: { call, emit: vi.fn() },
    bridge: { updateDock, updateTray: vi.fn(), setMsgBoxConversations: vi.fn() },
    onLoginSuccess: vi.fn(),
  });
  login = loginOperations(main);
});

afterEach(() => {
  vi.useRealTimers();
});

test('a user without a stored size gets the usual one', () => {
  login.openResize('7');
  expect(win).toMatchObject({ size: [950, 650], minimum: [800, 600], isMax: false });
  expect(win.can).toEqual({ resize: true, maximize: true, fullScreen: true });
  expect(main._currImUid).toBe('7');
});

test('whoever logs in after another user gets none of his sessions in web apps', () => {
  const clear = vi.spyOn(session.defaultSession, 'clearStorageData').mockResolvedValue();
  for (const uid of ['7', '7', '8']) {
    // Checked before each login: neither the first user nor the same user again clears anything.
    // The change from '7' to '8' does, and it touches cookies alone.
    expect(clear).not.toHaveBeenCalled();
    login.openResize(uid);
  }
  expect(clear.mock.calls).toEqual([[{ storages: ['cookies'] }]]);
});

test("a user's own size and state come back", () => {
  stored.set('WindowSize_7', { width: 1200, height: 800 }).set('WindowMaximized_7', true);
  login.openResize('7');
  expect(win).toMatchObject({ size: [1200, 800], isMax: true });
});

test('logging out brings the small fixed window back, also out of full screen', () => {
  login.openResize('7');
  win.isFull = true;
  login.backToLogin();
  // Plays the platform undoing the login size while the window leaves full screen. The timer after
  // 300 ms has to set 800 x 500 again.
  win.size = [1400, 900];
  vi.advanceTimersByTime(300);
  expect(win).toMatchObject({ size: [800, 500], minimum: [800, 500], isFull: false });
  expect(win.can).toEqual({ resize: false, maximize: false, fullScreen: false });
  expect(updateDock).toHaveBeenCalledWith(0);
});

test('the least size follows the zoom, and the window with it, up to the screen', () => {
  login.openResize('7');
  const zoomTo = (zoom: number) => {
    win.webContents.zoom = zoom;
    fitToZoom(main, win.webContents);
  };
  // 800 x 600 times 1.25 is 1000 x 750, and the window of 950 x 650 has to grow to that.
  zoomTo(1.25);
  expect(win).toMatchObject({ minimum: [1000, 750], size: [1000, 750] });
  // Three times 800 x 600 would be 2400 x 1800, so the least size stops at the screen's 1440 x
  // 820.
  zoomTo(3);
  expect(win).toMatchObject({ minimum: [1440, 820], size: [1440, 820] });
  // A smaller zoom lowers the least size, but doesn't shrink the window.
  zoomTo(1);
  expect(win).toMatchObject({ minimum: [800, 600], size: [1440, 820] });
});

test('a window that grows with the zoom keeps its title bar on the screen', () => {
  login.openResize('7');
  // From x 300, a width of 1440 would reach to 1740, so the window has to move as well as grow.
  vi.spyOn(win, 'getBounds').mockReturnValue({ x: 300, y: 150, width: 950, height: 650 });
  const setBounds = vi.spyOn(win, 'setBounds');
  win.webContents.zoom = 3;
  fitToZoom(main, win.webContents);
  expect(setBounds).toHaveBeenCalledWith({ x: 0, y: 40, width: 1440, height: 820 });
});

test('the next login within that moment keeps its window', () => {
  login.backToLogin();
  // Sets the current user before the timer of `backToLogin` fires, which then must leave the
  // window alone.
  login.openResize('8');
  vi.advanceTimersByTime(300);
  expect(win).toMatchObject({ size: [950, 650] });
  expect(win.can.resize).toBe(true);
});

test('logging out forgets that the conversations were ready', () => {
  login.setLoginState(true);
  login.sessionListReady();
  expect([login.getLoginState(), login.getSesListState()]).toEqual([true, true]);
  login.setLoginState(false);
  expect([login.getLoginState(), login.getSesListState()]).toEqual([false, false]);
});

test.each([undefined, {}, { action: '' }, { action: 5 }])(
  'the host API needs the name of an action: %j',
  async (data) => {
    // The fake `call` would answer with `errCode` 0, so -1 shows that the request was turned down
    // before it.
    expect(await login.callAppSdk(data)).toEqual({
      errCode: -1,
      errMsg: '参数错误，缺少action信息',
    });
  },
);
