import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, SAMPLE, startServer } from '../../server/index';
import { hurry } from '../tools/hurry';
import { rowOf } from '../tools/opened';
import { openWriters } from '../tools/two-people';

/** The request that changes a message. */
const CHANGE = '10017';

let server: RunningServer;
let browser: Browser;
let page: Page;
let there: Page;

beforeAll(async () => {
  server = await startServer();
  const started = await openWriters(server, [SAMPLE.account, 'lisi']);
  browser = started.browser;
  [page, there] = started.writers.map((writer) => writer.page) as [Page, Page];
  for (const at of [page, there]) await at.evaluate(hurry);
  await rowOf(page, '李四').click();
  await rowOf(there, '张三').click();
});

afterAll(async () => {
  await browser.close();
  await server.close();
});

const message = (at: Page, text: string) =>
  at.locator('.im-content-list-item', { hasText: text }).last();
const editor = () => page.getByRole('textbox', { name: '消息输入框' });
const written = () => editor().textContent();
const errors = () => page.locator('.message-notice-error');

async function write(text: string): Promise<void> {
  await editor().click();
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
  await message(there, text).waitFor();
}

async function choose(text: string, name: string): Promise<void> {
  await message(page, text).locator('.msg-info').click({ button: 'right' });
  await page.getByRole('menuitem', { name, exact: true }).click();
}

/**
 * Breaks the line right after the request to change a message. Answers a function that restores it.
 */
async function breakBehind(lost: 'request' | 'answer', run: () => Promise<void>) {
  server.lose(CHANGE, lost);
  const asked = server.next(CHANGE);
  await run();
  await asked;
  return server.goOffline();
}

/** Writes a message and changes it by some more letters, behind which the line breaks. The composer is free again then. */
async function editInVain(text: string, more: string, lost: 'request' | 'answer') {
  await write(text);
  await choose(text, '编辑');
  await expect.poll(written).toBe(text);
  await page.keyboard.type(more);
  const comeBack = await breakBehind(lost, () => page.keyboard.press('Enter'));
  await page.locator('.send-box-saving').waitFor({ state: 'detached' });
  return comeBack;
}

/** Has the server refuse the edit that this sends. */
async function refuse(run: () => unknown): Promise<void> {
  await errors().waitFor({ state: 'detached' });
  server.answerOnce(CHANGE, { err_code: '31' });
  await run();
  await errors().waitFor();
}

async function empty(): Promise<void> {
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
}

/** How many requests to change a message have come since, and with how many different ids. */
function asked(before: number): [times: number, ids: number] {
  const ids = server.received(CHANGE).map(({ data }) => data.cli_msg_id);
  return [ids.length - before, new Set(ids.slice(before)).size];
}

test.each([
  ['answer', 1],
  ['request', 2],
] as const)(
  'when the %s of an edit gets lost, the edit arrives, and the next sentence is a message of its own',
  async (lost, times) => {
    const text = `price 10, ${lost}`;
    const before = server.received(CHANGE).length;
    const comeBack = await editInVain(text, '!', lost);
    await page.keyboard.press('Enter');
    await page.keyboard.type('see you at five');
    await page.getByRole('button', { name: '发送', exact: true }).waitFor();
    await page.keyboard.press('Enter');
    await expect.poll(written).toBe(`${text}!`);
    comeBack();

    await message(there, 'see you at five').waitFor();
    await message(there, `${text}!`).getByText('已编辑').waitFor();
    await expect.poll(written).toBe('');
    expect(asked(before)).toEqual([times, 1]);
    expect(await there.getByText(`${text}!see you`).count()).toBe(0);
    expect(await errors().count()).toBe(0);
  },
);

test('who deletes an edit that waits writes the next message, and who cancels it changes nothing', async () => {
  const comeBack = await editInVain('tea', ' at four', 'request');
  await empty();
  await page.keyboard.type('cake?');
  await page.keyboard.press('Enter');
  comeBack();
  await message(there, 'cake?').waitFor();
  await message(there, 'tea at four').getByText('已编辑').waitFor();

  const before = server.received(CHANGE).length;
  const comeBackAgain = await editInVain('coffee', ' at five', 'request');
  await page.locator('.im-send-box').getByRole('button', { name: '更多' }).click();
  await page.getByText('取消编辑并清空').click();
  await expect.poll(written).toBe('');
  comeBackAgain();
  await write('milk');
  expect(asked(before)).toEqual([1, 1]);
  expect(await there.getByText('coffee at five').count()).toBe(0);
});

