// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetch } from './stylarn';

const address = 'http://localhost:3000/a.min.css?12';
const module = { name: 'a', address };
const load = vi.fn(async () => 'script');
/**
 * Asks the document anew each time, so the order is that of the head.
 */
const links = () => [...document.head.querySelectorAll('link')];

/** What the browser does with a sheet: one that fails is there, too. */
function end(link: HTMLLinkElement | undefined, event: 'load' | 'error'): void {
  if (link) Object.defineProperty(link, 'sheet', { value: {}, configurable: true });
  // The sheet is there for 20 ms before its event: the plugin must not take that alone for
  // success.
  vi.advanceTimersByTime(20);
  link?.dispatchEvent(new Event(event));
}

beforeEach(() => {
  vi.useFakeTimers();
  document.head.innerHTML = '';
});
afterEach(() => {
  vi.useRealTimers();
});

test('a sheet counts once it is in the page, and replaces its older self', async () => {
  // The link is in the head as soon as `fetch` returns its promise, so `end` can reach it without
  // waiting.
  const first = fetch(module, load);
  end(links()[0], 'load');
  await vi.advanceTimersByTimeAsync(20);
  expect(await first).toBe('');

  const older = links()[0];
  const second = fetch(module, load);
  // The new link goes in front of the older one, which stays until the new one has settled, so the
  // page is never without the sheet.
  expect(links()[1]).toBe(older);
  end(links()[0], 'load');
  await vi.advanceTimersByTimeAsync(20);
  await second;
  expect(links()).not.toContain(older);
  expect(links()).toHaveLength(1);
});

test('a sheet that the page brought itself stays', async () => {
  document.head.innerHTML = `<link rel="stylesheet" href="${address}">`;
  const [own] = links();
  expect(await fetch(module, load)).toBe('');
  expect(links()).toEqual([own]);
});

test('a sheet that fails or never comes fails its module, and older ones go', async () => {
  // The expectation is attached before the clock moves, so the rejection is handled when it comes.
  const failed = expect(fetch(module, load)).rejects.toThrow('Error loading CSS file.');
  end(links()[0], 'error');
  await vi.advanceTimersByTimeAsync(7);
  await failed;

  const late = expect(fetch(module, load)).rejects.toThrow('Unable to load CSS');
  // The time-out of 100,000 ms plus the 7 ms that the plugin waits before it settles.
  await vi.advanceTimersByTimeAsync(100_007);
  await late;
  // The failed link had stayed in the head; the second attempt removed it as an older one and left
  // its own.
  expect(links()).toHaveLength(1);
});

test('everything else is the loader’s own business', async () => {
  const script = { name: 'b', address: 'http://localhost:3000/b.js' };
  expect(await fetch(script, load)).toBe('script');
  expect(load).toHaveBeenCalledWith(script);
});
