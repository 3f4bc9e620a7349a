// @vitest-environment jsdom
import { runInAction } from 'mobx';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DownloadInfo } from '../../shared/types';
import { store } from '../store';
import { STANDARD } from '../store/main-info/preferences';
import { HostSettings, zoomPercent } from './host-settings';
import { HotkeyEditor } from './hotkey-editor';
import { GROUPS } from './messages';
import { agesIn, olderThan } from './old-sessions';
import { updateEntry } from './update-entry';

/**
 * keyCodes, as the fields pass them on. F1 stands for the keys that no shortcut can hold.
 */
const KEYS: Record<string, number> = { Control: 17, Shift: 16, Option: 18, Command: 91, F1: 112 };
/**
 * Works for capitals and digits only, where the character code equals the keyCode: "A" is 65 in
 * both.
 */
const codeOf = (key: string) => KEYS[key] ?? key.charCodeAt(0);

/**
 * Given a standard here, which the real entry of this name lacks, so that restore() has something
 * to go back to.
 */
const HOTKEY = { name: 'switchVisible', title: '显隐主面板', standard: 'Control+Q' } as const;

/**
 * Accepts by default; single tests make it refuse once.
 */
const setHotkeys = vi.fn(async (_name: string, _keys: string) => true);

beforeEach(() => {
  setHotkeys.mockClear();
  // Replaces the action in the shared store. The saved keys therefore never change in these tests,
  // whatever the editor sends.
  Object.assign(store.action.mainInfo, { setHotkeys });
});

// Covers rounding, both limits and a missing factor. 1.2544 * 20 is 25.088, so 125; 0.2 would be
// 20 and is raised to 25; 9 would be 900 and is cut to 500.
test.each([
  [1.12, 110],
  [1.2544, 125],
  [1.4, 140],
  [0.2, 25],
  [undefined, 100],
  [9, 500],
])('a zoom factor of %s counts as %s percent', (factor, percent) => {
  expect(zoomPercent(factor)).toBe(percent);
});

test('a zoom between the standard ones is offered in its place', () => {
  const host = new HostSettings();
  // Changed in an action, as MobX warns about observed state that changes outside one.
  runInAction(() => {
    host.winZoomFactor = 140;
  });
  expect(host.winZooms).toEqual([70, 80, 90, 100, 110, 125, 140, 150, 175, 200]);
});

// The keys pressed, the text while all are down, and the text after all are up. A third modifier
// is left out, and what is no full shortcut vanishes on release.
test.each([
  [['Control', 'Shift', 'Option', 'A'], 'Control+Shift+A', 'Control+Shift+A'],
  [['Control', 'Shift'], 'Control+Shift', ''],
  [['A'], 'A', ''],
  [['F1'], '', ''],
  [['Command', '7'], 'Command+7', 'Command+7'],
])('%s show as %s while held, and as "%s" afterwards', (keys, held, released) => {
  const editor = new HotkeyEditor();
  for (const key of keys) editor.press(HOTKEY.name, codeOf(key));
  expect(editor.textOf(HOTKEY.name)).toBe(held);
  for (const key of keys) editor.release(HOTKEY.name, codeOf(key));
  expect(editor.textOf(HOTKEY.name)).toBe(released);
});

test('leaving a field saves what changed, and a refusal empties it', async () => {
  const editor = new HotkeyEditor();
  await editor.leave(HOTKEY);
  // An untouched field holds what is saved, so there is nothing to send.
  expect(setHotkeys).not.toHaveBeenCalled();
  for (const key of ['Control', 'K']) editor.press(HOTKEY.name, codeOf(key));
  await editor.leave(HOTKEY);
  expect(setHotkeys).toHaveBeenLastCalledWith(HOTKEY.name, 'Control+K', '设置显隐主面板失败！');
  expect(editor.textOf(HOTKEY.name)).toBe('Control+K');
  // The fake action stored nothing, so "Control+K" still differs from the saved keys and is sent
  // again, this time to be refused.
  setHotkeys.mockResolvedValueOnce(false);
  await editor.leave(HOTKEY);
  expect(editor.textOf(HOTKEY.name)).toBe('');
  // A refused restore changes nothing; the second one is accepted and fills in the standard keys.
  setHotkeys.mockResolvedValueOnce(false);
  await editor.restore(HOTKEY);
  expect(editor.textOf(HOTKEY.name)).toBe('');
  await editor.restore(HOTKEY);
  expect(editor.textOf(HOTKEY.name)).toBe('Control+Q');
});

