/*
 * Tests how global keys are bound, replaced, refused and removed, using a fake globalShortcut that
 * can press keys and list them. The stored settings outlive a call of start, so calling it twice
 * within a test plays a restart of the client.
 */
import { globalShortcut } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeMain } from '../../fakes';
import { system } from '../../system';
import { hotkeyOperations } from './hotkeys';

/**
 * The cast reaches the fake's extra members, such as press, list and takenElsewhere.
 */
const shortcuts = globalShortcut as unknown as typeof import('desktop').globalShortcut;
const stored = new Map<string, unknown>();
const openScreenShot = vi.fn();
const bridge: Record<string, unknown> = { openScreenShot, switchVisible: vi.fn() };

function start(): ReturnType<typeof hotkeyOperations> {
  shortcuts.unregisterAll();
  const hotkeys = hotkeyOperations(fakeMain({ bridge, localSetting: stored }));
  // The operations call each other through main.bridge and accept only names found there, so they
  // must be added to it before use.
  Object.assign(bridge, hotkeys);
  return hotkeys;
}

beforeEach(() => {
  // The default keys differ by system, and the tests expect those of the Mac.
  system.name = 'mac';
  stored.clear();
  shortcuts.takenElsewhere.clear();
});

test('the usual keys work from the start, and new ones take their place', async () => {
  const hotkeys = start();
  await hotkeys._initHotkeys();
  expect(shortcuts.press('Control+Command+X')).toBe(true);
  // A key press passes no arguments to the operation.
  expect(openScreenShot).toHaveBeenCalledWith();

  expect(hotkeys.setHotkeysConf({ funName: 'openScreenShot', keys: 'Alt+S' })).toBe(true);
  expect(shortcuts.list()).toEqual(['Alt+S']);
  // A fresh start has no keys registered, so Alt+S can come only from the stored settings.
  await start()._initHotkeys();
  expect(shortcuts.list()).toEqual(['Alt+S']);
});

test('setting the same keys again keeps them working', async () => {
  const hotkeys = start();
  await hotkeys._initHotkeys();
  const same = { funName: 'openScreenShot', keys: 'Control+Command+X' };
  expect(hotkeys.setHotkeysConf(same)).toBe(true);
  expect(shortcuts.list()).toEqual(['Control+Command+X']);
});

test('keys of another program are refused, and the old ones stay', async () => {
  const hotkeys = start();
  await hotkeys._initHotkeys();
  shortcuts.takenElsewhere.add('Alt+S');
  expect(hotkeys.setHotkeysConf({ funName: 'openScreenShot', keys: 'Alt+S' })).toBe(false);
  expect(shortcuts.list()).toEqual(['Control+Command+X']);
  // A refused change must not be stored either, or it would return at the next start.
  expect(stored.size).toBe(0);
});

test('no keys unbind, and only operations can be bound', async () => {
  const hotkeys = start();
  await hotkeys._initHotkeys();
  expect(hotkeys.setHotkeysConf({ funName: 'openScreenShot', keys: '' })).toBe(true);
  expect(shortcuts.list()).toEqual([]);
  // Every object inherits toString, but it is not one of the bridge's own operations.
  expect(hotkeys.setHotkeysConf({ funName: 'toString', keys: 'Alt+S' })).toBe(false);
});
