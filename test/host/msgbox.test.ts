/*
 * Checks the box beside the tray icon that lists unread conversations. They go in through the main
 * page's bridge, pointer and tray events are set off through the client, and the result is read
 * from the box's window and page. A click on a row comes back to the main page, which collects the
 * keys in 'heard'. The second test needs the first, whose click leaves one conversation in the
 * list.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Client, launch } from '../tools/launch';
import { openPlainPage } from '../tools/plain-page';

/**
 * Where the pointer rests during a hover. The box is centred on it: being 300 wide, it starts at
 * 1212 - 150 = 1062.
 */
const ICON = { x: 1212, y: 788 };

const unread = (key: string, name: string, count: number, msg = '') => ({
  key,
  name,
  count,
  msg,
  icon: '',
  ts: Date.now(),
});

let client: Client;
let main: Page;

beforeAll(async () => {
  client = await launch({ system: 'windows 10.0.19045' });
  main = await openPlainPage(client);
  await main.evaluate(`window.heard = [];
    zxBridge.hostChannel.on('msg-box-event', (_event, { key }) => heard.push(key))`);
});
afterAll(() => client?.close());

const tell = (conversations: object[]) =>
  main.evaluate(`zxBridge.send('setMsgBoxConversations', ${JSON.stringify({ conversations })})`);

const boxWindow = async () => (await client.windows()).find(({ url }) => url.includes('msgbox'));

async function hoverTray(): Promise<void> {
  // The pointer moves first, as the event fired afterwards carries no position.
  await client.movePointer(ICON.x, ICON.y);
  await client.fireTray('mouse-move');
}

/** The box asks where the pointer is every now and then. */
async function leaveTray(): Promise<void> {
  await client.movePointer(0, 0);
  // Long enough for one of these looks to find the pointer gone.
  await client.pass(400);
}

test('the message box lists what is unread and opens it', async () => {
  await hoverTray();
  // With nothing unread, hovering must not bring the box up.
  expect(await boxWindow()).toMatchObject({ isVisible: false });
  await leaveTray();

  await tell([
    unread(
      'ses_2_6',
      '产品设计讨论',
      100,
      '三点开会，\r\n  记得带电脑，<b>别忘了</b>投影仪的转接头',
    ),
    unread('ses_1_5', '李四', 3),
  ]);
  const box = await client.page('msgbox');
  await box.waitForSelector('li');
  await hoverTray();
  // The lower edge lies at 860, whatever the height. Two rows make 203 and the single row of the
  // next test 140, so a row adds 63.
  expect(await boxWindow()).toMatchObject({
    bounds: { x: ICON.x - 150, y: 860 - 203, width: 300, height: 203 },
    isVisible: true,
    isFocused: false,
    opacity: 1,
    topLevel: 'pop-up-menu',
  });
  const [first] = await box.locator('.row').all();
  expect(await first?.innerText()).toBe(
    '99+\n产品设计讨论\n三点开会， 记得带电脑，<b>别忘了</b>投影仪的转接头',
  );
  // The title's first line holds 15 characters of the message, counted after the line break and
  // the spaces around it have shrunk to one space. The tag counts as plain text.
  expect((await first?.getAttribute('title'))?.split('\n')[0]).toBe('三点开会， 记得带电脑，<b>');

  await first?.click();
  await main.waitForFunction('heard.length');
  expect(await main.evaluate('heard')).toEqual(['ses_2_6']);
  // The box is put away by making it transparent and letting the mouse through to what lies
  // beneath.
  expect(await boxWindow()).toMatchObject({ opacity: 0, ignoresMouse: true });
  expect(await box.locator('.name').allInnerTexts()).toEqual(['李四']);
});

test('the box goes with the pointer, and its button empties it', async () => {
  await leaveTray();
  await hoverTray();
  expect(await boxWindow()).toMatchObject({ opacity: 1, bounds: { height: 140 } });
  await leaveTray();
  expect(await boxWindow()).toMatchObject({ opacity: 0 });

  await hoverTray();
  const box = await client.page('msgbox');
  await box.click('text=关闭头像闪动');
  await expect.poll(async () => (await boxWindow())?.opacity).toBe(0);
  expect(await box.locator('li').count()).toBe(0);
  // Emptying the list must not leave the tray without a picture.
  expect((await client.tray()).isEmpty).toBe(false);
});
