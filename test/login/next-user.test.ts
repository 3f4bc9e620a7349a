/*
 * Checks that an unsent message stays with its writer on a shared client. The first user writes to
 * a group while the server loses the request, then logs out; a second user opens the same group
 * and must not find the words; the first returns and sends them with the retry button.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { startServer } from '../../server/index';
import { logOut, startLoggedIn, typePassword } from '../tools/login-screen';

const GROUP = '桌面端项目组';
const SENT_TO_GROUP = '10008';
const WORDS = '还没有发出去的话';

const open = (page: Page) => page.locator('.ses-main', { hasText: GROUP }).first().click();

test('what could not be sent waits for its writer, unseen by who logs in meanwhile', async () => {
  const server = await startServer();
  const { client, page } = await startLoggedIn(server);
  await open(page);
  server.lose(SENT_TO_GROUP, 'request');
  // Registered before the message is written, so that its request can't be missed.
  const sent = server.next(SENT_TO_GROUP);
  await page.locator('[contenteditable]').first().click();
  await page.keyboard.insertText(WORDS);
  await page.keyboard.press('Enter');
  await sent;
  await logOut(page);

  await typePassword(page, 'lisi');
  await open(page);
  // Once the first message shows, the list is filled, and a count of zero means something.
  await page.locator('.im-content-list-item').first().waitFor();
  expect(await page.getByText(WORDS).count()).toBe(0);
  await logOut(page);

  await typePassword(page);
  await open(page);
  const message = page.locator('.im-content-list-item', { hasText: WORDS });
  await message.getByTitle('重试').click();
  await message.getByTitle('重试').waitFor({ state: 'detached' });
  await client.close();
  await server.close();
});
