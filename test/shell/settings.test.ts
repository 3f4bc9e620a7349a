/*
 * Drives the client's settings through its menus and dialogs and checks choices where they take
 * effect: in the page's styles, the client's list of shortcuts, IndexedDB or the next login. The
 * tests share one client and one page, so they close their dialogs and put back the language and
 * the storage for the next one. choose and close both wait for the dialog, since the following
 * step looks for it or needs it gone. The password test comes last, because the sample password no
 * longer logs in after it.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { SAMPLE } from '../../server/index';
import type { Client } from '../tools/launch';
import { typePassword, untilLoggedIn } from '../tools/login-screen';
import { openClient } from '../tools/opened';

const NEW_PASSWORD = 'Brand-new 1';

let client: Client;
let page: Page;

beforeAll(async () => {
  const opened = await openClient();
  ({ client, page } = opened);
  // Vitest runs a function returned from beforeAll once the tests of the file are over, so no
  // afterAll is needed.
  return opened.close;
});

const entry = () => page.locator('.panel-frame-bom .nav-item').last();
const dialog = () => page.getByRole('dialog');

async function choose(item: string): Promise<void> {
  await entry().click();
  await page.getByRole('menuitem', { name: item, exact: true }).click();
  await dialog().waitFor();
}

async function close(): Promise<void> {
  await page.keyboard.press('Escape');
  await dialog().waitFor({ state: 'detached' });
}

/**
 * Asks the media query instead of looking for a class, so it sees the mode that the page's styles
 * get.
 */
const isDark = () => page.evaluate(() => matchMedia('(prefers-color-scheme: dark)').matches);
const navColour = () =>
  page.locator('.panel-frame-nav').evaluate((nav) => getComputedStyle(nav).backgroundColor);

test('theme and mode change at once, and hold after a reload', async () => {
  await choose('偏好设置');
  await page.getByLabel('浅色模式').check();
  await expect.poll(isDark).toBe(false);
  const before = await navColour();
  await page.getByRole('button', { name: '幻蓝' }).click();
  // Read once, without polling: the colour has to be new as soon as the click is done.
  expect(await navColour()).not.toBe(before);
  await page.getByLabel('深色模式').check();
  await expect.poll(isDark).toBe(true);
  await close();

  await page.reload();
  await untilLoggedIn(page);
  expect(await page.evaluate(() => document.body.className)).toContain('theme-phantom-blue');
  await expect.poll(isDark).toBe(true);
});

test('a shortcut is what the user presses; keys that are taken are refused', async () => {
  await choose('偏好设置');
  const field = page.getByRole('textbox', { name: '显隐主面板' });
  await field.focus();
  await page.keyboard.press('Control+Shift+K');
  await page.keyboard.press('Tab');
  await expect.poll(() => client.shortcuts()).toContain('Control+Shift+K');

  // Takes the keys beforehand, so that the field must refuse them. It ends up empty, while the
  // client still lists Control+Shift+K from before.
  await client.takeShortcut('Control+Shift+L');
  await field.focus();
  await page.keyboard.press('Control+Shift+L');
  await page.keyboard.press('Tab');
  await page.getByText('设置显隐主面板失败！').waitFor();
  expect(await field.inputValue()).toBe('');
  expect(await client.shortcuts()).toContain('Control+Shift+K');
  await close();
});

test('the zoom follows the choice and the keys of the menu, which also opens the preferences', async () => {
  await client.clickMenu('Pellin', '偏好设置');
  const zoom = dialog().getByRole('button', { name: '窗口缩放' });
  await zoom.click();
  await page.getByRole('menuitem', { name: '125%' }).click();
  await expect.poll(() => zoom.textContent()).toBe('125%');
  await client.clickMenu('窗口', '内容复原');
  await expect.poll(() => zoom.textContent()).toBe('100%（默认）');
  // The menu item that opened the dialog closes it when it is chosen again.
  await client.clickMenu('Pellin', '偏好设置');
  await dialog().waitFor({ state: 'detached' });
});

