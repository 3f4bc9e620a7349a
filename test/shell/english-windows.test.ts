/*
 * Logs in to an English client and checks that its menus, extra windows and system dialogs hold no
 * Chinese text. Where a label is translated, inEnglish turns the Chinese words in the code into
 * those on the screen. expectEnglish reads a page, while chineseIn picks what is still Chinese out
 * of a list of texts, so an empty list is the good answer. One client serves the whole run, so
 * what its dialogs have asked adds up from one test to the next.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { SAMPLE } from '../../server/index';
import { clickToClose } from '../tools/closing';
import { type English, inEnglish, openInEnglish } from '../tools/english';
import { untilLoggedIn } from '../tools/login-screen';
import { openWriters } from '../tools/two-people';

/**
 * Empty until beforeAll fills it; the tests may read these names, the top level may not.
 */
let { server, client, page, expectEnglish, chineseIn } = {} as English;

beforeAll(async () => {
  const opened = await openInEnglish({ system: 'windows 10.0.19045' });
  ({ server, client, page, expectEnglish, chineseIn } = opened);
  await page.getByTitle(inEnglish('切换到账号密码登录模式')).click();
  await page.getByRole('button', { name: inEnglish('使用账号密码登录') }).click();
  await page.locator('[name=username]').fill(SAMPLE.account);
  await page.locator('[name=password]').fill(SAMPLE.password);
  await page.keyboard.press('Enter');
  await untilLoggedIn(page);
  return opened.close;
});

/** What the system's dialogs have asked so far. */
const asked = async () =>
  (await client.asked()).flatMap(({ options }) => Object.values(options).flat().map(String));

async function openPicture(on: Page): Promise<void> {
  await on.locator('.im-session-list').getByTitle('Lunch & Learn', { exact: true }).click();
  await on.locator('.im-content-list-item .pic-frame:not(.img-placeholder)').first().click();
}

test('menus are English', async () => {
  const labels = async () => chineseIn(await client.menuLabels());
  expect(await labels()).toEqual([]);
  await client.fireTray('right-click');
  expect(await labels()).toEqual([]);
  await page.getByRole('combobox', { name: inEnglish('搜索') }).click({ button: 'right' });
  expect(await labels()).toEqual([]);
  await page.keyboard.press('Escape');
});

test('the viewer of pictures is English, and so is what it asks', async () => {
  await openPicture(page);
  const viewer = await client.page('pic-preview');
  await viewer.locator('.picture img').waitFor();
  await expectEnglish('a picture', viewer);
  await viewer.getByTitle(inEnglish('保存')).click();
  // An empty list holds no Chinese either, so the check below counts only after something has been
  // asked.
  await expect.poll(asked).not.toEqual([]);
  expect(chineseIn(await asked())).toEqual([]);
  await client.answer(undefined);
});

test('in a browser pictures open over the page, in English too', async () => {
  const { browser, writers } = await openWriters(server, ['wuting']);
  for (const writer of writers) {
    // These pages run in a browser and haven't gone through the English login above, so each is
    // switched by itself, and the new language of the html element is awaited.
    await writer.page.evaluate(() => window._zxLang?.setLang('en', true));
    await writer.page.waitForSelector('html[lang=en] .panel-frame-nav');
    await openPicture(writer.page);
    await writer.page.getByTitle(inEnglish('旋转')).waitFor();
    await expectEnglish('a picture in a browser', writer.page);
  }
  await browser.close();
});

async function closeWindow(one: Page): Promise<void> {
  await clickToClose(one.getByTitle(inEnglish('关闭')));
}

test('the bars and dialogs around mini-apps are English', async () => {
  await page.locator('.panel-frame-nav [data-appid=workbench]').click();
  await page.locator('.workbench').getByRole('tab', { name: '人事行政', exact: true }).click();
  await page.locator('[data-app-id="2005"]').first().click();
  const shell = await client.page('.localhost:');
  await shell.locator('.tab-bar button').first().waitFor();
  await expectEnglish('a mini-app', shell);
  await shell.getByTitle(inEnglish('更多')).click();
  await expectEnglish('its menu', shell);
  await shell.getByRole('button', { name: inEnglish('反馈') }).click();
  await expectEnglish('its developer', shell);
  // Closes what lies over the mini-app first, so that the window's own close button can be
  // reached.
  await shell.keyboard.press('Escape');
  await closeWindow(shell);
});

test('whoever opens what isn’t there reads English', async () => {
  // What earlier tests made the dialogs ask is still in the list: after 3 texts, only a fourth
  // shows that the unknown link has asked something.
  const before = (await asked()).length;
  // Must be set before the address is opened, because it holds for one request and the opening
  // sends it.
  server.answerOnce('im/worktable/getAppInfo', { datas: { name: 'Guest' } });
  await client.openUrl('zelvox://umapp?app_id=guest');
  const shell = await client.page('.localhost:');
  await expectEnglish('a mini-app without a package', shell);
  await shell.close();
  await client.openUrl('zelvox://from-the-future');
  await expect.poll(async () => (await asked()).length).toBeGreaterThan(before);
  expect(chineseIn(await asked())).toEqual([]);

  const nowhere = 'http://127.0.0.1:9/nowhere';
  await page.evaluate((url) => window.zxBridge?.send('openBrowserWindow', { url }), nowhere);
  const failed = await client.page('chrome-error');
  await failed.getByText('ErrorCode').waitFor();
  await expectEnglish('a page that can’t be loaded', failed);
});
