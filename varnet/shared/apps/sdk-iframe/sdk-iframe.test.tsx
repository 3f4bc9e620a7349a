// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { HostOptions } from '../../../sdk/host';
import { clearPage, fakePage } from '../../page/page.fake';
import { SdkIframe, type SdkIframeProps } from './index';

/**
 * In the order of their creation, so a restart shows as one more entry.
 */
const hosts: FakeHost[] = [];
/**
 * `runApp` takes any function for a host class. This one records its options, through which the
 * tests act as the app, and adds no frame, so leaving never waits.
 */
class FakeHost {
  static isOurs = async () => false;
  visibleState: string;
  element = undefined;
  destroy = vi.fn();
  sendH5AppParams = vi.fn();
  /**
   * Keeps the state, because the component compares it before it calls again.
   */
  onVisibilityChange = vi.fn((state: string) => {
    this.visibleState = state;
  });
  constructor(readonly options: HostOptions) {
    this.visibleState = options.visibility ?? 'unknown';
    hosts.push(this);
  }
}
const last = () => hosts.at(-1) as FakeHost;
/**
 * `loadHost` looks for the class under this key.
 */
const load = vi.fn(async (): Promise<unknown> => ({ 'varnet-sdk': FakeHost }));

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('System', { import: load });
  fakePage();
});
afterEach(() => {
  // Unmounting clears the run's timers, so it comes while the fake clock still runs.
  cleanup();
  clearPage();
  hosts.length = 0;
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Even 0 ms lets the pending promises settle, such as the loading of the host; `act` has the
 * results drawn.
 */
const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));
const props = { id: '7', url: 'https://app.example/', visible: true };

async function show(more: SdkIframeProps = {}) {
  const { rerender } = render(<SdkIframe {...props} {...more} />);
  await pass();
  // Each change builds on the first props, not on the change before: `change({})` brings back the
  // start.
  return async (next: SdkIframeProps) => {
    rerender(<SdkIframe {...props} {...more} {...next} />);
    await pass();
  };
}

const alert = () => screen.queryByRole('alert')?.querySelector('p')?.textContent;

test('an app that doesn’t start in time can be tried again', async () => {
  await show({ timeout: 5000 });
  // The limit counts from when the host is created, which `show` has waited for, so exactly 5000
  // ms reach it.
  await pass(5000);
  expect(alert()).toBe('H5APP 载入超时！');
  expect(last().visibleState).toBe('hidden');
  fireEvent.click(screen.getByText('重试'));
  await pass();
  expect(hosts).toHaveLength(2);
  expect(hosts[0]?.destroy).toHaveBeenCalled();
  last().options.onAppInited?.();
  // Twice the limit passes without an alert, since the started app has cleared its timer.
  await pass(10_000);
  expect(alert()).toBeUndefined();
});

test('an app that has to call its heartbeat is missed after two minutes', async () => {
  const own = vi.fn();
  await show({ heartbeat: true, api: { 'vantry.util.heartbeat': own } });
  last().options.onAppInited?.();
  await pass(100_000);
  const beat = last().options.api?.['vantry.util.heartbeat'];
  // The start itself was beat 1, so the first call answers 2. The owner's operation of the same
  // key is overridden.
  expect(beat?.(undefined)).toMatchObject({ errcode: '0', data: { i: 2 } });
  expect(own).not.toHaveBeenCalled();
  // The call at 100,000 ms began the two minutes anew: 119,999 ms are still quiet, and one more
  // makes 120,000.
  await pass(119_999);
  expect(alert()).toBeUndefined();
  await pass(1);
  expect(alert()).toBe('H5APP 心跳超时！');
});

test.each([
  [async () => Promise.reject(new Error('gone')), 'SDK JS加载异常，无法打开目标内容！'],
  [async () => ({}), 'SDK模块载入异常，无法打开目标内容！'],
])('without its host an app says so, and goes on when it comes', async (loading, reason) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  load.mockImplementationOnce(loading);
  await show();
  expect(alert()).toBe(reason);
  fireEvent.click(screen.getByText('重试'));
  await pass();
  // Only the second try got as far as creating a host.
  expect([alert(), hosts.length]).toEqual([undefined, 1]);
});

test('an app that begins anew is opened by its id; a page without one begins where it is', async () => {
  const openH5AppById = vi.fn();
  const onClose = vi.fn();
  fakePage({ action: { mainInfo: { openH5AppById } } });
  const restart = () => act(() => last().options.api?.['biz.navigation.restart']?.({ a: 1 }));
  const change = await show({ onClose });
  restart();
  expect(onClose).toHaveBeenCalledTimes(1);
  expect(openH5AppById).toHaveBeenCalledWith('7', { a: 1 }, 'byRestart');

  await change({ id: '', url: 'https://page.example/' });
  // Counted after the change, as the new address has already brought a host of its own.
  const before = hosts.length;
  restart();
  await pass();
  // Without an id the page is reloaded in place: one more host, and no second call to close.
  expect([hosts.length, onClose.mock.calls.length]).toEqual([before + 1, 1]);
});

test('an app out of sight goes on; one that isn’t shown at all has ended', async () => {
  const change = await show();
  const { sendH5AppParams } = last();
  await change({ hide: true });
  expect(last().visibleState).toBe('hidden');
  // Parameters go out after each drawing in view, so the hidden redraw with another title must
  // leave this count alone.
  const asked = sendH5AppParams.mock.calls.length;
  await change({ hide: true, title: 'other' });
  expect(sendH5AppParams).toHaveBeenCalledTimes(asked);
  await change({});
  expect(last().visibleState).toBe('visible');
  expect(sendH5AppParams.mock.calls.length).toBeGreaterThan(asked);
  // Hiding kept the same host throughout; only taking the app away ends it.
  expect(last().destroy).not.toHaveBeenCalled();
  await change({ visible: false });
  expect(last().destroy).toHaveBeenCalled();
});

test('an app that loads out of sight draws no indicator until it comes into view', async () => {
  const change = await show({ loading: true, hide: true });
  const isBusy = () => document.querySelector('[aria-busy="true"]') !== null;
  expect(isBusy()).toBe(false);
  await change({ hide: false });
  expect(isBusy()).toBe(true);
  last().options.onAppInited?.();
  await pass();
  expect(isBusy()).toBe(false);
});
