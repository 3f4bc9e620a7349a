/*
 * Tests `Site` over real HTTP, with a temporary folder that holds an app's pages and, next to
 * them, files that it must not reach. One site serves most tests through `get`; tests that need a
 * chosen file, an end or a developer's server open another. They cover what is served, what is
 * refused and how addresses are turned into outside ones.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join, sep } from 'node:path';
import { text } from 'node:stream/consumers';
import { pathToFileURL } from 'node:url';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Site } from './page-server';

const root = mkdtempSync(join(tmpdir(), 'pages-'));
let site: Site;
let shell: string;

beforeAll(async () => {
  mkdirSync(join(root, 'app', 'img'), { recursive: true });
  // The name begins with that of the app's folder, so comparing paths as mere strings would take
  // it for a part of `app`.
  mkdirSync(join(root, 'app-of-others'));
  for (const [path, content] of Object.entries({
    'app/page.html': 'page',
    'app/img/图 1.png': 'picture',
    'app-of-others/page.html': 'secret',
    'secret.txt': 'secret',
    'shell.html': 'shell',
  })) {
    writeFileSync(join(root, path), content);
  }
  // Both links lie inside the app's folder but lead out of it; only following them shows that.
  symlinkSync(join(root, 'secret.txt'), join(root, 'app', 'link.txt'));
  symlinkSync(root, join(root, 'app', 'up'));
  site = await Site.open(join(root, 'app') + sep);
  shell = new URL(site.lend('shell.html', join(root, 'shell.html'))).pathname;
});

afterAll(() => rmSync(root, { recursive: true }));

/** Sends the path as it is: `fetch` would tidy it up. */
function get(path: string, headers: Record<string, string> = {}, from = site) {
  const { port, host } = new URL(from.address);
  return new Promise<{ status?: number; type?: string; body: string }>((resolve, reject) => {
    // Connects to the machine itself and names the site only in the `host` header, so the random
    // name needs no lookup. Headers given by a test come later and can replace it.
    const options = { host: '127.0.0.1', port, path, headers: { host, ...headers } };
    request(options, async (response) => {
      const { statusCode: status, headers } = response;
      resolve({ status, type: headers['content-type'], body: await text(response) });
    })
      .on('error', reject)
      .end();
  });
}

test('a window gets its pages, and what we lend it', async () => {
  expect(await get('/page.html?a=1')).toEqual({ status: 200, type: 'text/html', body: 'page' });
  expect(await get('/img/%E5%9B%BE%201.png')).toMatchObject({ type: 'image/png', body: 'picture' });
  expect(await get(shell, { 'sec-fetch-dest': 'document' })).toMatchObject({ body: 'shell' });
});

// The file has 4 bytes, 0 to 3. An end of 99 is cut to 3, and `-3` means the last three, from 4 -
// 3 = 1. A start at 4 leaves nothing, and several parts or another unit don't match, so these get
// the whole file with 200.
test.each([
  ['bytes=0-', 206, 'page'],
  ['bytes=1-2', 206, 'ag'],
  ['bytes=2-99', 206, 'ge'],
  ['bytes=-3', 206, 'age'],
  ['bytes=4-', 200, 'page'],
  ['bytes=0-1,3-3', 200, 'page'],
  ['lines=1-2', 200, 'page'],
])(
  'who skips within a recording gets the part that he asks for: %s',
  async (range, status, body) => {
    expect(await get('/page.html', { range })).toMatchObject({ status, body });
  },
);