test.each([['answer'], ['request']] as const)(
  'when the %s of a recall gets lost, the message is taken back all the same',
  async (lost) => {
    const text = `password, ${lost}`;
    await write(text);
    const before = server.received(CHANGE).length;
    const comeBack = await breakBehind(lost, () => choose(text, '撤回'));
    comeBack();
    for (const at of [page, there]) await message(at, text).waitFor({ state: 'detached' });
    await expect.poll(() => asked(before)).toEqual([2, 1]);
    expect(await errors().count()).toBe(0);
  },
);

test('a refused edit stays, and what was written behind it goes by itself, also after a restart', async () => {
  await write('lunch at noon');
  await choose('lunch at noon', '编辑');
  await expect.poll(written).toBe('lunch at noon');
  await page.keyboard.type('?');
  await refuse(() => page.keyboard.press('Enter'));
  await page.keyboard.type('by the way');
  await page.getByRole('button', { name: '发送', exact: true }).waitFor();

  const before = server.received(CHANGE).length;
  await page.reload();
  await rowOf(page, '李四').click();
  await expect.poll(written).toBe('lunch at noon?by the way');
  await page.keyboard.press('Enter');
  await message(there, 'by the way').waitFor();
  await expect.poll(written).toBe('lunch at noon?');
  expect(asked(before)).toEqual([0, 0]);
  await page.keyboard.press('Enter');
  await message(there, 'lunch at noon?').getByText('已编辑').waitFor();
  await expect.poll(written).toBe('');
});

test('who empties a refused edit and writes it anew still changes the message', async () => {
  await write('tram');
  await page.keyboard.type('half a sen');
  await choose('tram', '编辑');
  await expect.poll(written).toBe('tram');
  await refuse(() => page.keyboard.press('Enter'));
  await empty();
  await page.keyboard.type('bus');
  await page.keyboard.press('Enter');
  await message(there, 'bus').getByText('已编辑').waitFor();
  await expect.poll(written).toBe('half a sen');
  await page.keyboard.type('tence');
  await page.keyboard.press('Enter');
  await message(there, 'half a sentence').waitFor();
});

test('a late answer to an edit leaves the keys to the field where the user types', async () => {
  await write('train');
  await page.keyboard.type('one');
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('two');
  await choose('train', '编辑');
  await expect.poll(written).toBe('train');
  await page.keyboard.type('?');
  const comeBack = await breakBehind('request', () => page.keyboard.press('Enter'));
  const search = page.getByPlaceholder('搜索').first();
  await search.click();
  await page.keyboard.type('ab');
  comeBack();
  await expect.poll(written).toBe('onetwo');
  await page.keyboard.type('cd');
  expect(await search.inputValue()).toBe('abcd');

  await page.keyboard.press('Escape');
  await editor().focus();
  await page.keyboard.type('three');
  await expect.poll(written).toBe('onetwothree');
  await page.keyboard.press('Enter');
  await message(there, 'twothree').waitFor();
});

async function goAwayAndBack(): Promise<void> {
  await rowOf(page, '桌面端项目组').click();
  await rowOf(page, '李四').click();
  await expect.poll(written).toBe('plane at one');
}

test.each([
  ['looks into another conversation', 'plane', goAwayAndBack],
  ['empties the editor', 'ship', empty],
])(
  'who %s while an edit waits writes the next message, also when the edit is refused',
  async (_what, text, run) => {
    const comeBack = await editInVain(text, ' at one', 'request');
    await run();
    await refuse(comeBack);
    await expect.poll(written).toBe(`${text} at one`);
    await page.keyboard.type(`no ${text}`);
    await page.keyboard.press('Enter');
    await message(there, `no ${text}`).waitFor();
    await expect.poll(written).toBe(`${text} at one`);
    await page.keyboard.press('Enter');
    await message(there, `${text} at one`).getByText('已编辑').waitFor();
    await expect.poll(written).toBe('');
  },
);

test('an edit that is refused while another is written comes back after that one', async () => {
  await write('dinner');
  const comeBack = await editInVain('supper', ' at six', 'request');
  await choose('dinner', '编辑');
  await expect.poll(written).toBe('dinner');
  await refuse(comeBack);
  await editor().click();
  await page.keyboard.type(' at seven');
  await page.keyboard.press('Enter');
  await message(there, 'dinner at seven').getByText('已编辑').waitFor();
  await expect.poll(written).toBe('supper at six');
});

test('a sentence that was refused is told of in the list, also after a restart, until it is sent', async () => {
  const told = rowOf(page, '李四').locator('.is-unsent');
  await editor().click();
  await page.keyboard.type('see you');
  server.answerOnce('10000', { err_code: '31' });
  await page.keyboard.press('Enter');
  await rowOf(page, '桌面端项目组').click();
  await told.waitFor();
  await page.reload();
  await told.waitFor();
  await rowOf(page, '李四').click();
  await message(page, 'see you').getByTitle('重试').click();
  await told.waitFor({ state: 'detached' });
  await message(there, 'see you').waitFor();
});
