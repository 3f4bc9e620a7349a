/*
 * Tests the cards that apps send into a chat: filling in and submitting their forms, drawing odd
 * content, filtering them in a channel and folding their apps together. The helpers write a
 * message into the server's world and push it to the client, and the tests then work the page by
 * mouse or keyboard. Server, client and page are shared by the tests, and the cards of earlier
 * tests stay in the conversation. The last test replaces client and page, so helpers must read
 * these variables when called.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { type RunningServer, SAMPLE } from '../../server/index';
import { corpConfigOf } from '../../server/world/corp-config';
import { post } from '../../server/world/inbox';
import { type Message, withApp } from '../../server/world/messages';
import { APPROVAL } from '../../server/world/sample/apps';
import type { Client } from '../tools/launch';
import { startLoggedIn } from '../tools/login-screen';
import { openClient, rowOf } from '../tools/opened';

type Card = Record<string, unknown> & {
  fields: { name: string; input?: Record<string, unknown> }[];
};

let server: RunningServer;
let client: Client;
let page: Page;

beforeAll(async () => {
  const opened = await openClient();
  ({ server, client, page } = opened);
  await rowOf(page, '审批助手').click();
  return opened.close;
});

const conversation = () => withApp(server.world, APPROVAL, SAMPLE.uid);

/** The app sends its card in another form, as it does when somebody else has pressed a button. */
function change(message: Message, changed: (card: Card) => object): void {
  // The card lies inside JSON text, so the body is parsed, altered and written back. The stored
  // message and the pushed one thus agree.
  const body = JSON.parse(message.body);
  body.dt[0].attachment = changed(body.dt[0].attachment);
  message.body = JSON.stringify(body);
  const content = {
    srv_msg_id: message.id,
    conv_id: APPROVAL,
    conv_type: '3',
    msg_content: message.body,
  };
  // The message body is already text when it is encoded here, so the card is encoded twice. The
  // message's own id travels in the content, while the outer one is '0'.
  const push_msg = JSON.stringify({ protocol: '1003', content });
  server.push(SAMPLE.uid, '10012', { from_app_id: '1', srv_msg_id: '0', push_msg });
}

/**
 * Stores the message before pushing it, because the push needs the id that `post` gives.
 */
function receive(attachment: object): void {
  const body = JSON.stringify({ dt: [{ attachment }], r: { type: '12' }, u: { uid: APPROVAL } });
  const { id } = post(server.world, conversation(), { from: APPROVAL, type: '12', body });
  server.push(SAMPLE.uid, '10012', { from_app_id: APPROVAL, srv_msg_id: id, push_msg: body });
}

