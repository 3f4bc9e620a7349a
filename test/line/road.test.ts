/*
 * Takes a client through a day's use against a running server: reading back, writing, sending a
 * picture and a file, and starting again. A colleague in a separate browser writes the history
 * before the client starts, and later sees what arrives and answers. The second test needs the
 * first, because it looks for the colleague's last answer in the stores on the disk and then on
 * the screen of a restarted client.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, SAMPLE, startServer } from '../../server/index';
import type { Client } from '../tools/launch';
import { chooseServer, logIn, startClient } from '../tools/login-screen';
import { rowOf } from '../tools/opened';
import { openWriters, type Writer } from '../tools/two-people';

const ME = '张三';
const COLLEAGUE = '李四';
/** The request for the conversations. */
const LIST = '10006';
/** More than two pages of history. */
const WRITTEN = 60;

let server: RunningServer;
let browser: Browser;
let colleague: Writer;
let client: Client;
let page: Page;
const folder = mkdtempSync(join(tmpdir(), 'pellin-road-'));

beforeAll(async () => {
  server = await startServer();
  const started = await openWriters(server, ['lisi']);
  browser = started.browser;
  colleague = started.writers[0] as Writer;
  // Without this permission the browser shows no notifications, and the first test looks for one
  // at the colleague's side.
  await colleague.context.grantPermissions(['notifications']);
  // One message at a time, each evaluation waiting for what sendMessages returns, so that the
  // numbers follow the order of the history.
  for (let number = 1; number <= WRITTEN; number += 1) {
    const message = { sessionId: SAMPLE.uid, messageType: '1', value: { val: `第 ${number} 条` } };
    await colleague.page.evaluate((one) => window.sending.sendMessages(one), message);
  }
  ({ client, page } = await startClient(server));
  await chooseServer(page, server.address);
  // The stores write half a minute after the last change.
  const soon = { sesStoreSetDelay: 100, msgStoreSetDelay: 100 };
  // Has to happen before the login, so that the stores already use the short delay for what the
  // login brings.
  await page.evaluate((delays) => Object.assign(window._plIndexedDb ?? {}, delays), soon);
  await logIn(page);
});

afterAll(async () => {
  await client.close();
  await browser.close();
  await server.close();
  rmSync(folder, { recursive: true });
});

/**
 * The text matches as a part, but the spaces keep the numbers apart: "第 1 条" is not found in "第 11
 * 条". Of several matches the lowest in the list is taken.
 */
const message = (at: Page, text: string) =>
  at.locator('.im-content-list-item', { hasText: text }).last();
const editor = (at: Page) => at.getByRole('textbox', { name: '消息输入框' });

/** What the system does when the user lets go of files over the window. */
async function dropFiles(at: Page, files: string[]): Promise<void> {
  const session = await at.context().newCDPSession(at);
  const data = { items: [], files, dragOperationsMask: 1 };
  // A page gets a drop only after the drag has entered and moved over it, so the three events must
  // come in this order and at the same point.
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await session.send('Input.dispatchDragEvent', { type, x: 600, y: 300, data });
  }
  await session.detach();
}

/** Puts a picture on the clipboard, as a screenshot does, and pastes it by the keys. */
async function pastePicture(at: Page): Promise<void> {
  // Writing to the clipboard from a script needs this permission.
  await at.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await at.evaluate(async () => {
    const canvas = new OffscreenCanvas(320, 200);
    canvas.getContext('2d')?.fillRect(0, 0, 200, 100);
    const png = await canvas.convertToBlob({ type: 'image/png' });
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': png })]);
  });
  await at.keyboard.press('Control+v');
}

test('somebody reads back, answers with text, a picture and a file, and the other sees it arrive', async () => {
  await rowOf(page, COLLEAGUE).click();
  await message(page, `第 ${WRITTEN} 条`).waitFor();
  // The wheel works where the mouse is, so it has to be over the list. Each try below scrolls up
  // once more, since older messages are loaded piece by piece.
  await page.locator('.im-content-list').hover();
  await expect
    .poll(async () => {
      await page.mouse.wheel(0, -2000);
      return message(page, '第 1 条').isVisible();
    })
    .toBe(true);

  await editor(page).click();
  await page.keyboard.type('看完了，');
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('没有问题');
  await page.keyboard.press('Enter');
  await message(page, '没有问题').waitFor();
  expect(await editor(page).textContent()).toBe('');

  await pastePicture(page);
  // The paste takes a moment; Enter before the picture is in the editor would send nothing.
  await editor(page).locator('.item-pic').waitFor();
  await page.keyboard.press('Enter');
  await page.locator('.im-content-list-item .msg-bubble-body-img img').last().waitFor();

  writeFileSync(join(folder, '计划.txt'), 'Monday: read.');
  await dropFiles(page, [join(folder, '计划.txt')]);
  await page.getByRole('dialog', { name: '传输文件' }).waitFor();
  await page.keyboard.press('Enter');
  await message(page, '计划.txt').waitFor();

  const there = colleague.page;
  // Text, picture and file make three unread messages. The mark and the notice are checked before
  // the colleague opens the conversation, since reading clears what is unread.
  await rowOf(there, ME).locator('.ses-mark-num', { hasText: '3' }).waitFor();
  const notice = () =>
    there.evaluate((id) => window.__zxDesktop__?.notifyArr.get(id)?.notice.title, SAMPLE.uid);
  await expect.poll(notice).toBe(ME);

  await rowOf(there, ME).click();
  for (const text of ['没有问题', '计划.txt']) await message(there, text).waitFor();
  await there.locator('.im-content-list-item .msg-bubble-body-img img').last().waitFor();
  // Can appear only now that the colleague has opened the conversation.
  await message(page, '没有问题').getByText('已读').waitFor();

  await editor(there).click();
  await there.keyboard.type('好的，谢谢');
  await there.keyboard.press('Enter');
  await message(page, '好的，谢谢').waitFor();
});

/**
 * Reads a store back from the database, not from the page's memory. Without a database the result
 * is "[]", so a poll for a text simply goes on.
 */
const storedBy = (at: Page, store: string): Promise<string> =>
  at.evaluate(async (key) => {
    const pieces: unknown[] = [];
    for await (const piece of window._plIndexedDb?.getPieces(key) ?? []) pieces.push(piece);
    return JSON.stringify(pieces);
  }, store + SAMPLE.uid);

test('started again, the client shows its conversations before the server has answered', async () => {
  // Both stores must have written the last message before the client leaves, or the restarted one
  // would have nothing to show.
  for (const store of ['session_data_', 'message_data_']) {
    await expect.poll(() => storedBy(page, store)).toContain('好的，谢谢');
  }
  await client.leave();
  // The hold and the wait are set up before the start, so that the client's first request can't
  // slip past them.
  const release = server.hold(LIST);
  const asked = server.next(LIST);
  ({ client, page } = await startClient(server, { home: client.home }));
  await rowOf(page, COLLEAGUE).getByText('好的，谢谢').waitFor();
  await rowOf(page, COLLEAGUE).click();
  await message(page, '好的，谢谢').waitFor();
  // The request had been made and was still unanswered while the rows above appeared, so they came
  // from the disk.
  await asked;
  release();
});