test('a picture that the app has by its path shows in its pages, and in other windows', async () => {
  const chosen = join(root, '图 100%#1.png');
  writeFileSync(chosen, 'chosen');
  const findHanded = (path: string) => (path === chosen ? path : undefined);
  const other = await Site.open(join(root, 'app') + sep, findHanded);
  // `encodeURI` turns the percent sign into %25 but leaves "#", which would begin a fragment.
  const address = encodeURI(chosen).replace('#', '%23');
  expect(await get(address, {}, other)).toMatchObject({ type: 'image/png', body: 'chosen' });
  // This site was opened without a finder, so the whole path is only looked up below its own
  // folder.
  expect(await get(address)).toMatchObject({ status: 404 });

  const outside = (path: string) => pathToFileURL(path).href;
  const picture = join(root, 'app/img/图 1.png');
  // Files are found by whole path or by address on the site, with the query ignored. Addresses of
  // other servers stay, and one without a protocol gets the site's `http:`. What is refused or not
  // found becomes empty.
  for (const [inside, expected] of [
    [chosen, outside(chosen)],
    [other.address + address.slice(1), outside(chosen)],
    ['img/图 1.png', outside(picture)],
    [`${other.address}img/%E5%9B%BE%201.png?2`, outside(picture)],
    ['https://a.example/b.png', 'https://a.example/b.png'],
    ['data:image/png;base64,AA==', 'data:image/png;base64,AA=='],
    ['//a.example/b.png', 'http://a.example/b.png'],
    ['file://a.example/share/b.png', ''],
    ['../secret.txt', ''],
  ] as const) {
    expect(await other.addressOutside(inside)).toBe(expected);
  }
});

// Ways out by dots, encoded or not, by backslashes, whole paths and links; then names with a null
// character or a colon, a broken escape, and folders instead of files. `constructor` would be
// found if the lent files were kept in a plain object instead of a `Map`.
test.each([
  '/../secret.txt',
  '/%2e%2e/secret.txt',
  '/..%2fsecret.txt',
  '/..%5csecret.txt',
  '/img/..\\..\\secret.txt',
  '/../app-of-others/page.html',
  '//secret.txt',
  `/${root}/secret.txt`,
  '/link.txt',
  '/up/secret.txt',
  '/page.html%00.png',
  '/page.html:stream',
  '/%',
  '/img',
  '/',
  '/.host/constructor',
  '/.host/../secret.txt',
])('nothing else of the disk: %s', async (path) => {
  expect(await get(path)).toMatchObject({ status: 404, body: '' });
});

// The first test gets the same page, so the one changed header alone causes each refusal.
test.each<[string, string, Record<string, string>]>([
  ['by another name', '/page.html', { host: '127.0.0.1' }],
  ['from another origin', '/page.html', { origin: 'https://a.example' }],
  ['from a page of another site', '/page.html', { 'sec-fetch-site': 'cross-site' }],
  ['outside of the frame', '/page.html', { 'sec-fetch-dest': 'document' }],
])('nobody else gets them: %s', async (_how, path, headers) => {
  expect(await get(path, headers)).toMatchObject({ status: 403, body: '' });
});

test('with its window a site ends, and windows have nothing in common', async () => {
  const other = await Site.open(join(root, 'app-of-others') + sep);
  // All sites share one port, so the host names have to differ for the origins to differ.
  expect(new URL(other.address).hostname).not.toBe(new URL(site.address).hostname);
  expect(await get('/page.html', {}, other)).toMatchObject({ body: 'secret' });
  expect(await get(shell, {}, other)).toMatchObject({ status: 404 });
  other.close();
  // 403 instead of 404: the host is no longer known, so no file is even looked for.
  expect(await get('/page.html', {}, other)).toMatchObject({ status: 403 });
});

test("a developer's own server answers in place of the folder", async () => {
  // Echoes the host and path it was asked for, which shows that the host is replaced by its own
  // while path and query arrive unchanged. The unusual status and type show that both are passed
  // back.
  const developer = createServer(({ url, headers }, response) =>
    response.writeHead(201, { 'Content-Type': 'text/x' }).end(`${headers.host}${url}`),
  );
  await new Promise<void>((resolve) => developer.listen(0, '127.0.0.1', resolve));
  const host = `127.0.0.1:${(developer.address() as AddressInfo).port}`;
  const other = await Site.open(`http://${host}/`);
  expect(await get('/@x/a.js?b', {}, other)).toEqual({
    status: 201,
    type: 'text/x',
    body: `${host}/@x/a.js?b`,
  });
  await new Promise((resolve) => developer.close(resolve));
  expect(await get('/a.js', {}, other)).toMatchObject({ status: 502 });
});
