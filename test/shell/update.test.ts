/*
 * Follows an update from the menu to the refused installation, then a connector whose package is
 * refused, and a page that notices it is older than its modules. A local HTTP server plays the
 * download site and keeps its half-sent responses in waiting, so that a test can look at the
 * progress before it ends the download. The tests on the shared client lean on their order, as the
 * download record and the open dialogs carry over; the last one opens a page of its own.
 */
import { once } from 'node:events';
import { rmSync, writeFileSync } from 'node:fs';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../server/index';
import type { Client } from '../tools/launch';
import { startLoggedIn } from '../tools/login-screen';
import { openInBrowser, rowOf } from '../tools/opened';

const FEED = 'fed/web_liveupdate/mac6.json';

/** Enough to show its progress. */
const half = Buffer.alloc(500_000);
/** Sends half of a package, and the rest when the test says so. */
const waiting: ServerResponse[] = [];
/**
 * Announces 1,000,000 bytes but writes 500,000, so the download stands at 50% until the response
 * is ended.
 */
const site = createServer((_request, response) => {
  response.writeHead(200, {
    'Content-Length': 2 * half.length,
    'Content-Disposition': 'attachment; filename="Pellin-9.0.0.zip"',
  });
  response.write(half);
  waiting.push(response);
});

let server: RunningServer;
let client: Client;
let page: Page;

beforeAll(async () => {
  // Port 0 lets the system pick a free one, which site.address() can tell only after 'listening'.
  site.listen(0, '127.0.0.1');
  await once(site, 'listening');
  server = await startServer();
  const [app] = [...server.world.apps.values()].filter(({ pinned }) => pinned);
  if (!app) throw new Error('The sample organisation has no pinned app');
  server.world.apps.set('connected', { ...app, id: 'connected', name: 'Lintra 文档' });
  ({ client, page } = await startLoggedIn(server));
});

afterAll(async () => {
  await client.close();
  await server.close();
  // Ends connections that are still open, which could keep the site from closing.
  site.closeAllConnections();
  site.close();
});

async function choose(item: string): Promise<void> {
  await page.locator('.panel-frame-bom .nav-item').last().click();
  await page.getByRole('menuitem', { name: item }).click();
}
const dialog = (title: string) => page.getByRole('dialog', { name: title, exact: true });
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

test('who asks for updates is told when there is none', async () => {
  await choose('检查更新');
  await dialog('操作提示').getByText('当前已经是最新版本了（6.13.6）。').waitFor();
  await press('我知道了');
});

test('an update is offered, downloaded, and refused with the reason when nobody has signed it', async () => {
  // Answers the feed with a newer version. It has '&path=/etc' appended, yet the file is expected
  // in Downloads as Pellin-9.0.0.zip, the name from Content-Disposition.
  server.answerOnce(FEED, {
    client_ver: '9.0.0&path=/etc',
    homepage: `http://127.0.0.1:${(site.address() as AddressInfo).port}/package`,
    description: '1. Faster <b>start</b>',
  });
  await choose('检查更新');
  await dialog('升级提示').getByText('1. Faster <b>start</b>').waitFor();
  await press('下载升级');
  await expect.poll(() => waiting.length).toBe(1);

  await choose('偏好设置');
  await press('下载记录');
  const list = dialog('下载记录');
  await list.getByText('下载中(50%)...').waitFor();
  waiting.pop()?.end(half);
  await list.getByText('打开文件夹').waitFor();
  expect(await list.locator('.download-file small').textContent()).toMatch(
    /Downloads\/Pellin-9\.0\.0\.zip$/,
  );

  await press('立即安装');
  await dialog('操作提示').getByText('安装失败：安装包没有有效的签名').waitFor();
  await press('以后再说');
});

test('a file that has gone is found out when it is opened, and its record can go too', async () => {
  const list = dialog('下载记录');
  // Removes the downloaded file with its folder. The list is still open from the test before and
  // is expected to notice at the click.
  rmSync(join(client.home, 'Downloads'), { recursive: true });
  await list.getByText('打开文件夹').click();
  await page.getByText('已被删除或移动位置，无法打开').waitFor();
  await list.getByText('文件已被移动或删除').waitFor();
  await list.getByText('删除记录').click();
  await list.getByText('暂无下载记录').waitFor();
});

test('an app that needs the connector has it installed first, and says why that failed', async () => {
  // Two dialogs are open from the tests before: the download records and the preferences from
  // which they were opened.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  const path = join(client.home, 'lintra.pkg');
  writeFileSync(path, 'not ours');
  // Enters the file as already downloaded; the size 8 is the length of 'not ours'. The path goes
  // in as an argument, because the function runs in the page.
  await page.evaluate(
    (path) =>
      window.__zxMainStore__?.action.file.addDownloadFileInfo('lintra_mac_latest', {
        path,
        size: 8,
      }),
    path,
  );
  await page.locator('[data-appid=connected]').click();
  const connector = dialog('Pellin插件管理');
  await connector.getByRole('button', { name: '安装', exact: true }).click();
  await connector.getByRole('button', { name: '安装失败，请重试' }).waitFor();
  await connector.getByText('安装包没有有效的签名').waitFor();
});

test('a page under which the client was updated says so, and is loaded anew with what was written', async () => {
  const opened = await openInBrowser();
  const { page } = opened;
  await rowOf(page, '李四').click();
  const editor = page.locator('.msg-rich-text-inner');
  await editor.fill('on my way');
  // Simulates an update: the module's file now belongs to another build than the page.
  await page.route('**/contacts.min.js?*', async (route) => {
    // Fetches the real module and changes just the build it names. If the pattern matched nothing,
    // the body would stay as it was and no dialog would be provoked.
    const response = await route.fetch();
    const body = (await response.text()).replace(
      /admit\?\.\("\w+"\)/,
      'admit?.("00000000000000000000")',
    );
    await route.fulfill({ response, body });
  });
  await page.getByRole('button', { name: '通讯录' }).click();
  await page.getByRole('dialog').getByText('客户端已更新').waitFor();
  // Taken off before the reload, or the new page would get the altered module too.
  await page.unroute('**/contacts.min.js?*');
  // The wait for the load starts before the click, so a quick one can't be missed.
  await Promise.all([
    page.waitForEvent('load'),
    page.getByRole('button', { name: '重新加载' }).click(),
  ]);
  await rowOf(page, '李四').click();
  await expect.poll(() => editor.textContent()).toBe('on my way');
  await opened.close();
});
