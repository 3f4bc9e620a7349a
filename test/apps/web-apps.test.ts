import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../server/index';
import { untilDrawn } from '../tools/drawn-app';
import type { Client } from '../tools/launch';
import { startLoggedIn } from '../tools/login-screen';

let server: RunningServer;
let client: Client;
let page: Page;

beforeAll(async () => {
  server = await startServer();
  ({ client, page } = await startLoggedIn(server));
  page.on('filechooser', (chooser) => {
    void chooser.setFiles({ name: 'a.txt', mimeType: 'text/plain', buffer: Buffer.from('a') });
  });
});

afterAll(async () => {
  await client.close();
  await server.close();
});

const tab = (name: string) => page.locator('.workbench').getByRole('tab', { name, exact: true });

/** The app that lists every operation, each with a button. */
const examples = () => page.frameLocator('.workbench-pane:not([inert]) iframe');
const row = (key: string) => examples().locator(`li[data-key="${key}"]`);

async function openExamples(): Promise<void> {
  await page.locator('.nav-item', { hasText: '工作台' }).click();
  await tab('信息技术').click();
  await page.locator('[data-app-id="2006"]').first().click();
  await row('biz.chat.toConversation').waitFor();
  await untilDrawn(page, examples());
}

/** What the user does about a dialog of an operation, until the app has its answer. */
const ANSWERS: Record<string, () => Promise<void>> = {
  'device.notification.actionSheet': () => page.getByText('从本机选择').click(),
  async 'device.notification.datePicker'() {
    const dialog = page.locator('.sdk-dialog');
    await dialog.locator('.kv-datePicker > input').click();
    const calendar = await page.locator('.kv-datePicker-calendar').boundingBox();
    expect(calendar?.width).toBeLessThan(400);
    await page.locator('.kv-calendar-cell', { hasText: '15' }).click();
    await dialog.getByRole('button', { name: '确定' }).click();
  },
};

/** Operations that answer at once, while their dialog stays open. */
const LEAVES_OPEN = ['biz.util.openNative', 'biz.util.showCombineMsgsModal'];

/** Operations that lead away from the app, or reload it. */
const LEADS_AWAY = [
  'biz.chat.toConversation',
  'biz.navigation.close',
  'biz.navigation.reload',
  'biz.navigation.restart',
  'biz.util.openH5App',
];

/** The codes of operations that refuse this app's examples. */
const REFUSED: Record<string, string> = {
  // Only pages of our own servers may call these.
  'zelvox.user.getInfo': '400',
  'biz.util.cropImgDataURLByRect': '400',
  // There is nothing stored, downloaded or sent that these could use.
  'biz.util.getBlockActionSourceDetail': '-1',
  'biz.file.open': '120',
  'biz.file.share': '-1',
  'zelvox.file.share': '-1',
  'vantry.util.heartbeat': '100',
};

/** Closes what an operation has opened in the page, as often as there is something. */
async function dismiss(key: string): Promise<void> {
  if (ANSWERS[key]) return ANSWERS[key]();
  const dialog = page.getByRole('dialog');
  if (await dialog.first().isVisible()) await page.keyboard.press('Escape');
}

/** Presses the button of an operation, and resolves with the code of the answer. */
async function press(key: string): Promise<string | undefined> {
  const button = row(key).getByRole('button');
  // `hidePreloader` can't be clicked by the mouse, because the busy indicator covers the app.
  await (key.endsWith('hidePreloader') ? button.dispatchEvent('click') : button.click());
  const output = row(key).locator('output');
  await expect
    .poll(async () => {
      const said = await output.textContent();
      // The dialogs of `LEAVES_OPEN` must stay: they may be there before the answer.
      if (said === '…' && !LEAVES_OPEN.includes(key)) await dismiss(key);
      return said;
    })
    .toContain('errcode');
  const dialog = page.getByRole('dialog');
  if (LEAVES_OPEN.includes(key)) {
    await dialog.first().waitFor();
    await page.keyboard.press('Escape');
  }
  await expect.poll(() => dialog.count()).toBe(0);
  return /"errcode":"?([-\d]+)/.exec((await output.textContent()) ?? '')?.[1];
}

