/*
 * Packs small folders made in memory with the real zip library and looks at what comes out. The
 * archive is read back with JSZip, a second implementation, so that a mistake of the writer can't
 * hide behind its own reader. The other tests cover a cancelled run and a library that can't be
 * loaded.
 */
import JSZip from 'jszip';
import { beforeAll, expect, test, vi } from 'vitest';
import type { EmptyFolder, FolderItem } from './items';
import { scratchFile } from './scratch-file';
import { NOT_STARTED, packFolder } from './zip';

/**
 * A mock around the real import, so that one test can make loading fail while the others get the
 * library through window.System.
 */
const library = vi.fn(() => import('@zip.js/zip.js/lib/zip-core-writer.js'));
beforeAll(() => {
  vi.stubGlobal('window', { System: { import: library } });
});

/**
 * Splits at both kinds of slash, since paths in either style are packed.
 */
const at = (pellinRelativePath: string, content: BlobPart): File =>
  Object.assign(new File([content], pellinRelativePath.split(/[\\/]/).pop() ?? ''), {
    pellinRelativePath,
  });

const folder = (...files: FolderItem['files']): FolderItem => ({
  isDirectory: true,
  name: 'a',
  files,
  size: files.reduce((sum, { size }) => sum + size, 0),
});

const path = '照片/empty';
const empty: EmptyFolder = {
  isDir: true,
  path,
  pellinRelativePath: path,
  name: 'empty',
  sizeErr: '空目录',
  size: 0,
};

test('a packed folder holds every file under its path, and its empty folders', async () => {
  // About 35 pieces of 2 ** 18 bytes, so that reading and progress go through many rounds. The
  // pattern would show pieces that were lost or swapped.
  const large = new Uint8Array(9_000_000).map((_, index) => (index * index) % 251);
  const percents: number[] = [];
  const packed = await packFolder(
    folder(
      at('照片/一.txt', 'hello'),
      at('照片\\sub\\large.bin', large),
      at('照片/none.txt', ''),
      empty,
    ),
    await scratchFile(),
    { isCancelled: () => false, onPercent: (percent) => percents.push(percent) },
  );
  const { files } = await JSZip.loadAsync((await packed?.arrayBuffer()) ?? '', {
    checkCRC32: true,
  });
  // The backslashes have become slashes, the order is that of the files, and the empty folder is
  // an entry ending in a slash.
  const names = ['照片/一.txt', '照片/sub/large.bin', '照片/none.txt', '照片/empty/'];
  expect(Object.keys(files)).toEqual(names);
  expect(files['照片/empty/']?.dir).toBe(true);
  expect(await files['照片/一.txt']?.async('string')).toBe('hello');
  expect(await files['照片/none.txt']?.async('string')).toBe('');
  const unpacked = await files['照片/sub/large.bin']?.async('uint8array');
  expect(Buffer.compare(unpacked ?? new Uint8Array(), large)).toBe(0);
  expect(percents.at(-1)).toBe(100);
  expect(percents.length).toBeGreaterThan(2);
});

test('packing ends between two pieces when nobody waits any more', async () => {
  const read: number[] = [];
  const packed = await packFolder(
    folder(at('a/b', new Uint8Array(50_000_000))),
    await scratchFile(),
    {
      // Turns true with the third report. A piece is about half a percent of this file, so
      // stopping between pieces leaves the last report far below 50.
      isCancelled: () => read.length > 2,
      onPercent: (percent) => read.push(percent),
    },
  );
  expect(packed).toBeUndefined();
  expect(read.at(-1)).toBeLessThan(50);
});

test('without the library the page has to be loaded anew, which its reason says', async () => {
  // Fails once only; later calls load the library again. The reason is a plain string and not an
  // Error, hence toBe below.
  library.mockRejectedValueOnce(new Error('not found'));
  const packing = packFolder(folder(at('a/b', 'text')), await scratchFile(), {
    isCancelled: () => false,
    onPercent: () => {},
  });
  await expect(packing).rejects.toBe(NOT_STARTED);
});