test('the search that the menu of the system opens has the keys, also in mid-sentence', async () => {
  await page.locator('.im-session-list [data-sid]').first().click();
  const editor = page.locator('.msg-rich-text-inner');
  // Matches only once the editor itself has the focus; keys typed earlier would go elsewhere.
  await editor.and(page.locator(':focus')).waitFor();
  await page.keyboard.type('half a ');
  await client.clickMenu('查看', '查找');
  const search = page.locator('.search-overlay input');
  await search.waitFor();
  await page.keyboard.type('wuting');
  // Comparing both at once shows where each key went: 'wuting' into the search alone, with the
  // half sentence untouched.
  expect([await search.inputValue(), await editor.textContent()]).toEqual(['wuting', 'half a ']);
  await page.keyboard.press('Escape');
  await search.waitFor({ state: 'detached' });
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
});

/** What this page keeps on the disk of the user's conversations. */
const keptHere = () =>
  page.evaluate(
    () =>
      new Promise<string[]>((resolve, reject) => {
        // Without a version number an existing database is opened as it stands, and no upgrade is
        // started.
        const opening = indexedDB.open('Pellin_IM');
        opening.onerror = () => reject(opening.error);
        opening.onsuccess = () => {
          const keys = opening.result
            .transaction('any_store')
            .objectStore('any_store')
            .getAllKeys();
          keys.onsuccess = () => {
            // A connection left open would block a later deletion or upgrade of the database.
            opening.result.close();
            resolve(keys.result.map(String));
          };
        };
      }),
  );

test('the list of conversations follows its preferences', async () => {
  await choose('偏好设置');
  const later = page.getByTitle('稍后处理');
  await later.waitFor();
  await dialog().getByRole('checkbox', { name: '稍后处理' }).click();
  await later.waitFor({ state: 'detached' });
  await dialog().getByRole('button', { name: '批量开关' }).click();
  await later.waitFor();

  await dialog().getByRole('button', { name: '打开会话分组管理界面' }).click();
  // Counted, because acting on a locator that matches two dialogs is an error. Escape must then
  // close just one of them.
  await expect.poll(() => dialog().count()).toBe(2);
  await page.keyboard.press('Escape');
  await expect.poll(() => dialog().count()).toBe(1);

  const address = dialog().getByRole('textbox', { name: '搜索引擎URL' });
  const before = await address.inputValue();
  // Has the placeholder but no scheme, so it is refused and the earlier address comes back.
  await address.fill('search.example/{keyword}');
  await page.keyboard.press('Tab');
  await page.getByText('“搜索引擎URL”必须是包含“{keyword}”的网址。').waitFor();
  expect(await address.inputValue()).toBe(before);
  await close();
});

test('who keeps no offline data has none on the disk', async () => {
  await choose('偏好设置');
  const isKept = dialog().getByRole('checkbox', { name: '启用离线数据存储' });
  // A plain click, as uncheck() fails when the box doesn't change, and this one waits until the
  // question is answered.
  await isKept.click();
  await page.getByRole('button', { name: '取消', exact: true }).click();
  expect(await isKept.isChecked()).toBe(true);
  await isKept.click();
  await page.getByRole('button', { name: '确定', exact: true }).click();
  await expect.poll(() => isKept.isChecked()).toBe(false);
  // Polled, since the records may go some time after the choice. Keys of other data may stay.
  await expect.poll(async () => (await keptHere()).join()).not.toMatch(/session_data|message_data/);
  await isKept.click();
  await close();
});

test('in English the menu and every heading are English', async () => {
  await page.evaluate(() => window._zxLang?.setLang('en', true));
  await page.getByText('Settings', { exact: true }).waitFor();
  await choose('Settings');
  expect(await dialog().innerText()).not.toMatch(/\p{Script=Han}/u);
  await close();
  // The next test finds its menu entries by their Chinese names.
  await page.evaluate(() => window._zxLang?.setLang('zh', true));
  await page.getByText('设置', { exact: true }).waitFor();
});

test('a new password needs the current one, and holds after logging out', async () => {
  await choose('修改密码');
  const [current, ...next] = await dialog().locator('input').all();
  await current?.fill('wrong');
  for (const field of next) await field.fill(NEW_PASSWORD);
  await page.keyboard.press('Enter');
  await page.locator('.message-notice-error').waitFor();
  // The dialog stays open after the error and keeps the new password, so only the current one is
  // filled in again.
  await current?.fill(SAMPLE.password);
  await page.keyboard.press('Enter');
  await dialog().waitFor({ state: 'detached' });

  await choose('退出登录');
  await page.getByRole('button', { name: '确定' }).click();
  await page.waitForSelector('.login-column');
  await typePassword(page, SAMPLE.account, NEW_PASSWORD);
  await untilLoggedIn(page);
});
