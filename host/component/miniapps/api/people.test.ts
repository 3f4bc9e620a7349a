/*
 * Runs handlers against a fake app, with fake timers because the queues behind them rest between
 * calls. One test follows an answer from the main window back to the app, the other fills a queue
 * and then closes the window.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { call, fakeApp } from './fakes';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('what the main window answers comes back inside a success, a refusal too', async () => {
  const app = fakeApp();
  const cancelled = { errCode: 0, errMsg: 'cancel', data: { buttonType: 'cancel' } };
  app.appSdk.call.mockResolvedValueOnce(cancelled);
  expect(await call(app, 'biz.contact.choose', { max: 3 })).toBe(cancelled);
  expect(app.appSdk.call).toHaveBeenCalledWith('choose', { max: 3 });
  expect(app.show).toHaveBeenCalledOnce();
  await call(app, 'biz.chat.toConversation', { chatId: '1' });
  // Still the one call from before: `toConversation` leaves the app's window where it is.
  expect(app.show).toHaveBeenCalledOnce();
});

test('an app that floods the client stops when its window is closed', async () => {
  let isClosed = false;
  const startOtherMiniApp = vi.fn();
  const app = fakeApp({ win: { isDestroyed: () => isClosed }, startOtherMiniApp });
  const calls = Array.from({ length: 10_000 }, (_, appId) =>
    call(app, 'biz.util.navigateToMiniProgram', { appId: String(appId) }),
  );
  // Settled promises are gathered before time moves on, so that the later rejections are already
  // handled.
  const over = Promise.allSettled(calls);
  // Shorter than the rest of 3000 ms after a start, so the second call is still waiting.
  await vi.advanceTimersByTimeAsync(1500);
  expect(startOtherMiniApp.mock.calls.length).toBeLessThan(10);
  const started = startOtherMiniApp.mock.calls.length;
  // From now on each waiting call wakes, fails with "closed" and lets the next one go without a
  // rest.
  isClosed = true;
  await vi.advanceTimersByTimeAsync(60_000);
  expect((await over).filter(({ status }) => status === 'fulfilled')).toHaveLength(started);
});
