/*
 * Runs the message box operations with a fake box, tray and window, and follows the tray icon
 * through a fake clock that starts at 1000. The times in the lists are compared with that clock,
 * so each step depends on the time passed before it.
 */
import { Tray } from 'electron';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { trayIconPath } from '../../config';
import { FakeWindow, fakeMain } from '../../fakes';
import { system } from '../../system';
import type { Bridge } from '.';
import { msgBoxOperations } from './msgbox';

const setConversations = vi.fn();
vi.mock(import('../msgbox'), () => ({ initMsgBox: () => ({ setConversations }) }));

function start() {
  // Never focused, because a focused window isn't made to flash.
  const win = Object.assign(new FakeWindow(), { isFocused: () => false, flashFrame: vi.fn() });
  const tray = Object.assign(new Tray(trayIconPath ?? ''), { setImage: vi.fn() });
  const main = fakeMain({ mainWindow: win, tray });
  // The operations call one another through `main.bridge`, so it has to be this same table.
  main.bridge = msgBoxOperations(main) as unknown as Bridge;
  return { bridge: main.bridge, tray, flashFrame: win.flashFrame };
}

const list = (ts: number) => ({ conversations: [{ key: 'ses_1_5', ts }] });

beforeEach(() => {
  vi.useFakeTimers({ now: 1000 });
  system.name = 'windows';
});
afterEach(() => {
  vi.useRealTimers();
  system.name = 'linux';
});

test('the tray icon blinks from a new message on, until the user has had enough', () => {
  const { bridge, tray, flashFrame } = start();
  bridge._initMsgBox();
  // The blinking swaps the logo for an empty image, so the last image set tells the phase.
  const isLogo = () => !tray.setImage.mock.lastCall?.[0].isEmpty();

  bridge.setMsgBoxConversations(list(1000));
  expect(isLogo()).toBe(false);
  expect(flashFrame).toHaveBeenLastCalledWith(true);
  vi.advanceTimersByTime(600);
  expect(isLogo()).toBe(true);
  // A list without anything newer leaves the rhythm alone.
  bridge.setMsgBoxConversations(list(900));
  vi.advanceTimersByTime(600);
  expect(isLogo()).toBe(false);

  bridge._closeMsgBox();
  expect(flashFrame).toHaveBeenLastCalledWith(false);
  // The box was closed at 2200: a message from 2000 counts as seen, one from 2300 starts the
  // blinking again.
  bridge.setMsgBoxConversations(list(2000));
  vi.advanceTimersByTime(600);
  expect(isLogo()).toBe(true);
  bridge.setMsgBoxConversations(list(2300));
  expect(isLogo()).toBe(false);
  // No list means nothing unread, which stops the blinking.
  bridge.setMsgBoxConversations();
  vi.advanceTimersByTime(600);
  expect(isLogo()).toBe(true);
  tray.destroy();
});

test('elsewhere than on Windows only the debug mode has a message box', () => {
  system.name = 'mac';
  setConversations.mockClear();
  const { bridge, tray } = start();
  bridge._initMsgBox();
  bridge.setMsgBoxConversations(list(1000));
  expect(setConversations).not.toHaveBeenCalled();
  // The first attempt made no box, so this one can still turn the debug mode on.
  bridge._initMsgBox('debug');
  bridge.setMsgBoxConversations(list(1000));
  expect(setConversations).toHaveBeenCalledOnce();
  tray.destroy();
});
