/*
 * Runs `watchHeartbeat` on a bare engine object with fake timers. It replaces `onHeartbeat` on
 * that shared object before the test, which then plays packets, pings and silence along one
 * timeline.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { watchHeartbeat } from './heartbeat';

const engine = {
  readyState: 'open',
  pingInterval: 25_000,
  pingTimeout: 20_000,
  pingTimeoutTimer: null,
  onHeartbeat: (_wait?: number) => {},
  onClose: vi.fn(),
};

beforeEach(() => {
  vi.useFakeTimers();
  watchHeartbeat({ io: { engine } } as never);
});
afterEach(() => vi.useRealTimers());

test('a link is lost when its last packet is too old, or a ping goes unanswered', () => {
  const setTimer = vi.spyOn(globalThis, 'setTimeout');
  for (let packet = 0; packet < 1000; packet += 1) {
    engine.onHeartbeat();
    vi.advanceTimersByTime(10);
  }
  // The first packet sets the timer for 45,000 ms. Later ones only move `due` further out, so the
  // timer stays.
  expect(setTimer).toHaveBeenCalledOnce();

  vi.advanceTimersByTime(15_000);
  engine.onHeartbeat(engine.pingTimeout);
  vi.advanceTimersByTime(19_000);
  engine.onHeartbeat(); // the answer
  vi.advanceTimersByTime(44_900);
  expect(engine.onClose).not.toHaveBeenCalled();
  // The answer came at 44,000 ms, so the link is due at 89,000. The timer that fires at 45,000
  // waits for the rest, and the clock now passes from 88,900 to 89,100.
  vi.advanceTimersByTime(200);
  expect(engine.onClose.mock.calls).toEqual([['ping timeout']]);

  engine.onHeartbeat();
  // Due sooner than the timer just set for the packet, so here it has to be set anew.
  engine.onHeartbeat(engine.pingTimeout);
  vi.advanceTimersByTime(20_100);
  expect(engine.onClose).toHaveBeenCalledTimes(2);
});
