/*
 * Gives the client broken and hostile mini-app packages, manifests and links, and checks that a
 * bad one ends in a message, leaves no stray file and opens no app. `openApp` puts a package on
 * the test server, prepares the server's description of it and opens a link to it from the main
 * page. What follows is read from the app's window, from the client's home folder or from the
 * dialogs that the client has asked.
 */
import { readdirSync } from 'node:fs';
import JSZip from 'jszip';
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import type { RunningServer } from '../server/index';
import type { Client } from './launch';
import { openClient } from './opened';

let server: RunningServer;
let client: Client;
let page: Page;

beforeAll(async () => {
  const opened = await openClient();
  ({ server, client, page } = opened);
  // Vitest runs a function returned from here once all tests are done.
  return opened.close;
});

type Files = Record<string, string>;

async function addPackage(files: Files) {
  const zip = new JSZip();
  for (const [name, content] of Object.entries(files)) {
    // Keeps each name just as written, and adds no entries for the folders in a path such as
    // "../../stray.txt".
    zip.file(name, content, { createFolders: false });
  }
  const content = await zip.generateAsync({ type: 'nodebuffer' });
  return server.world.files.addMade(
    server.world.files.newId(),
    'a.zip',
    'application/zip',
    content,
  );
}

let apps = 0;

/** Opens an app with these files by a link, as any page can. */
async function openApp(files: Files, described: object = {}): Promise<Page> {
  const { fid, md5 } = await addPackage(files);
  // `described` replaces outer values only: with an `md5` of "0", the inner config still holds the
  // true one.
  const datas = { name: 'Guest', package_fid: fid, md5, public_package_config: { fid, md5 } };
  server.answerOnce('im/worktable/getAppInfo', { datas: { ...datas, ...described } });
  // A new number makes each opening a new app, such as "guest2" after "guest1", which finds
  // nothing left by an earlier one.
  apps += 1;
  await page.evaluate((id) => window.open(`zelvox://umapp?app_id=guest${id}`), apps);
  return client.page('.localhost:');
}

async function close(shell: Page): Promise<void> {
  // The wait starts before the click, or the event could pass unheard.
  const closed = shell.waitForEvent('close');
  await shell.getByTitle('关闭', { exact: true }).click();
  await closed;
}

const files = () => readdirSync(client.home, { recursive: true }).map(String);

const manifest = JSON.stringify({ pages: [{ route: 'a' }] });

test.each<[string, Files, object, string]>([
  [
    'leads out of its folder',
    { 'app.json': manifest, '../../../../../stray.txt': '' },
    {},
    '解压缩错误',
  ],
  ['leads out of it the other way', { '..\\..\\stray.txt': '' }, {}, '解压缩错误'],
  ['is another one than the server said', { 'app.json': manifest }, { md5: '0' }, '网络错误(1)'],
  ['has a name that is a path', {}, { package_fid: '../../stray' }, '小程序包信息异常'],
  ['has no manifest', { 'stray.json': '' }, {}, '数据解析错误'],
])('a package that %s opens nothing and says so', async (_what, content, described, words) => {
  const shell = await openApp(content, described);
  await shell.getByText(words).waitFor();
  await close(shell);
  // Files in the app's own folder don't count: the `stray.json` of the last package may well be
  // unpacked there.
  expect(files().filter((name) => name.includes('stray') && !name.includes('html/guest'))).toEqual(
    [],
  );
});

test('a manifest may hold anything', async () => {
  const wrong = {
    pages: [
      null,
      7,
      { route: {}, window: 'a' },
      { route: 'a', window: { navigationBarTitleText: [] } },
    ],
    entryPagePath: 5,
    tabBar: { list: 'tabs' },
    window: { defaultWidth: 'wide', defaultHeight: -1e9 },
    feedback: 3,
  };
  const shell = await openApp({
    'app.json': JSON.stringify(wrong),
    'page.html': '<p>Here I am',
  });
  await shell.frameLocator('iframe').getByText('Here I am').waitFor();
  await close(shell);
});

test.each([
  'app_id=../..',
  'app_id=..',
  'app_id=a%00b',
  'app_id=C:',
  'app_id=one&app_id=two',
  'app_id=a&version_type=../../..',
])('a link with %s opens nothing', async (query) => {
  const before = (await client.asked()).length;
  await page.evaluate((words) => window.open(`zelvox://umapp?${words}`), query);
  // Earlier cases have left dialogs with the same message, so it is the count that shows a new
  // one.
  await expect.poll(async () => (await client.asked()).length).toBe(before + 1);
  expect((await client.asked()).at(-1)?.options).toMatchObject({
    message: expect.stringContaining('参数错误'),
  });
  await client.answer(0);
  expect((await client.windows()).filter(({ url }) => url.includes('.localhost:'))).toEqual([]);
});
