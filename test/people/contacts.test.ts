/*
 * Works the contacts page against a test server, with colleagues acting through the server while
 * the page watches. One page serves the tests up to the last, which opens its own, so their order
 * matters: a test starts from the lists and cards that the previous one left open. Server answers
 * are made to fail ahead of the click that asks for them. Changes made by others are then awaited
 * in the lists, the counts in their titles and the open card.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SAMPLE, status } from '../../server/index';
import { type Fields, type Person, startTestServer, type TestServer } from '../../server/testing';
import { openWriters, type Writer } from '../tools/two-people';

let server: TestServer;
let browser: Browser;
let me: Writer;
let page: Page;
/** A colleague, and a contact in another organisation. */
let lisi: Person;
let emma: Person;

beforeAll(async () => {
  server = await startTestServer();
  const started = await openWriters(server, [SAMPLE.account]);
  browser = started.browser;
  me = started.writers[0] as Writer;
  page = me.page;
  lisi = await server.login('lisi');
  emma = await server.login('emma.brown');
  await page.getByTitle('通讯录', { exact: true }).click();
});

afterAll(async () => {
  await browser.close();
  await server.close();
});

/** The title of a list, and a row of the one that is open. */
const title = (name: string) => page.locator('.collapse-title', { hasText: name });
const row = (name: string) =>
  page.locator('.collapse-item-active [role=treeitem]', {
    has: page.getByTitle(name, { exact: true }),
  });
const card = (name: string) => page.getByRole('region', { name, exact: true });

test('the keys alone lead from the organisation to somebody, and to the chat with him', async () => {
  await title('明远科技有限公司').click();
  await row('产品研发中心').waitFor();
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  // Tab goes from the title into the tree, Home to its first row, and ArrowRight unfolds that row.
  await press('Tab', 'Home', 'ArrowRight');
  await row('何伟').waitFor();
  await press('ArrowLeft');
  await row('何伟').waitFor({ state: 'detached' });
  // The first ArrowRight unfolds the row again, the second steps to the first person in it, and
  // Enter shows his card.
  await press('ArrowRight', 'ArrowRight', 'Enter');
  await card('何伟').getByText('hewei@mingyuan.example').waitFor();
  await card('何伟').getByRole('button', { name: '发消息' }).click();
  await page.locator('.panel-im-mainBox').getByText('何伟').first().waitFor();
  // Sending a message has led away to the chat. The next test looks for a row of the organisation
  // at once, so the contacts must be open again.
  await page.getByTitle('通讯录', { exact: true }).click();
});

test('whoever goes on with the arrow keys after a click sees where he is', async () => {
  await row('产品研发中心').click();
  await page.keyboard.press('ArrowDown');
  const reached = page.locator('.collapse-item-active .reached');
  // The outline is polled, since the style may be read before the page has dealt with the key.
  await expect
    .poll(() => reached.evaluate((one) => getComputedStyle(one).outlineStyle))
    .toBe('solid');
});

test('what couldn’t be had of another organisation is asked for again', async () => {
  await title('合作企业').click();
  // One request fails, so the press on 重试 gets the real answer. This has to be set before the
  // click below, which sends the request.
  server.answerOnce('2006', { err_code: '10000002', err_msg: 'busy' });
  await row('Harbour & Vale Design').click();
  const failed = page.locator('.collapse-item-active .note');
  await failed.getByText('重试').click();
  await row('Client Partners').click();
  await row('Emma Brown').filter({ hasText: '联系人' }).click();
  await card('Emma Brown').waitFor();
});

