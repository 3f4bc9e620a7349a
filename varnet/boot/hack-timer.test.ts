/*
 * Tests the replaced timers together with the worker program behind them, all in one thread. The
 * fake blob keeps the program's source, the fake worker runs it, and messages between the two
 * sides are direct calls. Fake time has to be in place before the module is imported, because the
 * program receives its timer functions when the worker is constructed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

/** Runs the program that the page hands to its worker, here in the same thread. */
class FakeWorker {
  onmessage?: (event: { data: unknown }) => void;
  received: unknown[] = [];
  #self: { onmessage?: (event: { data: unknown }) => void; postMessage(data: unknown): void };

  constructor() {
    this.#self = { postMessage: (data) => this.onmessage?.({ data }) };
    const own = { self: this.#self, setTimeout, setInterval, clearTimeout, clearInterval };
    // The names become parameters, so `self` and the timers in the program mean these values and
    // not the globals.
    new Function(...Object.keys(own), program)(...Object.values(own));
    worker = this;
  }

  postMessage(data: unknown): void {
    this.received.push(data);
    this.#self.onmessage?.({ data });
  }

  /** A message that was on its way already. */
  expire(fakeId: number): void {
    this.onmessage?.({ data: { fakeId } });
  }
}

let worker: FakeWorker;
let program = '';

class FakeBlob {
  constructor([source]: string[]) {
    program = source ?? '';
  }
}

beforeEach(async () => {
  vi.useFakeTimers();
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:timers');
  vi.stubGlobal('Worker', FakeWorker);
  vi.stubGlobal('Blob', FakeBlob);
  vi.stubGlobal('window', { Worker: FakeWorker, Blob: FakeBlob, URL });
  // Otherwise the import would give back the module already loaded, and the new `window` would
  // keep no timers at all.
  vi.resetModules();
  await import('./hack-timer');
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a timer runs once, with its arguments one by one', () => {
  const handler = vi.fn();
  window.setTimeout(handler, 50, 'a', 2);
  vi.advanceTimersByTime(49);
  expect(handler).not.toHaveBeenCalled();
  vi.advanceTimersByTime(500);
  expect(handler.mock.calls).toEqual([['a', 2]]);
});

test('a repeating timer runs until it is cleared', () => {
  const handler = vi.fn();
  const id = window.setInterval(handler, 10);
  vi.advanceTimersByTime(35);
  window.clearInterval(id);
  vi.advanceTimersByTime(100);
  // Within 35 ms it runs at 10, 20 and 30.
  expect(handler).toHaveBeenCalledTimes(3);
});

test('a cleared timer stays silent even when its end was on the way', () => {
  const handler = vi.fn();
  const id = window.setTimeout(handler, 10);
  window.clearTimeout(id);
  // The worker's own timer is cleared by now, so its message is sent by hand.
  worker.expire(id);
  expect(handler).not.toHaveBeenCalled();
});

test('clearing twice, or what was never set, tells the worker nothing', () => {
  const id = window.setTimeout(() => {}, 10);
  window.clearTimeout(id);
  window.clearTimeout(id);
  window.clearInterval(99);
  window.clearTimeout(undefined);
  // One order to set and one to clear: the second clearing and the unknown ids leave no trace.
  expect(worker.received).toEqual([
    { name: 'setTimeout', fakeId: id, time: 10 },
    { name: 'clearTimeout', fakeId: id },
  ]);
});

test('what is no function never runs, and the others go on', () => {
  const handler = vi.fn();
  window.setTimeout('alert(1)', 1);
  window.setTimeout(handler, 2);
  vi.advanceTimersByTime(5);
  expect(handler).toHaveBeenCalledOnce();
});