test('a form is filled in by keyboard while its app changes it, refused, and sent again', async () => {
  const travel = conversation().messages.find(({ body }) => body.includes('travel-form'));
  if (!travel) throw new Error('The sample has no form');
  const card = page.locator('.msg-app-card', { hasText: '请补全行程' });
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  await card.getByRole('button', { name: '提交' }).press('Enter');
  await page.getByText('目的地不能为空').waitFor();

  // No field is clicked first: the refused submission must itself have put the focus into the
  // empty destination field.
  await page.keyboard.type('深');
  // The new field goes in front, so each existing field moves down by one place. Focus and
  // half-typed text must follow the field and not its position: the second character is typed only
  // after the new field shows, and the two must still join to '深圳'.
  change(travel, ({ fields, ...rest }) => ({
    ...rest,
    fields: [{ name: '费用归属', input: { type: 'text' } }, ...fields],
  }));
  await card.getByLabel('费用归属').waitFor();
  await page.keyboard.type('圳');
  expect(await card.getByLabel('目的地').inputValue()).toBe('深圳');

  await press('Tab');
  await page.keyboard.type('3200');
  await press('Tab', 'Enter', 'ArrowDown', 'Enter');
  await press('Tab', 'Enter');
  // The calendar has to hold the focus before the next Enter, or the key would go elsewhere.
  await page.locator('.panel-datepicker-box .active:focus').waitFor();
  await press('Enter');
  await press('Tab', 'ArrowDown', 'Tab', 'Space');
  await card.locator('.card-row', { hasText: '项目' }).getByRole('button').press('Enter');
  await page.getByRole('dialog').getByText('Partner portal').press('Enter');

  // This answer serves one request only. The first submission, with 3200, is refused by it; the
  // second, with 900, gets the server's ordinary answer.
  server.answerOnce('v1/message/action', { datas: { result_msg: '预算不足', result_type: '1' } });
  await card.getByRole('button', { name: '提交' }).press('Enter');
  await page.getByText('预算不足').waitFor();
  await card.getByLabel('预算').fill('900');
  await card.getByRole('button', { name: '提交' }).press('Enter');
  await card.getByText('张三 · 提交').waitFor();

  // The last request received is the accepted one. It must still carry everything entered before
  // the refusal, with only the budget changed. Choices travel as text too, such as 'false' and
  // 'true'.
  const { fields } = (server.received('v1/message/action').at(-1)?.data.message ?? {}) as Card;
  const inputOf = (name: string) => fields.find((field) => field.name === name)?.input;
  expect(inputOf('目的地')).toMatchObject({ text: '深圳' });
  expect(inputOf('预算')).toMatchObject({ text: '900' });
  expect(inputOf('交通方式')).toMatchObject({ combox: 'air' });
  expect(inputOf('住宿')).toMatchObject({ radio: 'false' });
  expect(inputOf('接机')).toMatchObject({ checkbox: 'true' });
  expect(inputOf('项目')).toMatchObject({ datapicker: [{ desc: 'MY-2027-011' }] });
  expect(await card.getByRole('button', { name: '提交' }).count()).toBe(0);
});

test('an input method may need more letters on its way than the field takes', async () => {
  const fields = [{ name: '城市', input: { type: 'text', limit: 3 } }];
  receive({ head: { text: '短' }, fields, action: [] });
  const field = page.getByLabel('城市');
  await field.click();
  const session = await page.context().newCDPSession(page);
  const selection = { selectionStart: 6, selectionEnd: 6 };
  // The composition is six characters long, twice the limit of 3, and must not be cut while it is
  // under way. The two characters that replace it leave room for one more, so of 'ab' only 'a' is
  // taken.
  await session.send('Input.imeSetComposition', { text: 'ni hao', ...selection });
  await session.send('Input.insertText', { text: '你好' });
  await page.keyboard.type('ab');
  expect(await field.inputValue()).toBe('你好a');
  await session.detach();
});

test('what is typed into a card stays there while many messages come at once', async () => {
  receive({
    head: { text: '意见' },
    fields: [{ name: '备注', input: { type: 'text' } }],
    action: [],
  });
  const field = page.getByLabel('备注');
  await field.fill('写到一半');
  // The messages are sent without waiting in between. These cards have neither fields nor actions,
  // which the client must also accept.
  for (let count = 1; count <= 20; count += 1) receive({ head: { text: `通知 ${count}。` } });
  await page.getByText('通知 20。').last().waitFor();
  expect(await field.inputValue()).toBe('写到一半');
});