async function pressAll(isMeant: (key: string) => boolean): Promise<void> {
  const keys = await examples()
    .locator('li[data-key]')
    .evaluateAll((rows) => rows.map((one) => one.getAttribute('data-key') ?? ''));
  const pressed = keys.filter((key) => isMeant(key) && !LEADS_AWAY.includes(key));
  expect(pressed).not.toEqual([]);
  for (const key of pressed) {
    const code = await press(key);
    // The same operation under a second name: the file may have been downloaded meanwhile.
    if (key !== 'zelvox.file.open') expect([key, code]).toEqual([key, REFUSED[key] ?? '0']);
  }
}

/** These operations end a part of what the app can do, so they run last. */
const isEnding = (key: string) => key.endsWith('.destroy');

test.each([
  ['people and conversations', /^biz\.(?!file)/],
  ['files', /\.file\./],
  ['dialogs and notices', /^(device|runtime)\./],
  ['the client itself', /^(?!biz|device|runtime|zelvox\.file)/],
])('every operation for %s answers an app of another host', async (_, group) => {
  if (!(await tab('接口示例').isVisible())) await openExamples();
  await pressAll((key) => group.test(key) && !isEnding(key));
});

test('an app ends its parts, begins anew, opens other things and closes itself', async () => {
  await pressAll(isEnding);
  const click = (key: string) => row(key).getByRole('button').click();
  for (const key of ['biz.navigation.reload', 'biz.navigation.restart']) {
    await press('biz.util.getItem');
    await click(key);
    await expect.poll(() => row('biz.util.getItem').locator('output').textContent()).toBe('');
    await untilDrawn(page, examples());
  }

  const comeBack = async () => {
    await page.locator('.nav-item', { hasText: '工作台' }).click();
    await untilDrawn(page, examples());
  };
  await click('biz.util.openH5App');
  const calendar = page.frameLocator('iframe[data-h5app_ifr_id="2002"]');
  await calendar.getByText('客户端评审').waitFor();
  await comeBack();
  await click('biz.chat.toConversation');
  await page.locator('.im-content-head', { hasText: '李四' }).waitFor();
  await comeBack();
  await click('biz.navigation.close');
  await tab('接口示例').waitFor({ state: 'detached' });
  await page.locator('[data-app-id="2006"]').first().waitFor();
});

test('an app in the navigation column greets its user, and stays as it was under other tabs', async () => {
  await page.locator('[data-appid="2001"]').click();
  const app = page.frameLocator('.skd-iframe-box:not(.ifr-hide) iframe[data-h5app_ifr_id="2001"]');
  await app.getByText('张三', { exact: true }).waitFor();
  await untilDrawn(page, app);
  await app.getByRole('button', { name: '待处理' }).first().click();
  await page.getByRole('button', { name: '处理', exact: true }).click();
  await app.getByText('已处理').waitFor();
  await page.locator('.nav-item', { hasText: '聊天' }).click();
  await page.locator('[data-appid="2001"]').click();
  await app.getByText('已处理').waitFor();
});

test('what belongs to a conversation opens beside it, until Esc', async () => {
  await page.locator('.nav-item', { hasText: '聊天' }).click();
  await page.getByText('桌面端项目组').first().click();
  await page.getByTitle('群共享').click();
  const panel = page.locator('.side-iframe-box');
  await page.frameLocator('.side-iframe iframe').getByText('群共享').first().waitFor();
  await page.getByRole('button', { name: '40%' }).click();
  const share = async () =>
    ((await panel.boundingBox())?.width ?? 0) / (await page.evaluate(() => innerWidth));
  await expect.poll(share).toBeCloseTo(0.4, 2);
  await page.keyboard.press('Escape');
  await panel.waitFor({ state: 'detached' });
});
