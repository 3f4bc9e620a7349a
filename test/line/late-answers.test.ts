/*
 * Holds back the server's answers while the user goes on to do something else, and checks that a
 * late answer then changes neither the open conversation nor the text in the editor. The usual
 * order is to hold a kind of request, start the action that needs it, act otherwise, release the
 * answer and look again after a pause. Server, page and the two other logins are shared, and each
 * test begins in the conversation with 李四 and an empty editor. The last tests also use the
 * messages written shortly before them.
 */
import type { Page } from 'playwright-core';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { SAMPLE } from '../../server/index';
import { type Fields, type Person, startTestServer, type TestServer } from '../../server/testing';
import { im } from '../../varnet/shared/page/event-names';
import { openWriters } from '../tools/two-people';

/** What the client asks the server for. */
const ONE_CONVERSATION = '10016';
const MESSAGES = '10002';
const GROUP = 'im/group/getMemberGroupInfo';
const JOINING = 'im/group/applyJoinGroup';

let server: TestServer;
let page: Page;
let phone: Person;
let lisi: Person;

beforeAll(async () => {
  server = await startTestServer();
  const { browser, writers } = await openWriters(server, [SAMPLE.account]);
  if (!writers[0]) throw new Error('Nobody has logged in');
  ({ page } = writers[0]);
  phone = await server.login(SAMPLE.account, 'phone', '3');
  lisi = await server.login('lisi');
  // Vitest runs a function returned from beforeAll as the cleanup after the tests.
  return async () => {
    await browser.close();
    await server.close();
  };
});
beforeEach(async () => {
  // Going through another conversation first makes the second click a real change, whatever the
  // test before has left open. Waiting for the head keeps the next step from hitting the old
  // conversation.
  await row('王小明').click();
  await expect.poll(head).toBe('王小明');
  await row('李四').click();
  await expect.poll(head).toBe('李四');
  await editor().fill('');
});
afterEach(() => server.forget());

/**
 * The exact title keeps a name from matching a longer one that contains it.
 */
const row = (name: string) =>
  page.locator('.im-session-list li', { has: page.getByTitle(name, { exact: true }) });
const head = () => page.locator('.im-content-head .uname-line > .one-line').textContent();
const editor = () => page.locator('.msg-rich-text-inner');
const message = (text: string) => page.locator('.im-content-list-item', { hasText: text });
const notice = (text: string) => page.locator('.message-notice', { hasText: text });

/** Of 李四 and the user. */
const firstMessage = () =>
  [...server.world.conversations.values()].find(
    ({ ids }) => ids.includes(lisi.uid) && ids.includes(SAMPLE.uid),
  )?.messages[0]?.id;
const uidOf = (account: string) =>
  [...server.world.users.values()].find((user) => user.account === account)?.uid;

/** Opens somebody by the search. Other ways to people who aren't in the list do the same. */
async function open(name: string): Promise<void> {
  await page.getByRole('combobox', { name: '搜索', exact: true }).fill(name);
  await page.locator('.search-panel .search-item', { hasText: name }).first().click();
}

/** Long enough for everything that an answer sets going. */
const settle = () => page.waitForTimeout(1000);

test('a sentence stays with whom it was begun for, whoever answers late', async () => {
  // Held before the opening starts, or the answer might already be there.
  const release = server.hold(ONE_CONVERSATION);
  await open('冯雪');
  await row('李四').click();
  await page.keyboard.type('明天上午');
  release();
  // Nothing should happen now, so there is no element to wait for, and a pause has to do. The same
  // goes for the other pauses after a release.
  await settle();
  // The sentence is finished after the late answer. It arrives whole only if neither focus nor
  // conversation has changed between its two halves.
  await page.keyboard.type('见');
  await page.keyboard.press('Enter');
  await message('明天上午见').waitFor();
  expect(await head()).toBe('李四');
  expect(await row('冯雪').count()).toBe(0);
});

test('while somebody is being opened, nobody types ahead to the one before; going back ends it', async () => {
  const release = server.hold(ONE_CONVERSATION);
  await editor().click();
  await open('黄志远');
  await notice('正在打开“黄志远”').waitFor();
  await page.keyboard.type('谁看得到');
  await settle();
  // The keys went nowhere: they must not reach 李四, whose conversation is still on the screen.
  expect(await editor().textContent()).toBe('');
  expect(await notice('正在打开“黄志远”').isVisible()).toBe(true);
  // Clicking into the editor counts as going back. It ends the opening, so the answer released
  // later finds nobody waiting for it.
  await editor().click();
  await notice('正在打开').waitFor({ state: 'detached' });
  await page.keyboard.type('你好');
  release();
  await settle();
  expect([await head(), await editor().textContent()]).toEqual(['李四', '你好']);

  const releaseToo = server.hold(ONE_CONVERSATION);
  await open('黄志远');
  await notice('正在打开“黄志远”').waitFor();
  await page.locator('.im-content-list').focus();
  await expect
    .poll(async () => {
      // Each round of the poll presses Tab once more, until the focus reaches the part below the
      // messages and the notice goes. This is the same way back as the click above, by keyboard.
      await page.keyboard.press('Tab');
      return notice('正在打开').count();
    })
    .toBe(0);
  expect(await page.locator('.im-footer :focus').count()).toBe(1);
  releaseToo();

  // Nothing is held this time: an undisturbed opening still switches the conversation and puts the
  // focus into the editor.
  await open('黄志远');
  await expect.poll(head).toBe('黄志远');
  await editor().and(page.locator(':focus')).waitFor();
});

