/*
 * Drives the search for people and messages in one running client, mostly by the keyboard, and
 * checks where a result leads. The tests share one page that is opened once, so each begins on the
 * screen the one before has left. The usual path is to enter a word, wait until the store holds a
 * fresh answer with a selected row, poll the text of that row, and press Enter. A jump to a
 * message is followed through its brief highlight.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { openClient } from '../tools/opened';

let page: Page;

// Vitest runs the function that beforeAll returns once the tests are over. The wait keeps the
// first test from typing into a screen that is still loading.
beforeAll(async () => {
  const opened = await openClient();
  ({ page } = opened);
  await page.locator('.im-aside .ses-name').first().waitFor();
  return opened.close;
});

const field = () => page.getByRole('combobox', { name: '搜索', exact: true });
const panel = () => page.locator('.search-panel');
const rows = () => panel().locator('.item-content.active .search-item');
/**
 * The first active class belongs to the tab, the second to the row. If several rows match,
 * textContent throws unless first() or last() picks one.
 */
const selected = () => panel().locator('.item-content.active .search-item.active');
/** Until the server has answered, the rows of the last search stand there. Enter opens none of them. */
const untilFound = () =>
  page.waitForFunction(() => {
    const search = globalThis.__zxMainStore__?.state.search;
    // Three things must hold: the search is done, this kind isn't left over from the word before,
    // and a row is selected. Index 0, the first row, counts; a negative one doesn't. While the
    // store is missing, the result is undefined and the wait goes on.
    const isFound = (name: 'searchUser' | 'searchMsg') =>
      search?.done && !search[name].isOld && search[name].inSelectIndex >= 0;
    return isFound('searchUser') || isFound('searchMsg');
  });
/** The text of the message that a jump leads to. It is highlighted for a moment only, so ask before. */
const highlighted = () =>
  page.waitForFunction(() => document.querySelector('.msg-bubble-box-search')?.textContent);
const tab = (name: string) => page.getByRole('tab', { name, exact: true });

test('the keys alone lead from a word to the very message, and the word is remembered', async () => {
  await field().click();
  await page.keyboard.type('release');
  await panel().getByText('Release Coordination').first().waitFor();
  await tab('聊天记录').click();
  await untilFound();
  await expect.poll(() => selected().textContent()).toContain('Release notes');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowUp');
  const words = await selected().locator('.search-line').textContent();
  const found = highlighted();
  await page.keyboard.press('Enter');
  await panel().waitFor({ state: 'detached' });
  expect(await (await found).jsonValue()).toContain(words);

  await field().click();
  await page.getByTitle('使用关键词：release').click();
  await expect.poll(() => selected().textContent()).toContain('Release notes');
});

test('a message is found by the keys alone, and then its menu opens, wherever Tab has led', async () => {
  // The test before leaves the panel open. It has to go first, because panel() and rows() look
  // through the whole page, the overlay included.
  await page.keyboard.press('Escape');
  await panel().waitFor({ state: 'detached' });
  await page.evaluate(() => window._wvq_showGlobalSearch?.());
  await page.locator('.search-overlay input:focus').waitFor();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('release');
  await rows().first().waitFor();
  await tab('全部').focus();
  // The loop asks for aria-selected instead of counting keys, so the number of tabs in between
  // doesn't matter. If the arrow never gets there, the test runs into its time limit.
  while ((await tab('聊天记录').getAttribute('aria-selected')) !== 'true') {
    await page.keyboard.press('ArrowRight');
  }
  await untilFound();
  await expect.poll(() => selected().textContent()).toContain('Release notes');
  const found = highlighted();
  await page.keyboard.press('Enter');
  await found;
  await page.locator('.search-overlay').waitFor({ state: 'detached' });

  const isAmongMessages = () =>
    page.evaluate(() => document.activeElement?.closest('.im-content-list') !== null);
  while (!(await isAmongMessages())) await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Shift+F10');
  const marked = page.locator('.on-context-menu');
  expect(await marked.textContent()).toContain('Release notes');
  const list = await page.locator('.im-content-list').boundingBox();
  const said = await marked.locator('.msg-info').boundingBox();
  // The lower edge of the message must lie below the top of the list: with y 90 and height 40 it
  // ends at 130, which passes for a list that starts at 120. A message scrolled out above fails.
  expect((said?.y ?? 0) + (said?.height ?? 0)).toBeGreaterThan(list?.y ?? 0);
  await page.keyboard.press('Escape');
  // Whoever types means the newest one again.
  await page.locator('.msg-rich-text-inner').press('a');
  await page.keyboard.press('Backspace');
  while (!(await isAmongMessages())) await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Shift+F10');
  await marked.waitFor();
  expect(await marked.textContent()).not.toContain('Release notes');
  await page.keyboard.press('Escape');
});

