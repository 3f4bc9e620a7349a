/*
 * Kills the client while something is being written or sent, starts it again with the same data
 * and checks that nothing is lost and nothing arrives twice. Each test has a server and a client
 * of its own. It stops the sending at a chosen point, waits until the words are in the page's
 * database and only then crashes the client; what comes after works with the page of the new
 * client.
 */
import { once } from 'node:events';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { type RunningServer, SAMPLE, startServer } from '../../server/index';
import {
  chooseServer,
  FRAME,
  type LoginScreen,
  logIn,
  startClient,
  startLoggedIn,
} from '../tools/login-screen';

const CONVERSATION = '羽毛球群';
const SENT_TO_GROUP = '10008';
const UPLOAD = 'file/upload';

const open = (page: Page) => page.locator('.ses-main', { hasText: CONVERSATION }).first().click();

const posted = ({ world }: RunningServer, text: string) =>
  [...world.conversations.values()]
    .flatMap(({ messages }) => messages)
    .filter(({ body }) => body.includes(text));

/** Waits until the words lie on the disk: a busy one takes longer than the way to the server. */
const kept = (page: Page, kind: 'unsent' | 'drafts', words: string) =>
  expect
    .poll(() =>
      page.evaluate(async (key) => {
        const pieces: unknown[] = [];
        // Without a database there is nothing to go through. The result is then an empty list, and
        // the poll goes on.
        for await (const piece of window._plIndexedDb?.getPieces(key) ?? []) pieces.push(piece);
        return JSON.stringify(pieces);
      }, `${kind}_data_${SAMPLE.uid}`),
    )
    .toContain(words);

/** Ends the client between two instructions, and starts it again. */
async function crash({ client, page }: LoginScreen, server: RunningServer): Promise<LoginScreen> {
  const browser = await page.context().browser()?.newBrowserCDPSession();
  // The browser dies before it can answer, so the rejected call is ignored instead of awaited.
  // Nothing is awaited before the next line either, so the exit can't happen unheard.
  browser?.send('Browser.crash').catch(() => {});
  await once(client.process, 'exit');
  // The same home directory gives the new client the data that the old one has left.
  const next = await startClient(server, { home: client.home });
  // The login may not have been saved before the crash.
  await next.page.locator(`${FRAME}, .login-foot .tool`).first().waitFor();
  if (!(await next.page.locator(FRAME).isVisible())) {
    await chooseServer(next.page, server.address);
    await logIn(next.page);
  }
  await open(next.page);
  return next;
}

test.each([
  ['before the server has it', 'request'],
  ['before its answer comes', 'answer'],
] as const)('what was written outlives a crash %s', async (_when, lost) => {
  const server = await startServer();
  const first = await startLoggedIn(server);
  // Also for people who want no offline data on this machine.
  await first.page.evaluate(() => globalThis.__zxMainStore__?.action.mainInfo.setLocaIdxDb(false));
  await open(first.page);
  await first.page.locator('[contenteditable]').first().click();
  // Set up before the typing, because Enter may send at once.
  server.lose(SENT_TO_GROUP, lost);
  const sent = server.next(SENT_TO_GROUP);
  const text = `Written, and lost: ${lost}`;
  await first.page.keyboard.insertText(text);
  await first.page.keyboard.press('Enter');
  await sent;
  // A crash before the words are stored would test something else. The server having seen the
  // request says nothing about the disk.
  await kept(first.page, 'unsent', text);
  const { client, page } = await crash(first, server);
  const message = page.locator('.im-content-list-item', { hasText: text });
  await message.waitFor();
  const retry = message.getByTitle('重试');
  // A lost request has to be sent again by hand. If only the answer was lost, the server has the
  // message, and the sign for trying again goes away by itself.
  if (lost === 'request') await retry.click();
  await retry.waitFor({ state: 'detached' });
  // Exactly one in both cases: a second copy would mean that the client had sent anew what the
  // server already had.
  await expect.poll(() => posted(server, text).length).toBe(1);
  expect(await message.count()).toBe(1);
  await client.close();
  await server.close();
});

test('what was being written outlives a crash', async () => {
  const server = await startServer();
  const first = await startLoggedIn(server);
  await open(first.page);
  await first.page.locator('[contenteditable]').first().click();
  const text = 'Written, and not yet sent';
  await first.page.keyboard.insertText(text);
  await kept(first.page, 'drafts', text);
  const { client, page } = await crash(first, server);
  await page.locator('[contenteditable]', { hasText: text }).waitFor();
  await client.close();
  await server.close();
});

/** Pastes a picture into the editor, as from a screenshot. */
async function pastePicture(): Promise<void> {
  // Runs inside the page, so it can use nothing from this module, only what the browser offers.
  const canvas = Object.assign(document.createElement('canvas'), { width: 120, height: 80 });
  canvas.getContext('2d')?.fillRect(10, 10, 60, 40);
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
  const clipboardData = new DataTransfer();
  clipboardData.items.add(new File(blob ? [blob] : [], 'drawing.png', { type: 'image/png' }));
  // It has to bubble and be cancelable to behave like a real paste for listeners further up.
  const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  document.querySelector('[contenteditable]')?.dispatchEvent(event);
}

test('a picture that was on its way goes out after a crash', async () => {
  const server = await startServer();
  const first = await startLoggedIn(server);
  await open(first.page);
  await first.page.locator('[contenteditable]').first().click();
  await first.page.evaluate(pastePicture);
  await first.page.locator('[contenteditable] img').waitFor();
  server.hold(UPLOAD);
  // Waits until the upload has begun and is held. The crash then falls between the picture's
  // upload and the message that carries it.
  const begun = server.next(UPLOAD);
  await first.page.keyboard.press('Enter');
  await begun;
  await kept(first.page, 'unsent', 'drawing.png');
  const { client, page } = await crash(first, server);
  // Listens before the click, so that a quick message isn't missed.
  const sent = server.next(SENT_TO_GROUP);
  await page.getByTitle('重试').click();
  expect(String((await sent).data.msg)).toContain('drawing.png');
  await client.close();
  await server.close();
});
