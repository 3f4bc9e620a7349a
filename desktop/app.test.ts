/*
 * Checks in which order the application and its window announce a quit, a refused quit, a forced
 * exit and the closing of the last window. Each test gets a fresh application, whose events are
 * collected in `told` and compared as one list.
 */
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * The end of the application calls `process.exit`, which would end the test run as well.
 */
const exit = vi.spyOn(process, 'exit').mockImplementation((() => {}) as never);

/** A fresh application with one window that has no page yet, and what it tells. */
async function start() {
  // `app` is made once per module and can't be used again after it has ended, so the modules must
  // be loaded anew.
  vi.resetModules();
  exit.mockClear();
  const { app, BrowserWindow } = await import('./index');
  const window = new BrowserWindow();
  const told: string[] = [];
  for (const event of ['before-quit', 'will-quit', 'quit']) app.on(event, () => told.push(event));
  for (const event of ['close', 'closed']) window.on(event, () => told.push(event));
  return { app, window, told };
}

let { app, window, told } = await start();
beforeEach(async () => {
  ({ app, window, told } = await start());
});

/**
 * The exit comes only after the browser has quit, which is awaited, so it has to be polled for.
 */
const ended = (code: number) =>
  vi.waitFor(() => expect(exit).toHaveBeenCalledExactlyOnceWith(code));

test('quitting asks every window first', async () => {
  app.quit();
  await ended(0);
  expect(told).toEqual(['before-quit', 'close', 'closed', 'will-quit', 'quit']);
});

test('a window that stays open stops a quit, and the next one asks again', async () => {
  // Refuses only the first time, so that the second quit can get through.
  window.once('close', (event) => event.preventDefault());
  app.quit();
  expect(told).toEqual(['before-quit', 'close']);
  app.quit();
  await ended(0);
  expect(told.slice(2)).toEqual(['before-quit', 'close', 'closed', 'will-quit', 'quit']);
});

test('a forced exit asks nobody', async () => {
  window.on('close', (event) => event.preventDefault());
  app.exit(3);
  await ended(3);
  expect(told).toEqual(['closed', 'quit']);
});

test('without windows the application quits, unless it listens for that', async () => {
  const allClosed = vi.fn();
  app.once('window-all-closed', allClosed);
  window.close();
  expect(allClosed).toHaveBeenCalledOnce();
  // No 'before-quit' follows, since a listener for 'window-all-closed' takes the place of the
  // automatic quit.
  expect(told).toEqual(['close', 'closed']);
});
