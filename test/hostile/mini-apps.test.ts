import { readdirSync } from 'node:fs';
import JSZip from 'jszip';
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import type { RunningServer } from '../../server/index';
import { clickToClose } from '../tools/closing';
import type { Client } from '../tools/launch';
import { openClient } from '../tools/opened';

let server: RunningServer;
let client: Client;
let page: Page;

beforeAll(async () => {
  const opened = await openClient();
  ({ server, client, page } = opened);
  return opened.close;
});

type Files = Record<string, string>;

async function addPackage(files: Files) {
  const zip = new JSZip();
  for (const [name, content] of Object.entries(files)) {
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
async function openApp(files: Files): Promise<Page> {
  const { fid, md5 } = await addPackage(files);
  const datas = { name: 'Guest', package_fid: fid, md5, public_package_config: { fid, md5 } };
  server.answerOnce('im/worktable/getAppInfo', { datas });
  apps += 1;
  await page.evaluate((id) => window.open(`zelvox://umapp?app_id=guest${id}`), apps);
  return client.page('.localhost:');
}

async function close(shell: Page): Promise<void> {
  await clickToClose(shell.getByTitle('关闭', { exact: true }));
}

/** Everything that the client has on the disk. */
const files = () => readdirSync(client.home, { recursive: true }).map(String);

const manifest = JSON.stringify({ pages: [{ route: 'a' }] });

test.each(['../../../../../stray.txt', '..\\..\\stray.txt'])(
  'a package with a file %s leaves nothing anywhere',
  async (name) => {
    const shell = await openApp({ 'app.json': manifest, [name]: 'Here I am' });
    await shell.getByText('解压缩错误').waitFor();
    await close(shell);
    expect(files().filter((path) => path.includes('stray'))).toEqual([]);
  },
);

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
  await expect.poll(async () => (await client.asked()).length).toBe(before + 1);
  expect((await client.asked()).at(-1)?.options).toMatchObject({
    message: expect.stringContaining('参数错误'),
  });
  await client.answer(0);
  expect((await client.windows()).filter(({ url }) => url.includes('.localhost:'))).toEqual([]);
});

test('links without end open one window at a time', async () => {
  const { fid, md5 } = await addPackage({ 'app.json': manifest, 'page.html': '<p>Here I am' });
  const datas = { name: 'Guest', package_fid: fid, md5, public_package_config: { fid, md5 } };
  server.answerOnce('im/worktable/getAppInfo', { datas });
  const links = Array.from({ length: 40 }, (_, at) => `zelvox://umapp?app_id=many${at}`);
  await Promise.all(links.map((link) => client.openUrl(link)));
  const shell = await client.page('.localhost:');
  await shell.frameLocator('iframe').getByText('Here I am').waitFor();
  const windows = (await client.windows()).filter(({ url }) => url.includes('.localhost:'));
  expect(windows).toHaveLength(1);
  await close(shell);
});

const FLOOD = `<script>
  const request = { handlerName: 'biz.util.setStorage', data: { key: 'a', data: 'b' }, callbackId: 'c' };
  const text = 'wvjbscheme://return/_fetchQueue/' + JSON.stringify(request);
  onShow = () => { for (;;) parent.MiniAppBridge.postMessages(text); };
</script>`;

test('a message is written and sent while an app floods the client without end', async () => {
  await page.locator('.im-session-list').getByTitle('李四', { exact: true }).click();
  await openApp({ 'app.json': manifest, 'page.html': FLOOD });
  await expect.poll(() => files().filter((path) => path.endsWith('storage/a'))).toHaveLength(1);
  const sent = server.next('10000');
  // Typed slowly, so that the app's requests have time to pile up.
  const composer = page.getByRole('textbox', { name: '消息输入框' });
  await composer.pressSequentially('Still here', { delay: 200 });
  await page.keyboard.press('Enter');
  expect(JSON.stringify((await sent).data)).toContain('Still here');
});
