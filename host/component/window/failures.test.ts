/*
 * Plays through a hanging window twice for each kind of page, answering first no and then yes. It
 * checks that one question is open at a time, and that yes restarts the client for its own page
 * but destroys just the window for a web page.
 */
import { app, dialog } from 'electron';
import { expect, test, vi } from 'vitest';
import { FakeWindow } from '../../fakes';
import { bindFailures } from './failures';

/**
 * The real calls would restart or end the process that runs the tests.
 */
const relaunch = vi.spyOn(app, 'relaunch').mockImplementation(() => {});
vi.spyOn(app, 'exit').mockImplementation(() => {});

test.each([
  ['a page of the client', 'file:///out/dist/index.html', '重启应用', [1, 0]],
  ['any web page', 'https://stranger.example/a', '“stranger.example”无响应！', [0, 1]],
])('%s that hangs is asked about once at a time', async (_, url, text, ends) => {
  relaunch.mockClear();
  const window = Object.assign(new FakeWindow(url), { destroy: vi.fn() });
  let answer = (_response: number): void => {};
  const ask = vi.spyOn(dialog, 'showMessageBox').mockReset();
  ask.mockImplementation(
    () =>
      new Promise((resolve) => {
        // The question stays open until the test calls `answer`, so the second hang arrives while
        // the first is pending.
        answer = (response) => resolve({ response, checkboxChecked: false });
      }),
  );
  bindFailures(window.asWindow());
  const hang = () => window.emit('unresponsive');
  hang();
  hang();
  expect(ask.mock.calls).toEqual([
    [expect.objectContaining({ message: expect.stringContaining(text) })],
  ]);
  answer(1);
  await vi.waitFor(() => {
    // The flag that blocks a new question falls only after the answer has passed through several
    // promises, so the hang is repeated until it asks again. Further hangs are then swallowed, and
    // the count stays at 2.
    hang();
    expect(ask).toHaveBeenCalledTimes(2);
  });
  answer(0);
  await vi.waitFor(() =>
    expect([relaunch.mock.calls.length, window.destroy.mock.calls.length]).toEqual(ends),
  );
});
