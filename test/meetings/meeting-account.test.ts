/*
 * Walks through the dialog for outside meetings as a Windows user sees it: log in, look at the
 * account, copy the password, go back and join. One server and one logged-in client are set up
 * beforehand. The page's own event opens the dialog.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../server/index';
import type { Client } from '../tools/launch';
import { startLoggedIn } from '../tools/login-screen';

let server: RunningServer;
let client: Client;
let page: Page;

beforeAll(async () => {
  server = await startServer();
  ({ client, page } = await startLoggedIn(server, { system: 'windows 10.0.19045' }));
});
afterAll(async () => {
  await client?.close();
  await server.close();
});

test('on Windows the user finds his account for outside meetings, and copies it', async () => {
  // The sample organisation has no app for outside meetings, so another of its apps takes the place
  // of that.
  await page.locator('[data-appid^="2"]').first().waitFor({ state: 'attached' });
  // The id is set before the event that opens the dialog, so that the dialog can find it. It comes
  // from the first app whose id begins with 2.
  await page.evaluate(() => {
    window.__zxZoomAppId = document.querySelector<HTMLElement>('[data-appid^="2"]')?.dataset.appid;
    window.__mainEvent__?.emit('setZoomModalVisible', true);
  });
  const dialog = page.getByRole('dialog', { name: '视频会议' });
  await dialog.getByRole('button', { name: '登录' }).click();
  const password = dialog.locator('p', { hasText: '密码：' });
  // The password is shown as asterisks and nothing else, though it can be copied.
  await password.getByText(/^\*+$/).waitFor();
  await password.getByRole('button', { name: '复制' }).click();
  await page.getByText('已复制到剪切板。').waitFor();
  await dialog.getByRole('button', { name: '返回' }).click();
  await dialog.getByRole('button', { name: '加入会议' }).click();
  await dialog.waitFor({ state: 'detached' });
  // Joining closes the dialog; an error message would show that it failed.
  expect(await page.locator('.message-notice-error').count()).toBe(0);
});
