/*
 * Searches the records of one group chat through its dialog, adding and removing filters as a user
 * would. It runs as one long test in which a step works on what the previous one left, from the
 * full list to the jump into the chat. Where the screen can't tell what was searched for, the
 * request that reaches the server is examined.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import type { RunningServer } from '../../server/index';
import { openInBrowser, rowOf } from '../tools/opened';

let server: RunningServer;
let page: Page;

beforeAll(async () => {
  const opened = await openInBrowser();
  ({ server, page } = opened);
  return opened.close;
});

const row = (name: string) => rowOf(page, name);

test('somebody finds an old message by what it says, its kind, its sender and its day', async () => {
  await row('桌面端项目组').click();
  await page.getByTitle('聊天记录', { exact: true }).click();
  const records = page.getByRole('dialog', { name: '桌面端项目组的聊天记录' });
  const entries = records.locator('.record-entry');
  // Takes the first number out of the text that states how many records there are.
  const total = async () => Number(/\d+/.exec(await records.locator('.record-total').innerText()));

  // The second page comes when the end of the first is in sight.
  await expect.poll(() => entries.count()).toBe(20);
  const all = await total();
  await entries.last().scrollIntoViewIfNeeded();
  await expect.poll(() => entries.count()).toBe(all);

  await records.getByRole('tab', { name: '图片' }).click();
  await records.getByTitle('在图片查看器中打开').first().click();
  await page.locator('.pic-preview').waitFor();
  // Must close the viewer alone, as the steps after it go on in the records dialog.
  await page.keyboard.press('Escape');
  await page.locator('.pic-preview').waitFor({ state: 'detached' });
  await records.getByRole('tab', { name: '文件' }).click();
  await records.getByText('桌面端升级流程说明（第三版）.pdf').waitFor();

  await records.getByRole('tab', { name: '全部' }).click();
  const members = records.getByPlaceholder('选择群成员');
  await members.pressSequentially('ls');
  await records.locator('.at-menu-item', { hasText: '李四' }).waitFor();
  await members.press('Enter');
  await records.locator('.from-users', { hasText: '李四' }).waitFor();
  const senders = () => records.locator('.record-entry .msg-sender > .one-line').allInnerTexts();
  // Polled because the old entries may still be there right after the choice. The set leaves one
  // name only when no other sender remains.
  await expect.poll(async () => [...new Set(await senders())]).toEqual(['李四']);

  await records.getByPlaceholder('开始时间').click();
  const day = page.locator('.datepicker-grid [aria-pressed="true"]');
  // Without a time zone the text is read as local midnight. getTime gives milliseconds and the
  // request carries seconds, hence the division.
  const midnight = new Date(`${await day.getAttribute('aria-label')}T00:00:00`);
  // Asked for before the click, so that the request can't slip by unnoticed.
  const asked = server.next('search/message/group');
  await day.click();
  expect(Number((await asked).data.start_time)).toBe(midnight.getTime() / 1000);
  const askedAgain = server.next('search/message/group');
  await records.getByRole('button', { name: '清除' }).click();
  await askedAgain;
  await entries.first().waitFor();

  // Spoils a single answer, so the search for 下午 fails once and the button 重试 gets the real
  // result.
  server.answerOnce('search/message/group', { err_code: '31' });
  await records.getByPlaceholder('搜索').fill('下午');
  await records.getByRole('button', { name: '重试' }).click();
  await records.locator('.hightlight', { hasText: '下午' }).first().waitFor();
  await entries.first().hover();
  await entries.first().getByRole('button', { name: '查看上下文' }).click();
  await records.waitFor({ state: 'detached' });
  await page
    .locator('.im-content-list .im-content-list-item', { hasText: '下午' })
    .first()
    .waitFor();
});
