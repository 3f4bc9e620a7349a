/*
 * Offers files to the composer of a real browser, by dropping or choosing them, and follows them
 * through the dialog into the messages. One server, one logged-in page and one temporary folder
 * serve all tests: file() writes what is to be sent, drop() lets it go over the window, and row()
 * and message() find it in the dialog or in the conversation. Escape closes a dialog left open by
 * the test before. Some tests hold the server's uploads to look at the state in between.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import JSZip from 'jszip';
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type RunningServer, SAMPLE, startServer } from '../../server/index';
import { openWriters } from '../tools/two-people';

let server: RunningServer;
let browser: Browser;
let page: Page;
const folder = mkdtempSync(join(tmpdir(), 'pellin-files-'));

/**
 * Writes a file into the temporary folder and returns its full path. The name may contain folders,
 * as in `照片/sub/二.txt`; the parent is created first, and one that exists already does no harm.
 */
function file(name: string, content: string | Buffer): string {
  const path = join(folder, name);
  mkdirSync(join(path, '..'), { recursive: true });
  writeFileSync(path, content);
  return path;
}

beforeAll(async () => {
  server = await startServer();
  const started = await openWriters(server, [SAMPLE.account]);
  browser = started.browser;
  page = started.writers[0]?.page as Page;
  await page
    .locator('.im-session-list li', { has: page.getByTitle('李四', { exact: true }) })
    .click();
  await page.locator('.im-footer').waitFor();
});

beforeEach(async () => {
  await page.keyboard.press('Escape');
  // "hidden" also holds when there is no dialog at all, so this passes at once in the usual case.
  await dialog().waitFor({ state: 'hidden' });
});

afterAll(async () => {
  await browser.close();
  await server.close();
  rmSync(folder, { recursive: true });
});

const dialog = () => page.getByRole('dialog', { name: '传输文件' });
const row = (name: string) => dialog().locator('li', { hasText: name });
const message = (text: string) => page.locator('.im-content-list-item', { hasText: text }).last();

/** What the system does when the user lets go of files over the window. */
async function drop(...files: string[]): Promise<void> {
  // The DevTools protocol takes paths and lets the browser build the dropped entries itself. That
  // is what makes a folder arrive as a folder.
  const session = await page.context().newCDPSession(page);
  const data = { items: [], files, dragOperationsMask: 1 };
  // The order is that of a real drag: a drop counts only where the page has accepted the drag
  // before it.
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await session.send('Input.dispatchDragEvent', { type, x: 600, y: 300, data });
  }
  await session.detach();
}

test('a dropped folder is packed with its sub-folders and its empty ones', async () => {
  file('照片/一.txt', 'one');
  file('照片/sub/二.txt', 'two');
  // This folder holds no file, so it can survive only as an entry of its own in the archive, the
  // one that ends with a slash below.
  mkdirSync(join(folder, '照片/sub/空'));
  await drop(join(folder, '照片'));
  await row('照片.zip').getByText('打包成功').waitFor();
  await page.keyboard.press('Enter');
  // The wait starts before the click, since a download that began earlier would be missed.
  const download = page.waitForEvent('download');
  await message('照片.zip').getByText('下载').click();
  const { files } = await JSZip.loadAsync(readFileSync(await (await download).path()));
  // sort() compares code units, so `sub` comes before `一`. Folders that have content get no entry
  // of their own.
  expect(Object.keys(files).sort()).toEqual(['照片/sub/二.txt', '照片/sub/空/', '照片/一.txt']);
});

test('what can not be sent holds up the others until it is taken out', async () => {
  await drop(file('empty.txt', ''), file('plan.txt', 'Monday'));
  await row('empty.txt').getByText('不能发送空文件').waitFor();
  const send = dialog().getByRole('button', { name: '发送(Enter)' });
  expect(await send.isDisabled()).toBe(true);
  // Enter must not get round the disabled button: the good file still has to be waiting
  // afterwards.
  await page.keyboard.press('Enter');
  expect(await row('plan.txt').isVisible()).toBe(true);
  await row('empty.txt').getByRole('button', { name: '移除' }).click();
  // Waits until the button is enabled again, as Enter would do nothing before that.
  await send.and(page.locator(':enabled')).waitFor();
  await page.keyboard.press('Enter');
  await message('plan.txt').waitFor();
});

test('files that are dropped on half a sentence are sent by Enter, and the sentence stays', async () => {
  const editor = page.locator('.msg-rich-text-inner');
  await editor.click();
  await page.keyboard.type('see the');
  // The caret is still in the editor here, so the dialog has to take over the keys; otherwise
  // Enter would send the unfinished sentence.
  await drop(file('draft.txt', 'Tuesday'));
  await row('draft.txt').waitFor();
  await page.keyboard.press('Enter');
  await message('draft.txt').waitFor();
  // The editor has the keys again once the dialog has gone.
  await page.waitForFunction(() => document.activeElement?.matches('.msg-rich-text-inner'));
  await page.keyboard.type(' file');
  expect((await editor.innerText()).trim()).toBe('see the file');
  // The draft would otherwise still be there in the tests that follow.
  await editor.fill('');
});

test('whoever has sent what he chose goes on writing', async () => {
  const chooser = page.waitForEvent('filechooser');
  await page.getByTitle('发送文件', { exact: true }).click();
  await (await chooser).setFiles(file('chosen.txt', 'this one'));
  await row('chosen.txt').waitFor();
  await page.keyboard.press('Enter');
  await message('chosen.txt').waitFor();
  await page.waitForFunction(() => document.activeElement?.matches('.msg-rich-text-inner'));
});