test('a result opens where it lies over the edge that makes the column wider', async () => {
  await field().fill('release');
  await tab('聊天记录').click();
  await untilFound();
  const column = await page.locator('.im-aside').boundingBox();
  const row = await rows().first().boundingBox();
  if (!column || !row) throw new Error('Nothing is shown');
  const found = highlighted();
  // Two pixels inside the right edge, halfway down the row: a column at 60 that is 300 wide and a
  // row at 200 that is 50 high give the point 358, 225.
  await page.mouse.click(column.x + column.width - 2, row.y + row.height / 2);
  await panel().waitFor({ state: 'detached' });
  await found;
});

test('from a conversation’s first hits to all of them, and back', async () => {
  await field().fill('t');
  const group = panel().locator('section').filter({ hasText: '查看全部' }).first();
  await group.waitFor();
  // From 查看全部12条 this takes 12. Without a match, Number(undefined) below is NaN, which equals no
  // count, so the test fails.
  const count = /查看全部(\d+)条/.exec((await group.textContent()) ?? '')?.[1];
  await group.getByText('查看全部').click();
  const back = panel().getByText('返回');
  await back.waitFor();
  expect(await rows().count()).toBe(Number(count));
  await back.click();
  await group.waitFor();
});

test('the shortcut opens the search over the window; Esc closes it, and its text goes', async () => {
  await page.evaluate(() => window._wvq_showGlobalSearch?.());
  const layer = page.locator('.search-overlay');
  await layer.waitFor();
  // Playwright's keyboard can't leave a word half composed, so the input method is driven over the
  // DevTools protocol, which needs Chromium.
  const keyboard = await page.context().newCDPSession(page);
  const compose = (text: string) =>
    keyboard.send('Input.imeSetComposition', { text, selectionStart: 0, selectionEnd: 0 });
  await compose('ni');
  // Esc only cancels the word in the input method.
  await page.keyboard.press('Escape');
  await compose('');
  expect(await layer.getAttribute('class')).not.toContain('is-closing');
  const isInside = () => layer.evaluate((one) => one.contains(document.activeElement));
  for (const key of ['Shift+Tab', 'Tab', 'Tab', 'Tab']) {
    await page.keyboard.press(key);
    expect(await isInside()).toBe(true);
  }
  await layer.getByRole('combobox').focus();
  await page.keyboard.type('qwertz');
  await layer.getByText('没有找到相关结果').waitFor();
  await page.keyboard.press('Escape');
  await layer.waitFor({ state: 'detached' });
  expect(await field().inputValue()).toBe('');
});

test.each([
  ['somebody who is in the list', '李四'],
  ['somebody to whom nobody has written yet', '何伟'],
])(
  'by the keys alone from another screen to %s, who gets the first sentence',
  async (_who, name) => {
    await page.getByTitle('通讯录', { exact: true }).press('Enter');
    await page.locator('.collapse-title').first().waitFor();
    await page.evaluate(() => window._wvq_showGlobalSearch?.());
    await page.locator('.search-overlay input:focus').waitFor();
    await page.keyboard.type(name);
    await untilFound();
    await expect.poll(() => selected().last().textContent()).toContain(name);
    await page.keyboard.press('Enter');
    // Nothing is clicked here, so the sentence reaches the chat only once the editor has the
    // focus.
    await expect.poll(() => page.evaluate(() => window._msgInputCom?.hasFocus())).toBe(true);
    await page.keyboard.type('On my way');
    await page.keyboard.press('Enter');
    await page.locator('.im-content-list').getByText('On my way').waitFor();
    expect(await page.locator('.im-content-head').textContent()).toContain(name);
    // Whoever searches again does so when the last search has gone.
    await page.locator('.search-overlay').waitFor({ state: 'detached' });
  },
);

test('a server that can’t be reached isn’t taken for one that found nothing', async () => {
  await page.route('**/search/**', (route) => route.abort());
  // Filled in one step: while typing, a search for half the word could still be running when the
  // server is back.
  await field().fill('release');
  const retry = panel().getByRole('button', { name: '重试' });
  await retry.waitFor();
  // Must come before the click, or the new request would be aborted as well.
  await page.unroute('**/search/**');
  await retry.click();
  await rows().first().waitFor();
});
