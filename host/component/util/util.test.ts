/*
 * Checks date patterns, address parameters, unpacking and picture copying against real files,
 * archives and a local web server. The temporary folders are shared by the tests: `folder` takes
 * what may be written, while `outside` has to stay empty because links point to it. The server
 * starts before the tests, and its address is known only then.
 */
import {
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { clipboard } from 'electron';
import JSZip from 'jszip';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { getParamsByHash } from './address';
import { copyImg } from './copy-img';
import { dateFormat } from './date-format';
import { unzip } from './unzip';

const folder = mkdtempSync(join(tmpdir(), 'pellin-util-'));
const outside = mkdtempSync(join(tmpdir(), 'pellin-outside-'));

test.each([
  ['yyyyMMddhhmmss', '20240102120405'],
  ['yy-M-d h', '24-1-2 2'],
  [undefined, '2024-01-02 12:04:05'],
])('a date as %s', (pattern, text) => {
  // Months count from 0 in this constructor, so 0 is January.
  expect(dateFormat(pattern, new Date(2024, 0, 2, 12, 4, 5))).toBe(text);
});

test.each([
  ['https://a.example/?fid=1#x#fid=7&path=%2Ftmp%2Fa+b', { fid: '7', path: '/tmp/a b' }],
  ['https://a.example/?fid=1', { 'https://a.example/?fid': '1' }],
  ['#a=1&a=2', { a: '2' }],
])('the parameters of %s', (address, params) => {
  // Only the part behind the last "#" counts, "+" becomes a space, and of a repeated name the last
  // value wins. Without a "#" the whole address is split at its "=".
  expect(getParamsByHash(address)).toEqual(params);
});

/**
 * File type and permissions in one number: 0o120000 marks a symbolic link, where the default
 * 0o100644 below marks a regular file.
 */
const LINK = 0o120777;
/** Systems that an archive can say it was made on. */
const [UNIX, VMS] = [3, 2];

async function zip(name: string, permissions = 0o100644, system = UNIX): Promise<string> {
  // The entry's content is the path of `outside`, which becomes the target when the entry is
  // unpacked as a link.
  const archive = new JSZip().file(name, outside, { unixPermissions: permissions });
  const bytes = await archive.generateAsync({ type: 'nodebuffer', platform: 'UNIX' });
  // "PK\x01\x02" begins the entry's record in the central directory, and the byte at offset 5
  // names the system that made it.
  bytes[bytes.indexOf('PK\x01\x02') + 5] = system;
  const path = join(mkdtempSync(join(folder, 'zip-')), 'a.zip');
  writeFileSync(path, bytes);
  return path;
}

test('an archive is unpacked into its folder', async () => {
  await unzip(await zip('sub/报告.txt'), folder);
  expect(existsSync(join(folder, 'sub/报告.txt'))).toBe(true);
});

test('an archive without a folder to go to stays packed', async () => {
  await expect(unzip(await zip('stray.txt'), '')).rejects.toThrow('no folder');
});

test.each<[name: string, permissions?: number, system?: number]>([
  ['../evil'],
  ['/tmp/evil'],
  ['a/../../evil'],
  ['link', LINK],
  // The listing of such an archive doesn't say that it is a link.
  ['link', LINK, VMS],
])('an archive with %s is refused whole', async (name, permissions, system) => {
  const archive = await zip(name, permissions, system);
  // Bad names fail on the listing, before anything is unpacked. Links are found only after
  // unpacking into the side folder.
  await expect(unzip(archive, folder)).rejects.toThrow(/leads out|links/);
  // `existsSync` follows links and `outside` exists, so a link that had been moved into place
  // would show up here.
  expect(existsSync(join(folder, name))).toBe(false);
});

test('an archive writes through no link that is there already', async () => {
  const target = mkdtempSync(join(folder, 'linked-'));
  symlinkSync(outside, join(target, 'sub'));
  // The link stands where the archive needs a folder, so unpacking stops before any file is moved.
  await expect(unzip(await zip('sub/a.txt'), target)).rejects.toThrow('is a link');
  symlinkSync(join(outside, 'b.txt'), join(target, 'b.txt'));
  await unzip(await zip('b.txt'), target);
  expect(readdirSync(outside)).toEqual([]);
  // The side folders must be gone too, after the refused archive as well as after the accepted
  // one.
  expect(readdirSync(target).sort()).toEqual(['b.txt', 'sub']);
});

const picture = readFileSync(join(import.meta.dirname, '../../assets/Badge_1.png'));
/** `/hop/N` redirects N times to the picture. */
const server = createServer(({ url = '' }, response) => {
  // `/hop/5` redirects five times, down to `/hop/0`, which serves the picture. So five redirects
  // must be followed and a sixth must not.
  const left = Number(url.match(/^\/hop\/(\d+)/)?.[1] ?? 0);
  if (url === '/file') response.writeHead(302, { location: 'file:///etc/passwd' }).end();
  else if (left) response.writeHead(302, { location: `/hop/${left - 1}` }).end();
  else response.end(picture);
});
let origin: string;
beforeAll(async () => {
  // Port 0 lets the system choose a free one, which can be read only once the server listens.
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => server.close());

test.each([
  ['/a.png#img.png', true],
  ['/hop/5', true],
  ['/hop/6', false],
  ['/file', false],
])('the picture at %s is copied: %s', async (path, isCopied) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // Otherwise a picture left by an earlier case could pass for this one's.
  clipboard.clear();
  expect(await copyImg(origin + path)).toBe(isCopied);
  expect(clipboard.readImage().isEmpty()).toBe(!isCopied);
});

test('a picture on disk is copied by its address, and by nothing else', async () => {
  const path = join(folder, 'a b.png');
  writeFileSync(path, picture);
  expect(await copyImg(`file://${path.replaceAll(' ', '%20')}#img.png`)).toBe(true);
  expect(await copyImg(`file:${path}`)).toBe(true);
  expect(await copyImg(path)).toBe(false);
  expect(await copyImg(`file://${path}x`)).toBe(false);
});

test.each([
  ['100%.png', '100%.png#img.png'],
  ['a#1.png', 'a%231.png#img.png'],
])('a picture named %s is copied', async (name, written) => {
  // A lone "%" is no valid escape and must still be found as written, while a "#" in the name has
  // to be written as "%23" to stay out of the fragment.
  writeFileSync(join(folder, name), picture);
  expect(await copyImg(`file://${folder}/${written}`)).toBe(true);
});
