import { chmodSync, existsSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { clipboard } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeWindow, fakeMain } from '../../fakes';
import { system } from '../../system';
import { getInstallPath, installerOperations } from './installers';
import { screenshotOperations } from './screenshot';

const paths = vi.hoisted(() => ({ snip: '' }));
vi.mock(import('../../config'), async (original) => ({
  ...(await original<typeof import('../../config')>()),
  get snipPath() {
    return paths.snip;
  },
}));

const PIXEL =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR4nGP4z8DwHwAFAAH/iZk9HQAAAABJRU5ErkJggg==';

const bin = mkdtempSync(join(tmpdir(), 'pellin-programs-'));
process.env.PATH = bin + delimiter + process.env.PATH;

/** A program that notes its arguments, says something and ends with a code. */
function program(name: string, { says = '', code = 0 } = {}): string {
  const path = join(bin, name);
  writeFileSync(
    path,
    `#!/bin/sh\nfor a in "$@"; do echo "$a"; done > '${path}.args'\necho '${says}'\nexit ${code}\n`,
  );
  chmodSync(path, 0o755);
  return path;
}

const given = (name: string): string[] | undefined =>
  existsSync(join(bin, `${name}.args`))
    ? readFileSync(join(bin, `${name}.args`), 'utf8')
        .trimEnd()
        .split('\n')
    : undefined;

beforeEach(() => {
  system.name = 'mac';
});

test('an update without a valid signature is not started', async () => {
  program('open');
  program('codesign', { code: 1 });
  const { installUpdate } = installerOperations();
  expect(await installUpdate({ archive_path: '/tmp/a.dmg' })).toMatch(/没有有效的签名/);
  expect(given('open')).toBeUndefined();
});

test('an update whose signature nobody can check is not started, and says so', async () => {
  system.name = 'windows';
  const { installUpdate } = installerOperations();
  expect(await installUpdate({ archive_path: '/tmp/a.exe' })).toMatch(/无法验证.*ENOENT/);
});

test('the installer gets the signed update and where the client lies', async () => {
  program('codesign');
  const { installUpdate } = installerOperations();
  expect(await installUpdate({ archive_path: '/tmp/a b.dmg' })).toBe('ok');
  expect(given('codesign')).toEqual(
    expect.arrayContaining(['--verify', '-R', expect.stringContaining('"Pellin"'), '/tmp/a b.dmg']),
  );
  const [, separator, argument = ''] = given('open') ?? [];
  expect(separator).toBe('--args');
  expect(JSON.parse(argument.replace('-arg=', ''))).toMatchObject({ archive_path: '/tmp/a b.dmg' });
});

test.each([
  ['Developer ID Installer: Pellin (ABC123)', 'a developer certificate issued by Apple', /ENOENT/],
  [
    'Developer ID Installer: Mallory (ABC123)',
    'a developer certificate issued by Apple',
    /Mallory/,
  ],
  ['Developer ID Installer: Pellin (ABC123)', 'untrusted certificate', /没有有效的签名/],
])('a package of "%s", signed by %s', async (signer, kind, answer) => {
  program('pkgutil', { says: `Status: signed by ${kind}\n  1. ${signer}` });
  const { installLintra } = installerOperations();
  expect(await installLintra({ pkgPath: '/tmp/lintra.pkg' })).toMatch(answer);
});

test("the bundle's folder is found in the path of its executable", () => {
  const inside = 'Contents/MacOS/pellin';
  expect(getInstallPath(`/Applications/pellin.app/${inside}`, 'pellin')).toBe(
    '/Applications/pellin.app',
  );
  expect(getInstallPath(`/pellin.app/${inside}`, 'pellin')).toBe('/pellin.app');
  expect(getInstallPath(`/Applications/Chat.app/${inside}`, 'pellin')).toBe(
    '/Applications/Chat.app',
  );
});

function camera(permission = 'granted', hides = false) {
  const win = Object.assign(new FakeWindow(), { isVisible: () => true, isFocused: () => false });
  const operations = screenshotOperations(
    fakeMain({
      mainWindow: win,
      localSetting: { getSnipHideWin: () => hides },
      bridge: { getMediaAccessStatus: () => permission },
    }),
  );
  return { win, ...operations };
}

test('one screenshot runs at a time, and the page hears how it ended', async () => {
  paths.snip = program('snip', { code: 1 });
  const { openScreenShot, win } = camera();
  const running = openScreenShot({ type: 'btn' });
  expect(await openScreenShot()).toBeUndefined();
  expect(await running).toBe(1);
  expect(win.webContents.send.mock.calls).toEqual([
    ['screenShotDone', { type: 'btn', code: 1, jietuHideWin: false, isActive: true }],
  ]);
  expect(win.plCustomizedShow).toHaveBeenCalledWith(true);
});

test('a tool that cannot start brings the hidden window back', async () => {
  paths.snip = join(bin, 'missing');
  const { openScreenShot, win } = camera('granted', true);
  expect(await openScreenShot()).toBe(-1);
  expect(win.plCustomizedHide).toHaveBeenCalled();
  expect(win.plCustomizedShow).toHaveBeenCalled();
});

test('on Linux the desktop’s own tool takes the picture, and it is on the clipboard', async () => {
  system.name = 'linux';
  const picture = join(bin, 'taken.png');
  writeFileSync(picture, Buffer.from(PIXEL, 'base64'));
  writeFileSync(join(bin, 'spectacle'), `#!/bin/sh\ncp '${picture}' "$5"\n`, { mode: 0o755 });
  clipboard.clear();
  expect(await camera().openScreenShot()).toBe(1);
  expect(clipboard.readImage().getSize()).toEqual({ width: 1, height: 1 });

  program('spectacle');
  expect(await camera().openScreenShot()).toBe(0);
});

test('without permission nothing starts', async () => {
  const { openScreenShot, win } = camera('denied');
  expect(await openScreenShot()).toBe('no permission');
  expect(win.webContents.send.mock.lastCall?.[1]).toMatchObject({ code: 'no permission' });
});
