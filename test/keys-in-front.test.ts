/*
 * Checks that what the client opens in front of a chat takes the keyboard, and that the
 * half-written message gets it back afterwards. The cases share one page: beforeAll opens the
 * group and sends one message, which some openings later right-click. Before each case the draft
 * is typed afresh; the case then opens its box, types into it, closes it with Escape and types
 * once more.
 */
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { openInBrowser } from './opened';

const GROUP = '桌面端项目组';

let page: Page;
let close: () => Promise<void>;

beforeAll(async () => {
  ({ page, close } = await openInBrowser());
  page.setDefaultTimeout(5000);
  await row(GROUP).click();
  // Keys go to whatever has the focus, and nothing clicks the input here, so the typing below
  // relies on the client focusing it when a chat opens.
  await editor().and(page.locator('[contenteditable]')).waitFor();
  await page.keyboard.type('第一条');
  await page.keyboard.press('Enter');
  await message('第一条').waitFor();
});
afterAll(() => close());

const row = (name: string) =>
  page.locator('.im-session-list li', { has: page.getByTitle(name, { exact: true }) });
const editor = () => page.getByRole('textbox', { name: '消息输入框' });
const message = (text: string) => page.locator('.im-content-list-item', { hasText: text }).last();
const button = (name: string, exact = true) => page.getByRole('button', { name, exact });
const entry = (name: string) => page.getByRole('menuitem', { name, exact: true });
const dialog = (name: string) => page.getByRole('dialog', { name });

const written = () => page.evaluate(() => window._msgInputCom?.richValue.txt);
const sent = () =>
  page.evaluate(() => {
    const { session, message } = globalThis.__zxImStore__?.state ?? {};
    return [...(message?.messageList.get(session?.current ?? '') ?? [])].length;
  });

/** What the client can open: how, and the box that then lies in front. */
const OPENINGS: Record<string, [open: () => Promise<unknown>, box: () => Locator]> = {
  'the settings of the chat': [() => button('群设置').click(), () => page.locator('.chat-drawer')],
  'the marked messages': [() => button('标记信息').click(), () => page.locator('.chat-drawer')],
  'shared files': [() => button('群共享').click(), () => page.locator('.side-iframe')],
  'the export of selected messages': [
    async () => {
      await message('第一条').locator('.msg-info').click({ button: 'right' });
      await entry('多选').click();
      await button('更多').click();
      await entry('导出').click();
    },
    () => dialog('导出'),
  ],
  'quick actions': [
    async () => {
      await message('第一条').locator('.msg-info').click({ button: 'right' });
      await entry('多选').click();
      await button('快捷操作').click();
    },
    () => page.locator('.side-iframe'),
  ],
};

beforeEach(async () => {
  await editor().click();
  // Selecting everything lets the typing replace what the last case left, such as 半句话话.
  await page.keyboard.press('Control+a');
  await page.keyboard.type('半句话');
});

test.for(Object.entries(OPENINGS))('%s', async ([, [open, box]]) => {
  const before = await sent();
  await open();
  await box().waitFor();
  const isInside = () => box().evaluate((element) => element.contains(document.activeElement));
  // The focus may arrive after the box is visible, so this polls; a key typed too early would land
  // in the draft.
  await expect.poll(isInside).toBe(true);
  await page.keyboard.type('x');
  await page.keyboard.press('Enter');
  // Had the input kept the focus, x would be in the draft or Enter would have sent it and raised
  // the count.
  expect([await sent(), await written()]).toEqual([before, '半句话']);

  await page.keyboard.press('Escape');
  await box().waitFor({ state: 'hidden' });
  // Without a click first, this reaches the draft only if closing the box gave the focus back,
  // with the cursor at the end.
  await page.keyboard.type('话');
  await expect.poll(written).toBe('半句话话');
});