/**
 * 300 bytes in total, so that 100 received make 33%. The underscore is needed because package is a
 * reserved word in strict code.
 */
const package_ = (receivedBytes: number, more = {}): DownloadInfo => ({
  state: 'progressing',
  savePath: '/a',
  totalBytes: 300,
  ts: 1,
  receivedBytes,
  ...more,
});

// The steps build on each other in one store: a version is found, loads, is complete, and then its
// file is gone, which leads back to downloading.
test('the menu offers the next step towards a new version', () => {
  const { file } = store.action;
  expect(updateEntry()).toMatchObject({ text: '检查更新', event: 'checkUpdate' });
  file.setVersionInfo({ needUpdate: true, description: '更快', fid: '5' });
  expect(updateEntry()).toEqual({
    text: '下载新版',
    title: `点击下载新版安装包。\n${'-'.repeat(19)}\n更快`,
    event: 'downloadUpdate',
  });
  file.updateDownloadInfo('5', package_(100));
  expect(updateEntry()).toMatchObject({ text: '新版下载中(33%)...' });
  expect(updateEntry().event).toBeUndefined();
  file.updateDownloadInfo('5', package_(300, { state: 'completed', exist: true }));
  expect(updateEntry()).toMatchObject({ text: '安装更新', event: 'installUpdate' });
  file.updateDownloadInfo('5', package_(300, { state: 'completed', exist: false }));
  expect(updateEntry()).toMatchObject({ event: 'downloadUpdate' });
});

const DAY = 86_400;
/**
 * Far enough from zero that even an age of 400 days gives a positive time, as 0 means that nobody
 * has written.
 */
const NOW = 1000 * DAY;
/** The newest first, each with the days since somebody wrote in it; -1 for never. */
const talks = (...days: number[]) =>
  days.map((age) => ({ id: String(age), updateTime: String(age < 0 ? 0 : NOW - age * DAY) }));

// The last conversation with a time decides. In [1, 20, -1] that is the one of 20 days, so no age
// fits; in [400, -1] it is 400, and all three do. An empty list counts from 0, which is 1000 days
// ago.
test.each([
  [[1, 29], []],
  [
    [1, 100],
    [30, 90],
  ],
  [[1, 20, -1], []],
  [
    [400, -1],
    [30, 90, 365],
  ],
  [[], [30, 90, 365]],
])('with conversations of %j days, those over %j days can go', (days, ages) => {
  expect(agesIn(talks(...days), NOW)).toEqual(ages);
});

// 89 days are too few for 90, 91 are enough, and the one without a time is left out however long
// ago zero lies.
test('one that was just opened is not old', () => {
  expect(olderThan(90, talks(1, 89, 91, 400, -1), NOW).map(({ id }) => id)).toEqual(['91', '400']);
});

// Compares sorted lists, so a preference that is missing, unknown or listed twice fails. Whoever
// adds one to STANDARD must give it a line in GROUPS or name it here.
test('each preference has its place on a screen', () => {
  const listed: string[] = GROUPS.flatMap(({ lines }) => lines.map(({ field }) => field));
  const withOwnPlaces = ['escCloseMainWin', 'locaIdxDb', 'navsUnfolded', 'searchConf', 'sesLimit'];
  const all = [...listed, ...withOwnPlaces, 'showNavName'];
  expect(all.sort()).toEqual(Object.keys(STANDARD).sort());
});