test('groups follow what others do to them, and so does the one that is shown', async () => {
  await title('我的群聊').click();
  await row('我加入的群').click();
  // 李四 makes the group, so the user is a plain member of it and it appears among those he has
  // joined. The id serves the later changes.
  const { group_id } = (
    await lisi.post('im/group/createGroup', {
      name: '周五聚餐',
      members: [SAMPLE.uid],
    })
  ).datas as Fields;
  await row('周五聚餐').click();
  await card('周五聚餐').getByText('李四').waitFor();

  // The card is left open here. Both the row and the card must take the new name without a click.
  await lisi.post('im/group/updateMemberGroupInfo', { group_id, name: '周六聚餐' });
  await row('周六聚餐').waitFor();
  await card('周六聚餐').waitFor();

  // As a manager the user finds the group in another folder: the joined ones then count 5 and the
  // managed ones 2. That folder has to be unfolded before the row can be clicked again.
  await lisi.post('im/group/setGroupManager', { group_id, manager_uids: [SAMPLE.uid] });
  await row('我加入的群').getByText('（5）').waitFor();
  await row('我管理的群').filter({ hasText: '（2）' }).click();
  await row('周六聚餐').click();
  await card('周六聚餐').waitFor();

  // With the group gone its card can't stay either, and the picture for an empty choice takes its
  // place.
  await lisi.post('im/group/dismissGroup', { group_id });
  await row('周六聚餐').waitFor({ state: 'detached' });
  await page.getByAltText('未选择联系人').waitFor();
});

test('who becomes a contact joins the list, and whoever ends it leaves', async () => {
  await title('外部联系人（2）').click();
  await page.getByRole('button', { name: '集群组织查询' }).click();
  await page.getByRole('dialog').getByText('2、Harbour & Vale Design').waitFor();
  await page.keyboard.press('Escape');

  await row('Emma Brown').click();
  await card('Emma Brown').waitFor();
  // Emma ends it from her side. The title falls from 2 to 1, and her card, which was open, closes.
  await emma.post('cloud/contactor/remove', { contactor_uid: SAMPLE.uid });
  await title('外部联系人（1）').waitFor();
  await page.getByAltText('未选择联系人').waitFor();

  // Emma adds the user first, then the page adds her. Her row and the count of 2 are awaited after
  // both.
  await emma.post('cloud/contactor/add', { contactor_uid: SAMPLE.uid });
  await page.evaluate(
    (contactor_uid) => globalThis.__mainIo__?.cloudContacts.GoAddContacts({ contactor_uid }),
    emma.uid,
  );
  await row('Emma Brown').waitFor();
  await title('外部联系人（2）').waitFor();
  // `me` has been in use since `beforeAll`, so this covers errors gathered during the earlier
  // tests too.
  expect(me.errors).toEqual([]);
});

test('what fails when the contacts are first opened comes by itself, and nobody counts what isn’t known', async () => {
  // The shared page has already loaded its contacts, so a first opening needs another browser. The
  // `page` and `title` below hide the outer ones; `row` and `card` would still look at the shared
  // page.
  const own = await openWriters(server, ['hewei']);
  const { page } = own.writers[0] as Writer;
  // Shorter pauses between attempts keep the test quick. They are set before the contacts are
  // opened, so the first failure already meets them.
  await page.evaluate(() =>
    Object.assign(globalThis.__zxOverdue__?.pauses ?? {}, { first: 20, longest: 200 }),
  );
  const title = (name: string) => page.locator('.collapse-title', { hasText: name });
  // Failures are laid in for more attempts than the test should see: 500 rounds of 4 make 2000.
  // Were they to run out early, a list would load before its failure had been checked.
  for (let times = 0; times < 500; times += 1) {
    server.answerOnce('cloud/cluster', status(502));
    for (const name of ['2001', '2006', '2015']) server.answerOnce(name, { err_code: '500' });
  }
  await page.getByTitle('通讯录', { exact: true }).click();
  // `nth(1)` is the second such title, so this waits until two lists have failed.
  await title('组织架构加载失败').nth(1).waitFor();
  await title('外部联系人').click();
  await page.locator('.collapse-item-active').getByText('加载失败').waitFor();
  // The whole text is compared, so a count in brackets, even a 0, would fail here.
  expect(await title('外部联系人').textContent()).toBe('外部联系人');

  // Drops the failures that are left. Nothing is clicked from here on: the lists must come through
  // the page's own attempts.
  server.forget();
  await title('明远科技有限公司').waitFor();
  await title('合作企业').waitFor();
  await title('外部联系人（').waitFor();
  await own.browser.close();
});
