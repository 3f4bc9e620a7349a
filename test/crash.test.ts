/*
 * Crashes the client while a message is on its way, starts it again with the same home folder, and
 * checks that the message is there once for both the user and the server. It does so with the
 * request lost and with only the answer lost.
 */
import { once } from 'node:events';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { type RunningServer, startServer } from '../server/index';
import { chooseServer, FRAME, logIn, startClient, startLoggedIn } from './login-screen';

const CONVERSATION = '羽毛球群';
const SENT_TO_GROUP = '10008';

const open = (page: Page) => page.locator('.ses-main', { hasText: CONVERSATION }).first().click();

const posted = ({ world }: RunningServer, text: string) =>
  [...world.conversations.values()]
    .flatMap(({ messages }) => messages)
    .filter(({ body }) => body.includes(text));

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
  // The loss and the wait for the request are both set up before Enter sends the message.
  server.lose(SENT_TO_GROUP, lost);
  const sent = server.next(SENT_TO_GROUP);
  const text = `Written, and lost: ${lost}`;
  await first.page.keyboard.insertText(text);
  await first.page.keyboard.press('Enter');
  await sent;
  const browser = await first.page.context().browser()?.newBrowserCDPSession();
  // The browser may die before it answers, so a rejected promise is expected here. Nothing is
  // awaited before the next line, so the exit can't be missed.
  browser?.send('Browser.crash').catch(() => {});
  await once(first.client.process, 'exit');

  const { client, page } = await startClient(server, { home: first.client.home });
  // The crash may have taken the login along.
  await page.locator(`${FRAME}, .login-foot .tool`).first().waitFor();
  if (!(await page.locator(FRAME).isVisible())) {
    await chooseServer(page, server.address);
    await logIn(page);
  }
  await open(page);
  const message = page.locator('.im-content-list-item', { hasText: text });
  await message.waitFor();
  const retry = message.getByTitle('重试');
  // A lost request takes a click to send it again. After a lost answer the server already has the
  // message, and the mark must go without one.
  if (lost === 'request') await retry.click();
  await retry.waitFor({ state: 'detached' });
  // Exactly one: sending again must not post a message twice.
  await expect.poll(() => posted(server, text).length).toBe(1);
  expect(await message.count()).toBe(1);
  await client.close();
  await server.close();
});