test('a hostile card runs nothing, asks no stranger, and neither freezes the page nor leaves its bubble', async () => {
  const asked: string[] = [];
  // Listening starts before the card arrives, so that requests made while it is being drawn are
  // recorded as well.
  page.on('request', (request) => asked.push(new URL(request.url()).hostname));
  const evil = '<img src="http://stranger.test/a" onerror="top.stolen = 1">';
  // A text without spaces offers no place to break a line, which tests whether it stays within the
  // bubble.
  const endless = 'W'.repeat(3000);
  const css = 'url(http://stranger.test/css)';
  // Besides markup and script addresses, the card holds values of the wrong kind: null, a number,
  // and objects where text belongs. The pattern can split forty letters in a vast number of ways
  // before it fails on the final '!', so matching it plainly would block the page. 1e300 is beyond
  // what a Date can hold, and 'constructor' is a name that every plain object inherits, so a
  // simple lookup by type would find something.
  receive({
    head: { text: evil },
    url: 'javascript:top.stolen = 1',
    body: { title: endless, content: `${evil} [插图 http://stranger.test/picture ]`, image: evil },
    footer: [{ text: evil, rtext: endless, color: css }],
    fields: [
      { name: endless, text: endless },
      { name: evil, input: { type: 'link', name: '看这里', url: 'javascript:top.stolen = 1' } },
      { name: '提醒', input: { type: 'text', childtype: '3', text: endless, color: css } },
      { name: '编号', input: { type: 'text', regex: '^(a+)+$', text: `${'a'.repeat(40)}!` } },
      { name: '日期', input: { type: 'datepicker', datepicker: 1e300, mindate: {} } },
      null,
      7,
      { name: {}, text: {}, input: { type: {} } },
      { input: { type: 'constructor' } },
    ],
    action: [{ text: '同意', color: css, bgcolor: css, bordercolor: css }, null],
  });
  const card = page.locator('.msg-app-card', { hasText: '看这里' });
  await card.getByText('看这里').click();
  await card.getByText('查看详情').click();
  await page.getByRole('button', { name: '我知道了' }).click();
  await card.getByText('同意').click();
  await card.getByText('张三 · 同意').waitFor();

  // Counts the elements that stick out sideways. In a card from 100 to 500, one reaching from 100
  // to 520 counts; elements without width are passed over.
  const outside = await card.evaluate((box) => {
    const { left, right } = box.getBoundingClientRect();
    return [...box.querySelectorAll('*')]
      .map((element) => element.getBoundingClientRect())
      .filter((place) => place.width > 0 && (place.left < left || place.right > right)).length;
  });
  expect(outside).toBe(0);
  expect(asked).not.toContain('stranger.test');
  expect(await page.evaluate(() => Reflect.has(window, 'stolen'))).toBe(false);
});

test('what waits in a channel goes from there once it is dealt with, and stays in its whole', async () => {
  const open = (name: string) => rowOf(page, name).click();
  const menus = page.locator('.channel-menu');
  // The first menu chooses the app, the second which of its messages are shown.
  const choose = async (menu: number, entry: string) => {
    // A toast may lie above it.
    await menus.nth(menu).press('Enter');
    await page.getByRole('menuitem', { name: entry }).press('Enter');
  };
  const cards = page.locator('.msg-app-card');
  await open('待办中心');
  await choose(0, '费用报销');
  await choose(1, '待处理(1)');
  await expect.poll(() => cards.count()).toBe(1);
  await cards.getByRole('button', { name: '同意' }).click();
  await expect.poll(() => cards.count()).toBe(0);
  // With nothing left to deal with, the label loses its number altogether instead of showing a
  // zero.
  await expect.poll(() => menus.allTextContents()).toEqual(['费用报销', '待处理']);
  await choose(1, '全部信息');
  await expect.poll(() => cards.count()).toBe(2);
});

test('folded apps show their latest, and are read once a picture of them was seen', async () => {
  // The setting is changed and the card stored while no client runs, so the new client has to find
  // both at its start. The text must appear with its entity decoded, as 'R&D'.
  corpConfigOf(server.world, SAMPLE.cid).fold_conf.switch = 1;
  await client.close();
  receive({ head: { text: 'R&amp;D' } });
  ({ client, page } = await startLoggedIn(server));
  const entry = page.locator('.im-session-list li', { hasText: '订阅号消息' });
  await entry.locator('.mark').waitFor();
  await entry.click();
  await page.locator('.fold-apps article', { hasText: 'R&D' }).waitFor();
  const news = page.locator('.fold-apps article', { hasText: '企业资讯' });
  await news.getByRole('img').waitFor();
  // The mark may go only after the picture has come into view, hence the wait for the image before
  // this one.
  await entry.locator('.mark').waitFor({ state: 'detached' });

  await news.getByTitle('移除会话').click();
  await news.waitFor({ state: 'detached' });
  // Opening an app from the folded list leads to its chat, and going back must show the list
  // again.
  await page.locator('.fold-app-head', { hasText: '审批助手' }).click();
  await page.locator('.msg-app-card').last().waitFor();
  await page.getByTitle('返回').click();
  await page.locator('.fold-apps').waitFor();
});
