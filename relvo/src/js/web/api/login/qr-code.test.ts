/*
 * Drives the polling of a QR code with a faked clock and `fetch`, so that a lost question costs no
 * real waiting.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { QrCodeWatch } from './qr-code';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('asks again when the server says nothing for longer than it holds a question', async () => {
  vi.useFakeTimers();
  const ask = vi.fn<typeof fetch>(() => new Promise(() => {}));
  vi.stubGlobal('fetch', ask);
  const report = vi.fn();
  const watch = new QrCodeWatch(report, async () => ({}));
  void watch.start({ ip: 'https://im.example', qrcode_key: 'a', delayPeriod: 300_000 });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(ask).toHaveBeenCalledTimes(1);
  // The first question stays open; the second, asked after 15 seconds, gets this answer.
  ask.mockResolvedValueOnce(Response.json({ err_code: '10000007' }));
  await vi.advanceTimersByTimeAsync(5000);
  expect(report.mock.calls).toMatchObject([[{ err_code: '10000007' }]]);
});
