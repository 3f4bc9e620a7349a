/*
 * Tests reading files and folders against a real temporary folder, with the page's requests handed
 * straight to the host's operations. The names of these requests are recorded, so tests can tell
 * what was read and cancel at a chosen moment. Single operations are replaced by spreading over
 * the shared object, which stays unchanged for the next test.
 */
import { mkdirSync, mkdtempSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import type { FileKeeper } from '../../channel';
import { fileOperations } from '../../component/bridge/files';
import { fakeMain } from '../../fakes';
import { getStatByPath, pageFiles } from './file-stat';

/** The page's end over the host's, without the channel between them. */
const host = fileOperations(fakeMain({}));
const asked: string[] = [];
/**
 * Stands in for the channel: the request's type picks the host's operation by name, and an unknown
 * type answers undefined.
 */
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

/**
 * Sets a file's length without writing its bytes, so files above 2 GiB cost hardly any time or,
 * where the file system allows holes, disk space.
 */
function sparse(name: string, size: number): string {
  const path = join(folder, name);
  writeFileSync(path, '');
  truncateSync(path, size);
  return path;
}

test('a file comes with its bytes, put together from parts', async () => {
  const path = join(folder, 'a.bin');
  // 9 MiB with parts of 4 MiB takes three reads, of 4, 4 and 1 MiB. The repeated text isn't
  // aligned with the parts, so bytes put in the wrong place would show.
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
  // Only `abc` has bytes, which gives 3. The folders `sub` and `deep` aren't listed, since a file
  // lies below them. Empty entries carry their own reason but don't refuse the whole folder.
  expect(found).toMatchObject({ isDir: true, size: 3 });
  expect(found?.sizeErr).toBeUndefined();
  expect(found?.items?.map(({ name, sizeErr }) => [name, sizeErr]).sort()).toEqual([
    ['a', undefined],
    ['b', '文件为空，无法发送'],
    ['none', '空目录'],
  ]);
});

test('what can’t be sent says why in the client’s language', async () => {
  const language = async () => 'en';
  const empty = await getStatByPath({ ...files, language }, sparse('empty', 0));
  expect(empty?.sizeErr).toBe("The file is empty and can't be sent");
});

test('one byte above the limit refuses a file, unread', async () => {
  const file = await read(sparse('big', 2 ** 31 + 1));
  expect(file).toMatchObject({ data: new Uint8Array(), sizeErr: '文件内容超出了最大 2G 的上限' });
  // The size from the listing is enough to refuse the file, so no part is ever asked for.
  expect(asked).not.toContain('readFilePart');
});

test('a folder above a limit, or with something unreadable, says so', async () => {
  sparse('one', 2 ** 31 + 1);
  expect((await read(folder))?.sizeErr).toBe('文件夹内容超出了最大 2G 的上限');

  const broken = mkdtempSync(join(tmpdir(), 'pellin-stat-'));
  symlinkSync('/nowhere', join(broken, 'link'));
  expect((await read(broken))?.sizeErr).toMatch(/^文件夹中存在无法读取的内容：ENOENT/);

  const many = mkdtempSync(join(tmpdir(), 'pellin-stat-'));
  // The `<=` makes 10,001 files, one more than the limit.
  for (let index = 0; index <= 10_000; index += 1) writeFileSync(join(many, `${index}`), '');
  expect((await read(many))?.sizeErr).toBe('文件夹内容超出了最多 10000 个的限制');
});

/** A page's keeper on a disk that has room for so many bytes. */
function keeperWith(room: number) {
  const places: FileKeeper[] = [];
  const keep = async () => {
    const pieces: Uint8Array<ArrayBuffer>[] = [];
    const place = {
      async write(piece: Uint8Array<ArrayBuffer>) {
        // The room is shared by all places and isn't given back by `remove`, so once a write has
        // failed, every later one that isn't empty fails too.
        room -= piece.length;
        if (room < 0) throw new DOMException('No space left', 'QuotaExceededError');
        pieces.push(piece);
      },
      whole: async () => new Blob(pieces),
      // Takes the place off the list, so `places` shows which copies are still on the disk.
      remove: async () => void places.splice(places.indexOf(place), 1),
    };
    places.push(place);
    return place;
  };
  return { places, keep };
}

test('a large file goes to its keeper in pieces, and an unreadable one leaves nothing there', async () => {
  // More than one part of 4,194,304 bytes, so the file goes to a keeper instead of memory.
  const path = sparse('film', 9_000_000);
  const { places, keep } = keeperWith(20_000_000);
  const { kept } = (await getStatByPath({ ...files, keep }, path)) ?? {};
  expect(kept).toMatchObject({ size: 9_000_000 });
  expect(places).toHaveLength(1);
  // The keeper is made before the first read fails, so a second place exists for a moment. The one
  // left is the first reading's.
  const broken = await getStatByPath({ ...files, keep, read: async () => null }, path);
  expect(broken?.sizeErr).toBe('文件读取失败');
  expect(places).toHaveLength(1);
});

test('on a full disk a file and a folder say that they can’t be read, and leave nothing there', async () => {
  const { places, keep } = keeperWith(14_000_000);
  // Three files of 5,000,000 bytes need 15,000,000 and the room is 14,000,000, so some write must
  // fail whatever the order of the readers. The copies already finished have to go as well.
  for (const name of ['a', 'b', 'c']) sparse(name, 5_000_000);
  const found = await getStatByPath({ ...files, keep }, folder);
  expect(found?.sizeErr).toBe('文件夹中存在无法读取的内容');
  const film = await getStatByPath({ ...files, keep }, sparse('film', 9_000_000));
  expect(film?.sizeErr).toBe('文件读取失败');
  expect(places).toEqual([]);

  // Here making the keeper itself fails, so there is nothing to remove, but the file must still
  // get its reason.
  const refuses = async () => Promise.reject(new Error('There is no place'));
  const unkept = await getStatByPath({ ...files, keep: refuses }, join(folder, 'a'));
  expect(unkept?.sizeErr).toBe('文件读取失败');
});

test('who turns away from a large file doesn’t wait for the rest of it, nor find it on the disk', async () => {
  const { places, keep } = keeperWith(20_000_000);
  const path = sparse('film', 9_000_000);
  // Turns true with the first part's request: that part still arrives, and the second is never
  // asked for.
  await getStatByPath({ ...files, keep }, path, () => asked.includes('readFilePart'));
  expect(asked.filter((type) => type === 'readFilePart')).toHaveLength(1);
  expect(places).toEqual([]);
});

test('a file that cannot be read has no bytes', async () => {
  const path = join(folder, 'locked');
  writeFileSync(path, 'x');
  const file = await getStatByPath({ ...files, read: async () => null }, path);
  // The reason stands without `data`, by which a folder's reading recognises an unreadable file.
  expect(file).toEqual({ isFile: true, path, name: 'locked', size: 1, sizeErr: '文件读取失败' });
});

test('nothing comes of a missing path or a cancelled reading', async () => {
  expect(await read(join(folder, 'missing'))).toBeUndefined();
  expect(await read(folder, () => true)).toBeUndefined();
});
