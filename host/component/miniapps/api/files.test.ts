/*
 * Checks which files an app can read, on real folders and links on the disk. Before each test the
 * same file is laid inside the app's folders, above them and in a neighbour folder, so a refusal
 * is due to the place and not to a missing file.
 */
import { mkdirSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { call, fakeApp } from './fakes';

let app = fakeApp();
const at = (...names: string[]) => join(app.root, ...names);

beforeEach(() => {
  app = fakeApp();
  const { app_cache_dir, pageDir } = app;
  // This name starts with the app folder's whole path, so a comparison of prefixes without a
  // separator would take it for the inside.
  mkdirSync(`${app_cache_dir}-other`);
  for (const folder of [app.root, app_cache_dir, pageDir, `${app_cache_dir}-other`]) {
    writeFileSync(join(folder, 'file'), 'words');
  }
  symlinkSync(at('file'), join(app_cache_dir, 'link'));
  symlinkSync(app.root, join(app_cache_dir, 'up'));
});

const read = async (path: unknown) => {
  const atOnce = await call(app, 'biz.file.readFileSync', [path]);
  // Both ways of reading must agree: one answers with the bare base64 text, the other wraps it in
  // `data`.
  expect(await call(app, 'biz.file.readFile', { filePath: path })).toEqual({ data: atOnce });
  return Buffer.from(String(atOnce), 'base64').toString();
};

test('an app reads its own files, those of its package, and what its user chose', async () => {
  expect(await read(join(app.app_cache_dir, 'temp', '..', 'file'))).toBe('words');
  expect(await read(`${app.pageDir}file`)).toBe('words');
  await expect(read(at('file'))).rejects.toThrow('bad params');
  app.handedPaths.add(at('file'));
  expect(await read(at('file'))).toBe('words');
});

test.each([
  ['nothing', () => ''],
  ['a list', () => [at('user', 'app', 'file')]],
  ['a relative path', () => 'package.json'],
  ['the folder itself', () => app.app_cache_dir],
  ['the way out', () => `${app.app_cache_dir}/../../file`],
  ['a folder whose name begins alike', () => at('user', 'app-other', 'file')],
  ['a link to a file outside', () => at('user', 'app', 'link')],
  ['a link to a folder outside', () => at('user', 'app', 'up', 'file')],
])('an app does not get at %s', async (_what, path) => {
  // The rows hold functions because `beforeEach` replaces `app`; paths built when the table is
  // read would point into another app's folder.
  await expect(read(path())).rejects.toThrow('bad params');
});

test('no app in development reads the folder in which the host was started', async () => {
  // An empty path resolves to the working directory, so an empty `pageDir` must be skipped and not
  // compared.
  app = fakeApp({ pageDir: '' });
  await expect(read(join(process.cwd(), 'package.json'))).rejects.toThrow('bad params');
});

test('what is too large for a message is refused, what is missing too', async () => {
  const path = join(app.app_cache_dir, 'file');
  // This stretches the file to 101 MiB without writing that much, just above the limit of 100 MiB.
  truncateSync(path, 101 * 1024 * 1024);
  await expect(read(path)).rejects.toThrow('file too large');
  await expect(read(join(app.app_cache_dir, 'none'))).rejects.toMatchObject({ code: 'ENOENT' });
});
