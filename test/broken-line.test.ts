/*
 * Drives a browser page against a running server whose `world` the tests change directly, so the
 * client has to catch up with changes made while it could not hear of them. One test cuts the
 * connection, the other leaves the client's page altogether. Each then alters the server's state
 * in the gap and waits for the page to show the result. Each test opens its own server and page
 * and closes them as its last step, so neither depends on the other.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { SAMPLE } from '../server/index';
import { removeMember } from '../server/world/groups';
import { read } from '../server/world/inbox';
import { aliasesOf } from '../server/world/keepings';
import { singleWith } from '../server/world/messages';
import { openInBrowser } from './opened';

const GROUP = '桌面端项目组';

const rowOf = (page: Page) => (name: string) =>
  page.locator('.im-session-list li', { has: page.getByTitle(name, { exact: true }) });

test('who was cut off hears of what changed meanwhile, without logging in anew', async () => {
  const { server, page, close } = await openInBrowser();
  const { world } = server;
  const row = rowOf(page);
  await row(GROUP).click();
  const group = [...world.groups.values()].find(({ name }) => name === GROUP);
  const colleague = [...world.users.values()].find(({ name }) => name === '李四');
  const last = [...(group?.members.keys() ?? [])].at(-1);
  if (!group || !colleague || !last) throw new Error('The sample lacks its people');
  const count = group.members.size;
  await page.getByText(`(${count})`, { exact: true }).waitFor();

  // Both changes must fall between the two calls, so that the page can learn of them only after
  // its connection is back.
  const comeBack = server.goOffline();
  aliasesOf(world, SAMPLE.uid).set(colleague.uid, { alias: '老李', description: '' });
  removeMember(group, last);
  comeBack();
  await row('老李').waitFor();
  // The size was read before the removal, so a header of (8) has to become (7).
  await page.getByText(`(${count - 1})`, { exact: true }).waitFor();
  // This needs no waiting, because the row with the alias is already there; the old name must not
  // be left beside it.
  expect(await row('李四').count()).toBe(0);
  await close();
});

test('what others have read while the client was closed is no longer unread at its next start', async () => {
  const { server, page, close } = await openInBrowser();
  const { world, address } = server;
  const row = rowOf(page);
  // The stores write half a minute after the last change, unless they are told before they begin.
  await page.addInitScript(() => {
    // An init script runs before the page's own scripts, when the store object does not exist yet.
    // It therefore looks every millisecond, sets the delays once and stops. The reload below is
    // needed for it to take effect.
    const timer = setInterval(() => {
      if (!window._plIndexedDb) return;
      clearInterval(timer);
      Object.assign(window._plIndexedDb, { sesStoreSetDelay: 100, msgStoreSetDelay: 100 });
    }, 1);
  });
  await page.reload();
  await row('李四').click();
  await page.getByRole('textbox', { name: '消息输入框' }).click();
  await page.keyboard.type('看到了吗');
  await page.keyboard.press('Enter');
  await row(GROUP).click();
  await row('李四').getByText('[未读]').waitFor();
  // Joins all pieces under the key into one string, so the test need not know how they are
  // divided. While the database is absent this gives an empty string, and the poll asks again.
  const stored = () =>
    page.evaluate(async (key) => {
      let all = '';
      for await (const piece of window._plIndexedDb?.getPieces(key) ?? []) {
        all += JSON.stringify(piece);
      }
      return all;
    }, `message_data_${SAMPLE.uid}`);
  // The message must be stored before the page is left, or the next start would have no old state
  // to correct.
  await expect.poll(stored).toContain('看到了吗');

  // Leaving the client's page first means that no running client sees the reading happen.
  await page.goto('about:blank');
  const colleague = [...world.users.values()].find(({ name }) => name === '李四')?.uid ?? '';
  const conversation = singleWith(world, SAMPLE.uid, colleague);
  const ids = conversation.messages.map(({ id }) => id);
  read(world, conversation, colleague, ids);
  await page.goto(address);
  await row('李四').getByText('[已读]').waitFor();
  await close();
});
