/*
 * Opens the cards of people from the places that lead to them, and changes what can be changed
 * there. A card is a dialog that bears the person's name, so most steps find it by name and wait
 * until it appears or goes. The server runs in the same process: tests look up ids in its world,
 * alter a user there, or make its next answer fail. Page and server are shared, so remarks,
 * contacts and open conversations carry over from one test to the next.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import type { RunningServer } from '../../server/index';
import { openInBrowser, rowOf } from '../tools/opened';

const GROUP = '桌面端项目组';

let server: RunningServer;
let page: Page;

beforeAll(async () => {
  const opened = await openInBrowser();
  ({ server, page } = opened);
  // Vitest runs a function returned from `beforeAll` once the tests are over, so no `afterAll` is
  // needed.
  return opened.close;
});

const row = (name: string) => rowOf(page, name);
const card = (name: string) => page.getByRole('dialog', { name, exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The label may match any part of a row's text, and the search stays within the card of that
 * person.
 */
const field = (name: string, label: string) =>
  card(name).locator('.detail-rows > div', { hasText: label });
/**
 * Gives the first user of that name, or undefined if there is none.
 */
const uidOf = (name: string) =>
  [...server.world.users.values()].find((user) => user.name === name)?.uid;
const isGone = (name: string) => card(name).waitFor({ state: 'detached' });

/**
 * Draws a black PNG of 300 by 200 in the page. The bytes leave it as a plain array of numbers,
 * from which the test builds a Buffer.
 */
const picture = () =>
  page.evaluate(async () => {
    const canvas = new OffscreenCanvas(300, 200);
    canvas.getContext('2d')?.fillRect(0, 0, 300, 200);
    const data = await canvas.convertToBlob({ type: 'image/png' });
    return [...new Uint8Array(await data.arrayBuffer())];
  });

test('the user changes what others read of him, and his picture', async () => {
  const own = page.locator('.panel-frame-top .ulogo-wrap');
  await own.click();
  await button('编辑“座机”').click();
  await page.keyboard.press('Control+a');
  // 21 characters are one more than the limit of 20. The refusal must leave the field open and
  // focused, because the next keys select and replace its text without another click.
  await page.keyboard.type('1'.repeat(21));
  await page.keyboard.press('Enter');
  await page.getByText('输入字符超出最大按长度(20)').waitFor();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('8021');
  await page.keyboard.press('Enter');
  // The edit button is back once the field has closed, which shows that the shorter number was
  // accepted.
  await button('编辑“座机”').waitFor();

  await button('编辑“个性签名”').click();
  await page.keyboard.type('never kept');
  // Escape has to end the editing but not close the card, or the edit button below couldn't be
  // pressed.
  await page.keyboard.press('Escape');
  await button('编辑“个性签名”').click();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('看 https://mingyuan.example');
  // Leaving the field saves it too.
  await button('编辑“工作状态”').click();
  await page.getByRole('dialog', { name: '设置工作状态' }).getByText('专注中').click();
  await button('应用').click();
  await field('张三', '工作状态').getByText('专注中').waitFor();
  await field('张三', '个性签名').getByRole('link', { name: 'https://mingyuan.example' }).waitFor();

  // Kept for comparison, since the address of the new picture isn't known beforehand.
  const before = await own.locator('img').getAttribute('src');
  const chooser = card('张三').getByLabel('更换头像').last();
  // An empty buffer will do, as the file is turned down for its kind before a picture is needed.
  await chooser.setInputFiles({ name: 'me.gif', mimeType: 'image/gif', buffer: Buffer.from('') });
  await page.getByText('头像图片仅支持jpg、png').waitFor();
  const buffer = Buffer.from(await picture());
  // The capital ending is on purpose: `me.PNG` must pass the same check that stopped `me.gif`.
  await chooser.setInputFiles({ name: 'me.PNG', mimeType: 'image/png', buffer });
  await page.locator('.cropper-view-box').waitFor();
  await button('确定').click();
  // Saving takes a while after the click, hence the poll. The picture at the top of the window
  // must change, not just the one on the card.
  await expect.poll(() => own.locator('img').getAttribute('src')).not.toBe(before);

  await page.keyboard.press('Escape');
  await isGone('张三');
  // The card is opened afresh, so the number is read from what was kept and not from the field
  // that was typed in.
  await own.click();
  await field('张三', '座机').getByText('8021').waitFor();
  expect(await button('发消息').count()).toBe(0);
  await button('关闭').click();
  await isGone('张三');
});

