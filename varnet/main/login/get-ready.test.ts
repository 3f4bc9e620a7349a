// @vitest-environment jsdom
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ModuleLoader } from '../../boot/loader';
import { getReady } from './get-ready';

const fetched = vi.fn(async () => {});
const ran = vi.fn(async () => ({}));

/** The form, as the page knows it. */
function open() {
  // It has to be observable, because getReady learns of the sending through MobX's `when`.
  const form = observable({ isSent: false });
  const leaving = new AbortController();
  void getReady('_im', { isSent: () => form.isSent, signal: leaving.signal });
  return { leaving, send: () => runInAction(() => (form.isSent = true)) };
}

beforeEach(() => {
  // The pause is measured with performance.now, so that clock must move together with the timers.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  window.System = Object.assign(new ModuleLoader(), { fetch: fetched, import: ran });
  fetched.mockClear();
  ran.mockClear();
});
afterEach(() => {
  vi.useRealTimers();
  window.System = undefined;
});

test('the module is fetched at once, and runs in the first pause between keys', async () => {
  open();
  expect(fetched).toHaveBeenCalledWith('_im');
  // The keys come 300 ms apart, less than the 500 ms that make a pause. After the first one, the
  // wait that ends at 500 finds 300 + 500 - 500 = 300 ms left and goes on.
  for (let key = 0; key < 20; key += 1) {
    await vi.advanceTimersByTimeAsync(300);
    window.dispatchEvent(new KeyboardEvent('keydown'));
  }
  expect(ran).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(600);
  expect(ran).toHaveBeenCalledExactlyOnceWith('_im');
});

test('who has sent the form types no more', async () => {
  const { send } = open();
  await vi.advanceTimersByTimeAsync(100);
  send();
  // No time passes here; this just lets the pending promises settle, long before the 500 ms are
  // over.
  await vi.advanceTimersByTimeAsync(0);
  expect(ran).toHaveBeenCalledOnce();
});

test('who has left the form is no longer waited for', async () => {
  const { leaving } = open();
  await vi.advanceTimersByTimeAsync(100);
  leaving.abort();
  // Far longer than a pause takes, so a module that was merely delayed would have run by now.
  await vi.advanceTimersByTimeAsync(2000);
  expect(ran).not.toHaveBeenCalled();
});