/**
 * Switches through the store instead of the list, which also works while the dialog or a file
 * chooser is open.
 */
const open = (id: string) =>
  page.evaluate((one) => globalThis.__zxImStore__?.action.session.setCurrent(one), id);
/** The open conversation, and one with somebody else. */
const places = () =>
  page.evaluate(() => {
    const { current, sessionInfo } = globalThis.__zxImStore__?.state.session ?? {};
    const others = [...(sessionInfo?.values() ?? [])].filter(({ id }) => id !== current);
    return [current ?? '', others.find(({ type }) => type === '1')?.id ?? ''] as const;
  });
/**
 * The editor follows the store with a delay. Waiting for its own `sessionId` makes sure that what
 * comes next meets the new conversation.
 */
const isWritingTo = (place: string) =>
  page.waitForFunction((id) => window._msgInputCom?.sessionId === id, place);

test('files wait with their conversation while another one is open', async () => {
  const [here, there] = await places();
  await drop(file('offer.txt', 'for one alone'));
  await row('offer.txt').waitFor();
  await open(there);
  await isWritingTo(there);
  await dialog().waitFor({ state: 'hidden' });
  await open(here);
  await row('offer.txt').waitFor();
  await dialog().getByRole('button', { name: '发送(Enter)' }).click();
  await message('offer.txt').waitFor();
});

test('what was chosen is for whom it was chosen, also when another conversation has opened meanwhile', async () => {
  const [here, there] = await places();
  // Asks for a file in one conversation, answers while the other is open, and returns. The file
  // has to turn up where the question was asked.
  const choose = async (chosen: string) => {
    const chooser = page.waitForEvent('filechooser');
    await page.getByTitle('发送文件', { exact: true }).click();
    const asked = await chooser;
    await open(there);
    await isWritingTo(there);
    await asked.setFiles(chosen);
    await open(here);
    await isWritingTo(here);
  };
  await choose(file('secret.txt', 'for one alone'));
  await row('secret.txt').waitFor();
  await page.keyboard.press('Escape');
  await dialog().waitFor({ state: 'hidden' });
  // A single picture goes into the editor instead of the dialog, so this is a second path with the
  // same rule. `png` is declared further down, but is set by the time a test runs.
  await choose(file('secret.png', png));
  await page.locator('.msg-rich-text-inner img').waitFor();
  await page.locator('.msg-rich-text-inner').fill('');
});

test('more than nine are refused, also together with those that wait', async () => {
  const nine = Array.from({ length: 9 }, (_, number) => file(`${number}.txt`, 'some'));
  await drop(...nine.slice(0, 7));
  await row('6.txt').waitFor();
  // Seven wait already, so three more would make ten. The whole drop is refused and the count
  // stays at seven, not filled up to nine.
  await drop(...nine.slice(0, 3));
  await page.getByText('单次发送内容不能超过 9 个。').waitFor();
  expect(await dialog().locator('li').count()).toBe(7);
  // The two that are left make exactly nine, which is still allowed.
  await drop(...nine.slice(7));
  await expect.poll(() => dialog().locator('li').count()).toBe(9);
});

const png = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

test('files and pictures stand in the order in which they were offered, also when all have arrived', async () => {
  // Looks at the last three entries of the open conversation in the store. An entry has arrived
  // once its `serverId` differs from its `clientId`; until then both are the same.
  const last = () =>
    page.evaluate(() => {
      const { session, message } = globalThis.__zxImStore__?.state ?? {};
      const entries = message?.messageList.get(session?.current ?? '')?.slice(-3) ?? [];
      const shown = entries.flatMap(({ id }) => message?.messageInfo.get(id) ?? []);
      return {
        names: shown.map(({ msg }) => msg.client_dt?.[0]?.name),
        haveArrived: shown.every(({ clientId, serverId }) => clientId !== serverId),
      };
    });
  // With the uploads held, the order can be checked before any of them has finished, and again
  // after the release.
  const release = server.hold('file/upload');
  const names = ['1.png', '2.txt', '3.png'];
  await drop(...names.map((name) => file(name, name.endsWith('png') ? png : 'text')));
  await row('2.txt').waitFor();
  await page.keyboard.press('Enter');
  await expect.poll(last).toEqual({ names, haveArrived: false });
  release();
  await expect.poll(last).toEqual({ names, haveArrived: true });
});

test('pictures alone go into the message', async () => {
  await drop(file('a.png', png), file('b.png', png));
  await expect.poll(() => page.locator('.im-footer .item-pic').count()).toBe(2);
  expect(await dialog().isVisible()).toBe(false);
});

test('an upload shows how far it is, and ends when the user cancels it', async () => {
  // Three upload requests get through and the rest are held, so the progress rises above zero and
  // then stands still short of the end.
  server.pass('file/upload', 3);
  const release = server.hold('file/upload');
  await drop(file('film.bin', Buffer.alloc(40_000_000, 'film')));
  await row('film.bin').waitFor();
  await page.keyboard.press('Enter');
  const shown = message('film.bin');
  await shown.waitFor();
  // The pattern accepts 1 to 99, so neither a start at 0 nor a finished 100 passes for progress.
  await shown.getByText(/文件上传中\([1-9]\d?%\)/).waitFor();
  await shown.getByText('取消').click();
  await shown.waitFor({ state: 'detached' });
  // Counted after the cancelling and before the release. If the upload were still alive, the
  // release would let it send further parts, and the 300 ms give them time to show up.
  const sent = server.received('file/upload').length;
  release();
  await page.waitForTimeout(300);
  expect(server.received('file/upload').length).toBe(sent);
  expect(await shown.count()).toBe(0);
});
