/*
 * Follows favourites from saving to deletion in a browser, then exports one as a PDF from the
 * desktop client. The first test is a single chain: the search narrows the list to one entry, and
 * the buttons after it work on that entry until it is deleted. The second test logs in at the same
 * server, so it finds the favourites as the first has left them.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import type { RunningServer } from '../../server/index';
import { startLoggedIn } from '../tools/login-screen';
import { openInBrowser, rowOf } from '../tools/opened';

let server: RunningServer;
let page: Page;

beforeAll(async () => {
  const opened = await openInBrowser();
  ({ server, page } = opened);
  // Without this the browser may refuse `readText` further down, or ask first.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  // Vitest calls a function returned from `beforeAll` once the tests of the file are over.
  return opened.close;
});

const row = (name: string) => rowOf(page, name);
/**
 * The text may occur in several messages, and the last in the list is taken.
 */
const message = (text: string) => page.locator('.im-content-list-item', { hasText: text }).last();
const dialog = (name: string) => page.getByRole('dialog', { name });
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('what is saved is found again, copied as text, forwarded and deleted', async () => {
  await row('李四').click();
  await page.getByRole('textbox', { name: '消息输入框' }).click();
  for (const text of ['a < b', '第二条']) {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
    // Waiting for each message before typing the next keeps the two in order.
    await message(text).waitFor();
  }
  // The text alone can be on screen before the message has an id made only of digits, so that is
  // waited for separately.
  await expect.poll(() => message('第二条').getAttribute('data-id')).toMatch(/^\d+$/);
  // The message whose menu starts the selection is already selected, so one more click makes two.
  await message('a < b').locator('.msg-info').click({ button: 'right' });
  await page.getByRole('menuitem', { name: '多选' }).click();
  await message('第二条').getByTitle('点击选择本条消息').click();
  await page.getByText('已选中 2 条消息').waitFor();
  await page.locator('.multi-buttons').getByRole('button', { name: '收藏' }).click();
  await page.getByText('收藏成功').waitFor();

  await page.getByTitle('我的收藏').click();
  const favourites = dialog('我的收藏');
  const items = favourites.locator('.fav-list li');
  await items.first().getByText('a < b').waitFor();
  // Counted before the search, as the measure for the list after the deletion.
  const all = await items.count();
  await favourites.getByPlaceholder('搜索').fill('第二条');
  await expect.poll(() => items.count()).toBe(1);
  await favourites.locator('.fav-content-pane').getByText('第二条').waitFor();

  await favourites.getByRole('button', { name: '导出' }).click();
  await button('复制文本').click();
  await page.getByText('已复制到剪切板。').waitFor();
  const copied = await page.evaluate(() => navigator.clipboard.readText());
  // The times differ from run to run, so each becomes the word TIME before the text is cut at its
  // empty lines. Both messages are expected, although the search shows only one entry.
  const blocks = copied.replace(/\d{4}(?:-\d\d){2} \d\d(?::\d\d){2}/g, 'TIME').split('\n\n');
  // The newest comes first, unless both are of one second.
  expect(blocks.sort()).toEqual(['TIME 张三\na < b', 'TIME 张三\n第二条']);
  await page.keyboard.press('Escape');
  // The favourites lie beneath this dialog, so it has to be gone before their buttons are used
  // again.
  await dialog('导出').waitFor({ state: 'detached' });

  await favourites.getByRole('button', { name: '转发' }).click();
  await dialog('转发').getByText('李四', { exact: true }).first().click();
  await dialog('转发').getByRole('button', { name: '确定' }).click();
  await page.getByText('转发成功。').waitFor();

  await favourites.getByRole('button', { name: '删除' }).click();
  await dialog('确认删除本收藏记录吗？').getByRole('button', { name: '确定' }).click();
  // The search still holds its text and now finds nothing. Clearing it brings back the others, one
  // fewer than before.
  await favourites.getByText('没有符合搜索条件的收藏记录。').waitFor();
  await favourites.getByRole('button', { name: '清空' }).click();
  await expect.poll(() => items.count()).toBe(all - 1);
  await page.keyboard.press('Escape');
  await favourites.waitFor({ state: 'detached' });
  // The conversation has stayed open behind the dialog, and the forwarded text arrives there with
  // its writer's name in front.
  await message('张三：第二条').waitFor();
});

test('on the desktop a favourite becomes a PDF file', async () => {
  const { client, page: main } = await startLoggedIn(server);
  await main.getByText('收藏', { exact: true }).click();
  await main
    .getByRole('dialog', { name: '我的收藏' })
    .getByRole('button', { name: '导出' })
    .click();
  const file = join(client.home, 'kept.pdf');
  // The answer is laid ready before the click that leads to saving.
  await client.answer(file);
  await main.getByRole('button', { name: '导出PDF' }).click();
  // This button appears once the export is done, and the click waits for it. `readFileSync` reads
  // once and would fail on a file not yet written.
  await main.getByRole('button', { name: '打开文件夹' }).click();
  // In latin1 each byte is one character, so binary content can be read as text and its first four
  // bytes compared.
  expect(readFileSync(file, 'latin1')).toMatch(/^%PDF/);
  await expect.poll(() => client.opened()).toHaveLength(1);
  await client.close();
});