test('a colleague gets a remark, shows his number, and leads to a common group', async () => {
  await row(GROUP).click();
  await page.getByTitle(`名称：${GROUP}`).click();
  const members = page.getByRole('complementary', { name: '设置', exact: true });
  await members.getByTitle('李四', { exact: true }).click();
  await button('编辑备注').click();
  await page.keyboard.type('组长');
  // The first save fails and the second goes through. The message joins the page's own words to
  // the `err_msg` given here.
  server.answerOnce('gointerface/alias/set', { err_code: '1', err_msg: '服务器忙' });
  await button('保存').click();
  await page.getByText('备注信息保存失败：服务器忙').waitFor();
  // What he has written is still there.
  await button('保存').click();
  await field('李四', '备注名称').getByText('组长').waitFor();
  await button('编辑备注').click();
  // Meanwhile he writes a note about him at his phone.
  await page.evaluate(async (ptg) => {
    // Stands for the change made elsewhere: it goes through the page's main object and not through
    // the form, which stays open meanwhile.
    const note = { ptg, type: 1, alias: '组长', description: '会日语' };
    await globalThis.__mainIo__?.user.GoSetAlias(note);
  }, uidOf('李四'));
  // Waits until the note has reached the card. The keys that follow go to the name field, so the
  // arrival mustn't close it or take its focus.
  await field('李四', '备注描述').getByText('会日语').waitFor();
  await page.keyboard.press('Control+a');
  await page.keyboard.type('老李');
  await page.keyboard.press('Enter');
  await field('李四', '备注名称').getByText('老李').waitFor();
  // Saving the name mustn't wipe the description, which arrived after the form had been opened.
  expect(await field('李四', '备注描述').textContent()).toContain('会日语');

  // The number stands behind a button. Pressing it shows the number and also sends an audit record
  // that names the person looked at.
  await field('李四', '手机').getByRole('button').click();
  await field('李四', '手机').getByText('13800000002').waitFor();
  const [log] = server.received('gointerface/audit');
  expect(JSON.stringify(log)).toContain('查看了李四');
  // What lies below the card takes no press in it for one beside itself.
  expect(await members.isVisible()).toBe(true);

  await field('李四', '共同群聊').getByRole('button').click();
  await page
    .getByRole('dialog', { name: /^共同群聊/ })
    .getByTitle('产品设计讨论')
    .click();
  // Choosing the common group closes the card as well as the list, and the window changes to that
  // conversation.
  await isGone('李四');
  await page.getByTitle('名称：产品设计讨论').waitFor();
});

test('a mention and a picture in the messages show the person', async () => {
  await row('产品设计讨论').click();
  await page.locator('.im-content-list [data-type=at]', { hasText: '张三' }).first().click();
  await card('张三').waitFor();
  // A press in the corner, outside the card, closes it.
  await page.mouse.click(5, 5);
  await isGone('张三');
  // Takes the last message by somebody else, whoever that is. The name isn't known, so the check
  // below counts dialogs of any name.
  await page.locator('.im-content-list-item:not(.is-self) .ulogo-wrap').last().click();
  await button('发消息').click();
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0);
  await page.locator('.is-single-item').first().waitFor();
});

test('somebody of another organisation is found and asked, and a contact is given up', async () => {
  await page.getByTitle('添加联系人').first().click();
  await page.getByRole('menuitem', { name: '添加联系人' }).click();
  await page.keyboard.type('mei');
  await button('添加').click();
  // The first request fails. The form is then opened again with 加为联系人, and the greeting must still
  // be in it, so that the second request can go without typing it anew.
  server.answerOnce('cloud/contactor/add', { err_code: '10009324', err_msg: '服务器忙' });
  const greeting = card('Mei Tanaka').getByRole('textbox');
  await greeting.fill('项目上见过');
  await card('Mei Tanaka').getByRole('button', { name: '发送' }).click();
  await card('Mei Tanaka').getByRole('button', { name: '加为联系人' }).click();
  expect(await greeting.inputValue()).toBe('项目上见过');
  await card('Mei Tanaka').getByRole('button', { name: '发送' }).click();
  await card('Mei Tanaka').getByText('已发送验证请求').waitFor();
  await button('确认').click();
  await isGone('Mei Tanaka');
  await page.keyboard.press('Escape');

  await row('Emma Brown').click();
  await page.getByTitle('名称：Emma Brown').click();
  await button('更多').click();
  await page.getByRole('menuitem', { name: '添加关注' }).click();
  await card('Emma Brown').getByTitle('特别关注').waitFor();
  await button('更多').click();
  await page.getByRole('menuitem', { name: '删除' }).click();
  await button('确定').click();
  await isGone('Emma Brown');
  // Ending the contact leaves the conversation in the list, now marked 外部.
  await row('Emma Brown').getByText('外部').waitFor();

  // Writing to her after that brings up an offer in the conversation to add her, which leads back
  // to her card with the request form. Escape leaves the request unsent.
  await page.locator('.msg-rich-text-inner').click();
  await page.keyboard.type('Still there?');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: '添加TA为联系人' }).click();
  await card('Emma Brown').getByRole('textbox', { name: '你需要发送验证申请' }).waitFor();
  await page.keyboard.press('Escape');
});

test('who has left has a card that says so', async () => {
  const [noah] = [...server.world.users.values()].filter(({ name }) => name === 'Noah Fischer');
  // Changed straight in the server's world, before the card asks for him.
  if (noah) noah.disabled = true;
  // Raises the event for a card directly, since an id without an account has no row to click.
  const show = (uid = '') =>
    page.evaluate((id) => globalThis.__mainEvent__?.emit('personalInfoMain', { uid: id }), uid);
  await show(noah?.uid);
  await card('Noah Fischer').getByText('[已停用]').waitFor();
  expect(await button('发消息').count()).toBe(0);
  await page.keyboard.press('Escape');
  // No user has this id, so the card bears a general title in place of a name and offers neither
  // adding nor further actions.
  await show('404');
  await card('该账号已删除').getByText('[已删除]').waitFor();
  expect(await button('加为联系人').count()).toBe(0);
  expect(await button('更多').count()).toBe(0);
  await page.keyboard.press('Escape');
  // Two different requests fail once, and the card reports that loading failed. On 重试 both get
  // real answers, and these say that there is no such account: a failure mustn't be taken for a
  // deleted user.
  server.answerOnce('custom/userinfo', { err_code: '31' });
  server.answerOnce('2008', { err_code: '31' });
  await show('405');
  await card('信息加载失败').getByRole('alert').getByText('重试').click();
  await card('该账号已删除').waitFor();
});
