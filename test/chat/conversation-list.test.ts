/*
 * Logs a client in to a test server and works through the conversation list: keys, the layout of a
 * row, the context menu, dragging, groups of conversations, messages that ask for attention, and
 * strong notices. One client lives through all tests, so what one of them pins, removes or filters
 * is still so in the next. Where somebody else has to act, the test logs in to the server a second
 * time and posts directly, and the page has to follow by itself.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SAMPLE } from '../../server/index';
import { startTestServer, type TestServer } from '../../server/testing';
import type { Client } from '../tools/launch';
import { startLoggedIn } from '../tools/login-screen';
import { rowOf } from '../tools/opened';

let server: TestServer;
let client: Client;
let page: Page;

beforeAll(async () => {
  server = await startTestServer();
  ({ client, page } = await startLoggedIn(server));
});

afterAll(async () => {
  await client.close();
  await server.close();
});

const row = (name: string) => rowOf(page, name);
const names = () => page.locator('.ses-title').allTextContents();
const opened = () => page.locator('.im-session-list .active .ses-title').textContent();

test('somebody looks through the conversations with the mouse and the keys', async () => {
  await row('李四').waitFor();
  // The order at the start, to which the key presses below refer.
  const [first = '', second = '', third = ''] = await names();

  await row(second).click();
  await expect.poll(opened).toBe(second);
  const editor = page.locator('.msg-rich-text-inner');
  await editor.and(page.locator(':focus')).waitFor();
  // The click has put the focus into the editor, so the list needs it back before the arrow keys
  // can move through it.
  await row(second).focus();
  await page.keyboard.press('ArrowDown');
  await expect.poll(opened).toBe(third);
  // `aria-activedescendant` tells screen readers which conversation was reached.
  const told = page.locator('.im-session-list:focus');
  const reached = await told.getAttribute('aria-activedescendant');
  expect(await page.locator(`[id="${reached}"]`).textContent()).toContain(third);
  await page.locator('.msg-info', { hasText: '按钮的文字定了吗' }).waitFor();
  // After two presses in quick succession, only the conversation that was reached opens, not the
  // one between.
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('ArrowUp');
  await expect.poll(opened).toBe(first);
  // At the top there is nowhere to go; the list must neither wrap round to its end nor lose the
  // open conversation.
  await page.keyboard.press('ArrowUp');
  await expect.poll(opened).toBe(first);
  await page.locator('.msg-info', { hasText: '我下午把包发给测试' }).waitFor();

  // Shift+F10 is the keyboard's way to a context menu. The entry for unpinning shows that the menu
  // belongs to the first conversation, which is pinned.
  await page.keyboard.press('Shift+F10');
  await page.getByRole('menuitem', { name: '取消置顶' }).waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Enter');
  await editor.and(page.locator(':focus')).waitFor();
});

test('a long name has half of its line beside a tag, and the time goes for it', async () => {
  const line = page.locator('.ses-name', { hasText: 'Release Coordination' });
  // A part that doesn't fit wraps below the line and is cut off there, so it counts as seen when
  // its top lies above the line's bottom edge. A missing part is given the bottom itself as its
  // top and so counts as not seen.
  const seen = await line.evaluate((box) => {
    const { bottom, width } = box.getBoundingClientRect();
    const isSeen = (part: Element | null) => (part?.getBoundingClientRect().top ?? bottom) < bottom;
    const title = box.querySelector('.ses-title')?.getBoundingClientRect().width ?? 0;
    const parts = ['.im-tag', 'time'].map((part) => isSeen(box.querySelector(part)));
    return [title >= width / 2, ...parts];
  });
  // In order: the title has at least half of the width, the tag is seen, the time is not.
  expect(seen).toEqual([true, true, false]);
});

test('what is chosen in the menu of a conversation shows in its row', async () => {
  const choose = async (name: string, entry: string) => {
    await row(name).click({ button: 'right' });
    await page.getByRole('menuitem', { name: entry }).click();
  };
  await choose('王小明', '聊天置顶');
  // Another conversation is pinned already, so the newly pinned one may be first or second.
  await expect.poll(async () => (await names()).slice(0, 2)).toContain('王小明');
  await choose('王小明', '标为未读');
  await row('王小明').locator('.ses-mark-num').waitFor();
  await choose('王小明', '消息免打扰');
  // Muting turns the number of unread messages into a mere dot.
  await row('王小明').locator('.ses-mark-dot').waitFor();
  await choose('王小明', '移除会话');
  await expect.poll(names).not.toContain('王小明');
});

test('a picture that is dragged onto a conversation is forwarded there, once that is confirmed', async () => {
  await row('桌面端项目组').click();
  const picture = page.locator('.item-pic').last();
  await picture.dragTo(row('Emma Brown'));
  // Letting go only opens the dialog; the picture is sent by this confirmation.
  await page.getByRole('dialog', { name: '转发消息' }).getByText('确定', { exact: true }).click();
  await row('Emma Brown').getByText('[图片]').waitFor();
});

test('somebody sorts conversations into a group of her own', async () => {
  const ok = (dialog: string) =>
    page.getByRole('dialog', { name: dialog }).getByRole('button', { name: '确定' });
  await row('李四').click({ button: 'right' });
  await page.getByRole('menuitem', { name: '设置分组' }).click();
  await page.getByRole('button', { name: '添加分组' }).click();
  // This name is taken, which is reported while it is being typed.
  await page.keyboard.type('群聊');
  await page.getByText('分组名不能重复').waitFor();
  // The blanks around the name are dropped: the tab below reads exactly `客户`.
  await page.getByRole('textbox', { name: '分组名称' }).fill(' 客户 ');
  await page.keyboard.press('Enter');
  // The new group is ticked at once, as its button now offers to take the choice back.
  await page.getByTitle('取消选择').waitFor();
  await ok('设置分组').click();

  const tabs = () => page.locator('.cls-items > .cls-item > span').allTextContents();
  await expect.poll(tabs).toEqual(['全部', '客户']);
  await page.locator('.cls-items').getByTitle('客户').click();
  await expect.poll(names).toEqual(['李四']);

  // The groups that every user has can be shown and moved in the same dialog.
  await page.getByTitle('切换分组').click();
  await page.getByRole('button', { name: '管理分组' }).click();
  const unread = page.getByRole('row', { name: '未读' });
  await unread.getByTitle('显示在首页').click();
  await unread.getByTitle('拖动').focus();
  // The handle also moves its row by the arrow keys. Four steps bring `未读` in front of `客户`, while
  // `全部` keeps the first place.
  for (let step = 0; step < 4; step += 1) await page.keyboard.press('ArrowUp');
  await ok('管理分组').click();
  await expect.poll(tabs).toEqual(['全部', '未读', '客户']);
});

test('a group that is handed to somebody of another organisation is marked as outside', async () => {
  // The previous test left the list narrowed to one group, where the new conversation would not
  // appear.
  await page.locator('.cls-items').getByTitle('全部').click();
  // The same account on a second device makes the group, so the page learns of it from the server
  // alone.
  const phone = await server.login(SAMPLE.account, 'phone', '3');
  const users = [...server.world.users.values()];
  const owner_uid = users.find(({ account }) => account === 'lucas.weber')?.uid;
  const group = { name: '联合发布', members: [owner_uid] };
  const made = await phone.post('im/group/createGroup', group);
  const tag = row('联合发布').getByText('外部');
  await row('联合发布').waitFor();
  // The later owner is a member from the start, so this shows that an outside member doesn't bring
  // the tag; the handover does. count() doesn't wait, hence the wait for the row before it.
  expect(await tag.count()).toBe(0);
  // `Object()` makes an object even of null or undefined, so a missing answer gives undefined here
  // instead of an exception.
  const group_id = Reflect.get(Object(made.datas), 'group_id');
  await phone.post('im/group/transferGroup', { group_id, owner_uid });
  await tag.waitFor();
});

test('messages that ask for attention are a click away, and dealt with there', async () => {
  const messages = page.locator('.train-list');
  await page.getByTitle('@消息').click();
  await messages.getByText('按钮的文字定了吗').click();
  await page.locator('.msg-info', { hasText: '按钮的文字定了吗' }).waitFor();

  await page.getByTitle('稍后处理').click();
  await messages.getByText('好，我下午把包发给测试').click({ button: 'right' });
  await page.getByRole('menuitem', { name: '已处理' }).click();
  // Once dealt with, the message leaves this list and is found again under `已处理`.
  await expect.poll(() => messages.textContent()).not.toContain('好，我下午把包发给测试');
  await page.getByRole('button', { name: '已处理', exact: true }).click();
  await messages.getByText('好，我下午把包发给测试').waitFor();

  // The conversations come back when this list is closed, which the next line waits for.
  await page.locator('.train-head').getByTitle('关闭').click();
  await row('李四').waitFor();
});

test('a strong notice waits over the window until it has been seen', async () => {
  const colleague = await server.login('lisi');
  const card = page.locator('.call-card');
  const call = (content: string) =>
    colleague.post('call/create', {
      content,
      sms_notice: '0',
      call_notice: '0',
      conversation: { type: '1', targeted: SAMPLE.uid },
      to_users: [{ uid: SAMPLE.uid, cid: SAMPLE.cid }],
    });
  await call('请马上看一下发布群');
  await card.getByText('请马上看一下发布群').waitFor();
  await card.getByRole('button', { name: '立即查看' }).click();
  await page.locator('.msg-info', { hasText: '请马上看一下发布群' }).waitFor();
  await card.waitFor({ state: 'detached' });
  // The user has seen the notice, which answers it. That changes the message on the screen, and
  // must not cause another answer.
  const answers = () => server.received('call/response').length;
  await expect.poll(answers).toBe(1);
  // The poll above ends at the first answer. A second one would come later, so the test waits for
  // a while and counts again.
  await page.waitForTimeout(1000);
  expect(answers()).toBe(1);
});
