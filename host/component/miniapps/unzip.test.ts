import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, sep } from 'node:path';
import JSZip from 'jszip';
import { afterAll, expect, test } from 'vitest';
import { unzipToDir } from './unzip';

const root = mkdtempSync(join(tmpdir(), 'unzip-'));
afterAll(() => rmSync(root, { recursive: true }));

let count = 0;

/** JSZip cleans names that lead out, so they are written over ones of the same length. */
async function unpack(files: Record<string, string>, names: Record<string, string> = {}) {
  const archive = new JSZip();
  for (const [name, content] of Object.entries(files)) {
    archive.file(name, content, { createFolders: false });
  }
  let bytes = (await archive.generateAsync({ type: 'nodebuffer' })).toString('latin1');
  for (const [from, to] of Object.entries(names)) bytes = bytes.replaceAll(from, to);
  count += 1;
  const zip = join(root, `${count}.zip`);
  writeFileSync(zip, bytes, 'latin1');
  const folder = join(root, `${count}`, 'app') + sep;
  await unzipToDir(zip, folder);
  return folder;
}

test('files land in their folders, over those of an earlier archive', async () => {
  const folder = await unpack(
    { 'a/b/c.txt': '1', 'a/X.txt': '2', 'd.txt': '3' },
    { 'a/X': 'a\\X' },
  );
  expect(readFileSync(join(folder, 'a/b/c.txt'), 'utf8')).toBe('1');
  expect(readFileSync(join(folder, 'a/X.txt'), 'utf8')).toBe('2');
  const zip = join(root, 'second.zip');
  const second = new JSZip().file('d.txt', 'new');
  writeFileSync(zip, await second.generateAsync({ type: 'nodebuffer' }));
  await unzipToDir(zip, folder);
  expect(readFileSync(join(folder, 'd.txt'), 'utf8')).toBe('new');
});

test('Chinese names are read as they were meant, whoever packed them', async () => {
  const written = Buffer.from('cdbcc6ac', 'hex').toString('latin1');
  const unsaid = Buffer.from('名字').toString('latin1');
  const names = { XXXX: written, YYYYYY: unsaid };
  const folder = await unpack({ 'XXXX.txt': '1', 'YYYYYY.txt': '2', '图标.txt': '3' }, names);
  expect(readdirSync(folder).sort()).toEqual(['图片.txt', '名字.txt', '图标.txt'].sort());
});

test.each([
  ['XXXx.txt', '../x.txt'],
  ['XXXx.txt', '..\\x.txt'],
  ['a/XX/XX/x.txt', 'a/../../x.txt'],
  ['XXXXXXXXx.txt', '../app2/x.txt'],
  ['XXX', '../'],
])('an entry is refused that leads out: %s as %s', async (from, to) => {
  const unpacked = unpack({ 'first.txt': '1', [from]: '2' }, { [from]: to });
  await expect(unpacked).rejects.toThrow(`unsafe filename:${to.replaceAll('\\', '/')}`);
  expect(readdirSync(join(root, `${count}`))).toEqual(['app']);
});

test('an archive that says it holds more than a disk can spare is refused before', async () => {
  const archive = new JSZip().file('a', 'x'.repeat(1000));
  const bytes = await archive.generateAsync({ type: 'nodebuffer', compression: 'DEFLATE' });
  // Its size when unpacked, in the archive's list.
  const entry = bytes.lastIndexOf(Buffer.from('PK\x01\x02', 'latin1'));
  bytes.writeUInt32LE(2 ** 31, entry + 24);
  const zip = join(root, 'bomb.zip');
  writeFileSync(zip, bytes);
  await expect(unzipToDir(zip, join(root, 'bomb') + sep)).rejects.toThrow('too large:a');
});

test('one that says too little is stopped where it goes on', async () => {
  const archive = new JSZip().file('a', 'x'.repeat(50_000_000));
  const bytes = await archive.generateAsync({ type: 'nodebuffer', compression: 'DEFLATE' });
  const entry = bytes.lastIndexOf(Buffer.from('PK\x01\x02', 'latin1'));
  bytes.writeUInt32LE(10, entry + 24);
  const zip = join(root, 'liar.zip');
  writeFileSync(zip, bytes);
  const folder = join(root, 'liar') + sep;
  await expect(unzipToDir(zip, folder)).rejects.toThrow('larger than 10 bytes');
  expect(readdirSync(folder)).toEqual([]);
});

test('the host goes on while thousands of files are unpacked', async () => {
  const archive = new JSZip();
  for (let at = 0; at < 10_000; at += 1) archive.file(`f${at % 100}/${at}.txt`, `${at}`);
  const zip = join(root, 'many.zip');
  writeFileSync(zip, await archive.generateAsync({ type: 'nodebuffer' }));
  let beats = 0;
  const beat = setInterval(() => {
    beats += 1;
  }, 1);
  const folder = join(root, 'many') + sep;
  await unzipToDir(zip, folder).finally(() => clearInterval(beat));
  expect(readdirSync(folder, { recursive: true })).toHaveLength(10_100);
  expect(beats).toBeGreaterThan(10);
});
