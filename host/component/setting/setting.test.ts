/*
 * Runs LocalSetting against a real temporary folder, new for each test, with fake timers for the
 * delayed write of the download records. A second LocalSetting on the same folder has none of the
 * values that the first keeps in memory, so it shows what has really reached the disk.
 */
import {
  chmodSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { app } from 'electron';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LocalSetting } from '.';

let folder: string;
let setting: LocalSetting;

beforeEach(() => {
  vi.useFakeTimers();
  const userData = mkdtempSync(join(tmpdir(), 'pellin-setting-'));
  // Set before the constructor runs, since the instance fixes its folder when it is created.
  app.setPath('userData', userData);
  app.setPath('downloads', '/system/downloads');
  folder = join(userData, 'Local Setting');
  setting = new LocalSetting();
});

afterEach(() => {
  vi.useRealTimers();
  // Each instance listens for "quit"; without this, the instances of earlier tests would still
  // answer it.
  app.removeAllListeners();
});

test('a value comes back as it was and is readable on disk', () => {
  expect(setting.set('WindowSize_1', { width: 900, height: 700 })).toBe(true);
  expect(setting.get('WindowSize_1')).toEqual({ width: 900, height: 700 });
  expect(readFileSync(join(folder, 'WindowSize_1.json'), 'utf8')).toBe(
    '{\n  "width": 900,\n  "height": 700\n}',
  );
  // The draft was renamed, not copied, so no .tmp file stays behind.
  expect(readdirSync(folder)).toEqual(['WindowSize_1.json']);
});

test('no other user of the machine reads them, nor those of an earlier version', () => {
  // Loosens the folder, so that the next constructor has something to tighten.
  chmodSync(folder, 0o755);
  setting = new LocalSetting();
  setting.set('Secrets', { password: 'x' });
  // The mask drops the bits for the file type and leaves the permissions.
  const modes = [folder, join(folder, 'Secrets.json')].map((path) => statSync(path).mode & 0o777);
  expect(modes).toEqual([0o700, 0o600]);
});

test('a file cut in half reads as absent, and the next write mends it', () => {
  // Parsing fails, `get` answers undefined, and that is not `true`. The next write replaces the
  // whole file, so the broken text doesn't matter to it.
  writeFileSync(join(folder, 'snipHideWin.json'), '{ "widt');
  expect(setting.getSnipHideWin()).toBe(false);
  expect(setting.setSnipHideWin(true)).toBe(true);
  expect(new LocalSetting().getSnipHideWin()).toBe(true);
});

// Slashes, backslashes, colons and NUL are refused on whatever system runs this, and a harmless
// prefix such as "WindowSize_" doesn't help a key.
test.each(['../escaped', 'WindowSize_../../x', 'a\\b', 'c:stream', 'nul\0'])(
  'no key leads out of the folder: %j',
  (key) => {
    expect(setting.set(key, 1)).toBe(false);
    expect(setting.get(key)).toBeUndefined();
    expect(setting.del(key)).toBe(false);
    expect(readdirSync(folder)).toEqual([]);
  },
);

test('each user has a download folder, and an empty one counts as none', () => {
  expect(setting.getDownloadPath('7')).toBe('/system/downloads');
  // Falling back to the system's folder stores nothing.
  expect(readdirSync(folder)).toEqual([]);
  setting.setDownloadPath('/mine', '7');
  setting.set('DownloadsPath_8', '');
  // A new instance has to read the paths from disk. User 8 has an empty string there, which counts
  // as no path.
  const next = new LocalSetting();
  expect(['7', '8', ''].map((uid) => next.getDownloadPath(uid))).toEqual([
    '/mine',
    '/system/downloads',
    '/system/downloads',
  ]);
});

test('download records are written once per quiet spell, and at the latest on quitting', () => {
  const stored = () => new LocalSetting().getDownloadInfos();
  const record = { path: '/a', size: 1, ts: 2 };
  setting.addDownloadInfo('1', record);
  // The first record would be written at 300 ms, but the second, at 200, moves that to 500. At 400
  // the disk is still empty; at 500 one write holds both.
  vi.advanceTimersByTime(200);
  setting.addDownloadInfo('2', record);
  vi.advanceTimersByTime(200);
  expect(stored()).toEqual({});
  vi.advanceTimersByTime(100);
  expect(stored()).toEqual({ 1: record, 2: record });

  setting.deleteDownloadInfo(['1', 'unknown']);
  // No time passes here: quitting writes what the timer still held back.
  app.emit('quit');
  expect(stored()).toEqual({ 2: record });
});
