import { mkdirSync, mkdtempSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { fileOperations } from '../../component/bridge/files';
import { fakeMain } from '../../fakes';
import { getStatByPath, pageFiles } from './file-stat';

/** The page's end over the host's, without the channel between them. */
const host = fileOperations(fakeMain({}));
const asked: string[] = [];
const files = pageFiles(async (type, data) => {
  asked.push(type);
  const operation: unknown = Reflect.get(host, type);
  return typeof operation === 'function' ? operation(data) : undefined;
});
const read = (path: string, isCancelled?: () => boolean) => getStatByPath(files, path, isCancelled);

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'pellin-stat-'));
  asked.length = 0;
});

function sparse(name: string, size: number): string {
  const path = join(folder, name);
  writeFileSync(path, '');
  truncateSync(path, size);
  return path;
}

test('a file comes with its bytes, put together from parts', async () => {
  const path = join(folder, 'a.bin');
  const bytes = Buffer.alloc(9 * 2 ** 20, 'pellin');
  writeFileSync(path, bytes);
  const file = await read(path);
  expect(file).toMatchObject({ isFile: true, path, name: 'a.bin', size: bytes.length });
  expect(bytes.equals(file?.data ?? new Uint8Array())).toBe(true);
});

test('a folder lists its files flat, with every empty folder', async () => {
  mkdirSync(join(folder, 'sub/deep'), { recursive: true });
  mkdirSync(join(folder, 'none'));
  writeFileSync(join(folder, 'sub/deep/a'), 'abc');
  writeFileSync(join(folder, 'b'), '');
  const found = await read(folder);
  expect(found).toMatchObject({ isDir: true, size: 3 });
  expect(found?.sizeErr).toBeUndefined();
  expect(found?.items?.map(({ name, sizeErr }) => [name, sizeErr]).sort()).toEqual([
    ['a', undefined],
    ['b', '文件为空，无法发送'],
    ['none', '空目录'],
  ]);
});

test('one byte above the limit refuses a file, unread', async () => {
  const file = await read(sparse('big', 2 ** 31 + 1));
  expect(file).toMatchObject({ data: new Uint8Array(), sizeErr: '文件内容超出了最大 2G 的上限' });
  expect(asked).toEqual(['statPath']);
});

test('a folder above a limit, or with something unreadable, says so', async () => {
  sparse('one', 2 ** 31 + 1);
  expect((await read(folder))?.sizeErr).toBe('文件夹内容超出了最大 2G 的上限');

  const broken = mkdtempSync(join(tmpdir(), 'pellin-stat-'));
  symlinkSync('/nowhere', join(broken, 'link'));
  expect((await read(broken))?.sizeErr).toMatch(/^文件夹中存在无法读取的内容：ENOENT/);

  const many = mkdtempSync(join(tmpdir(), 'pellin-stat-'));
  for (let index = 0; index <= 10_000; index += 1) writeFileSync(join(many, `${index}`), '');
  expect((await read(many))?.sizeErr).toBe('文件夹内容超出了最多 10000 个的限制');
});

test('a large file goes to its keeper in pieces, and an unreadable one leaves nothing there', async () => {
  const path = sparse('film', 9_000_000);
  const pieces: Uint8Array<ArrayBuffer>[] = [];
  const remove = vi.fn(async () => {});
  const keep = async () => ({
    write: async (piece: Uint8Array<ArrayBuffer>) => void pieces.push(piece),
    whole: async () => new Blob(pieces),
    remove,
  });
  const { kept } = (await getStatByPath({ ...files, keep }, path)) ?? {};
  expect(kept).toMatchObject({ size: 9_000_000 });
  expect(pieces).toHaveLength(3);
  const broken = await getStatByPath({ ...files, keep, read: async () => null }, path);
  expect(broken?.sizeErr).toBe('文件读取失败');
  expect(remove).toHaveBeenCalledOnce();
});

test('a file that cannot be read has no bytes', async () => {
  const path = join(folder, 'locked');
  writeFileSync(path, 'x');
  const file = await getStatByPath({ ...files, read: async () => null }, path);
  expect(file).toEqual({ isFile: true, path, name: 'locked', size: 1, sizeErr: '文件读取失败' });
});

test('nothing comes of a missing path or a cancelled reading', async () => {
  expect(await read(join(folder, 'missing'))).toBeUndefined();
  expect(await read(folder, () => true)).toBeUndefined();
});