test('while somebody is being opened, the Enter of a sentence opens nobody else', async () => {
  await page.evaluate(() => globalThis.__zxImStore__?.action.session.setCurrent(null));
  // Closing a conversation asks for its count, and that request must be over.
  await settle();
  // With the focus on the list, Enter would open its first conversation.
  await page.locator('.im-session-list').focus();
  const release = server.hold(ONE_CONVERSATION);
  // Asks for the conversation by an event instead of the search, which would move the focus away
  // from the list.
  await page.evaluate(([name, place]) => void globalThis.__mainEvent__?.emit(name, place), [
    im.createSession,
    { type: '1', sessionId: uidOf('sunyue') },
  ] as const);
  await page.keyboard.type('ok');
  await page.keyboard.press('Enter');
  await settle();
  // No editor means that Enter has opened none of the listed conversations.
  expect(await editor().count()).toBe(0);
  release();
  await expect.poll(head).toBe('孙悦');
});

test('a conversation that couldn’t be had says so in its place, until it is there', async () => {
  server.answerOnce(ONE_CONVERSATION, { err_code: '10000002', err_msg: '服务器忙' });
  await open('吴婷');
  const failed = page.getByRole('alert').filter({ hasText: '打开“吴婷”失败(服务器忙)' });
  // The failure is answered once, so the second attempt goes through.
  await failed.getByText('重试').click();
  await expect.poll(head).toBe('吴婷');
});

test('a group that was made on the phone opens at once, but not under writing hands', async () => {
  const make = (name: string) => phone.post('im/group/createGroup', { name, members: [lisi.uid] });
  await make('周五聚餐');
  await expect.poll(head).toBe('周五聚餐');
  // Unsent words in the editor are what makes the difference: the first group opened by itself,
  // the second may only appear in the list.
  await editor().fill('我带');
  await make('周六爬山');
  await row('周六爬山').waitFor();
  await settle();
  expect([await head(), await editor().textContent()]).toEqual(['周五聚餐', '我带']);
});

test('a question, and a group that was joined, don’t come between the user and whom he writes to', async () => {
  // The user isn't among the members, so opening the group leads to the question whether to join.
  const made = await lisi.post('im/group/createGroup', {
    name: '读书会',
    members: [uidOf('wangxiaoming')],
  });
  const { group_id } = made.datas as Fields;
  await lisi.post('im/group/updateMemberGroupInfo', { group_id, public_group: '1' });
  const question = page.getByRole('dialog', { name: '加入群聊' });

  const release = server.hold(GROUP);
  await open('读书会');
  await notice('正在打开“读书会”').waitFor();
  // Going back to the editor before the group's data comes must also keep the question from
  // popping up.
  await editor().click();
  release();
  await settle();
  expect(await question.count()).toBe(0);

  await open('读书会');
  await question.waitFor();
  // Held separately from the group's data, so that the user can leave while the joining itself is
  // under way.
  const letIn = server.hold(JOINING);
  await question.getByRole('button', { name: '加入该群' }).click();
  await notice('正在打开“读书会”').waitFor();
  await row('王小明').click();
  await page.keyboard.type('下午');
  letIn();
  // The joining succeeds and the group is listed, although the user has moved on. Only the switch
  // to it must not happen.
  await row('读书会').waitFor();
  await settle();
  expect([await head(), await editor().textContent()]).toEqual(['王小明', '下午']);
});

test('a reader who writes sees what he has written, whichever older page comes then', async () => {
  const write = (at: number) =>
    lisi.ask('10000', {
      to_uid: SAMPLE.uid,
      msg_type: '1',
      msg: JSON.stringify({
        r: { type: '1' },
        u: { uid: lisi.uid },
        dt: [{ txt: { v: `第${at}条` } }],
      }),
    });
  for (let at = 1; at <= 45; at += 1) await write(at);
  await message('第45条').waitFor();
  const release = server.hold(MESSAGES);
  const asked = server.next(MESSAGES);
  await page.locator('.im-content-list').hover();
  await page.mouse.wheel(0, -100_000);
  // The older page has been asked for and is held, so the scrolling back and the writing below
  // happen before it arrives.
  await asked;
  await page.mouse.wheel(0, 100_000);
  await editor().fill('看到了');
  await page.keyboard.press('Enter');
  await message('看到了').waitFor();
  release();
  await settle();
  // Both must be in the list and visible: the older page may neither replace the newest messages
  // nor push the list away from them.
  expect(await message('看到了').isVisible()).toBe(true);
  expect(await message('第45条').isVisible()).toBe(true);
});

test.each([
  ['scrolls', () => page.mouse.wheel(0, -50)],
  [
    'writes',
    async () => {
      await editor().fill('好');
      await page.keyboard.press('Enter');
    },
  ],
])('who %s meanwhile isn’t taken to a message that he wanted to see before', async (_, act) => {
  // Aims at the first message of this conversation. The 45 sentences of the test before lie
  // between it and the end, so a jump there would be noticed.
  const jump = () =>
    page.evaluate(([name, place]) => void globalThis.__mainEvent__?.emit(name, place), [
      im.createSession,
      { type: '1', sessionId: lisi.uid, serverId: firstMessage() },
    ] as const);
  const release = server.hold(MESSAGES);
  await jump();
  await page.locator('.history-loading').waitFor();
  await page.locator('.im-content-list').hover();
  await act();
  // The sign of loading goes while the answer is still held, which shows that the user's own
  // action has ended the jump.
  await page.locator('.history-loading').waitFor({ state: 'detached' });
  release();
  await settle();
  expect(await page.locator('.msg-bubble-box-search').count()).toBe(0);
  expect(await message('第45条').isVisible()).toBe(true);

  // The same jump without interference arrives. Without this check, a jump that never works would
  // pass the test.
  await jump();
  await page.locator('.msg-bubble-box-search').waitFor();
});
