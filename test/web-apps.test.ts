/*
 * Drives a logged-in client against a running server and checks the web apps that it shows in
 * frames. One server, one client and one page serve all four tests, so each begins where the one
 * before it left the page, and the second goes on in the app that the first has opened. Buttons of
 * the operations are pressed inside the app's frame, while dialogs and menus are looked for in the
 * page around it.
 */
import { partition } from 'lodash-es';
import type { FrameLocator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../server/index';
import { untilDrawn } from './drawn-app';
import type { Client } from './launch';
import { startLoggedIn } from './login-screen';

let server: RunningServer;
let client: Client;
let page: Page;

beforeAll(async () => {
  server = await startServer();
  ({ client, page } = await startLoggedIn(server));
});

afterAll(async () => {
  await client.close();
  await server.close();
});

/**
 * Without `exact`, a tab whose name merely contains this one would match too.
 */
const tab = (name: string) => page.locator('.workbench').getByRole('tab', { name, exact: true });

/**
 * Goes to the app by way of the workbench, as a user does. The wait for one known row makes sure
 * that the list of operations is there before anybody reads it.
 */
async function openExamples(): Promise<FrameLocator> {
  await page.locator('.nav-item', { hasText: '工作台' }).click();
  await tab('信息技术').click();
  await page.locator('[data-app-id="2006"]').first().click();
  // A frame locator is resolved again at each use. It follows whichever pane isn't inert, and
  // still works after the frame has loaded anew.
  const app = page.frameLocator('.workbench-pane:not([inert]) iframe');
  await app.locator('[data-key="biz.chat.toConversation"]').waitFor();
  await untilDrawn(page, app);
  return app;
}

/** What the user does about a dialog of an operation, until the app has its answer. */
const ANSWERS: Record<string, () => Promise<void>> = {
  'device.notification.actionSheet': () => page.getByText('从本机选择').click(),
};

/** They lead away from the app, or end it. */
const LEADS_AWAY = [
  'biz.chat.toConversation',
  'biz.navigation.close',
  'biz.navigation.reload',
  'biz.navigation.restart',
  'biz.util.openH5App',
];

/** They end a part of what the app can do. */
const isEnding = (key: string) => key.endsWith('.destroy');

/** They answer at once, and leave something open. */
const LEAVES_OPEN = ['biz.util.openNative', 'biz.util.showCombineMsgsModal'];

/** Closes what an operation has opened in the page, as often as there is something. */
async function dismiss(key: string): Promise<void> {
  // A listed answer takes the place of Escape, which would only call the operation off. For other
  // keys nothing is pressed unless a dialog is in sight. The caller polls, so a dialog that comes
  // late, or lies under another, gets its turn in a later round.
  if (ANSWERS[key]) return ANSWERS[key]();
  const dialog = page.getByRole('dialog');
  if (await dialog.first().isVisible()) await page.keyboard.press('Escape');
}

test('every operation answers an app of another host', async () => {
  const app = await openExamples();
  const rows = app.locator('li[data-key]');
  // This takes the rows of this very moment and doesn't wait for more.
  const keys = await rows.evaluateAll((all) =>
    all.map((row) => row.getAttribute('data-key') ?? ''),
  );
  expect(keys.length).toBeGreaterThan(80);
  // If one of these keys were renamed, the filter below would let it through, and the loop would
  // lose the app halfway.
  expect(keys).toEqual(expect.arrayContaining(LEADS_AWAY));
  // With a listener the browser hands the chooser over and opens no window of the system. The
  // listener stays on the shared page for the later tests too.
  page.on('filechooser', (chooser) => {
    void chooser.setFiles({ name: 'a.txt', mimeType: 'text/plain', buffer: Buffer.from('a') });
  });
  const staying = keys.filter((key) => !LEADS_AWAY.includes(key));
  // What ends something runs last, so that the operations before it still find what they need.
  const [ending, others] = partition(staying, isEnding);
  const codes: Record<string, string> = {};
  for (const key of [...others, ...ending]) {
    const row = app.locator(`li[data-key="${key}"]`);
    const dialog = page.getByRole('dialog');
    // An app that shows that it is busy can't be pressed.
    const button = row.getByRole('button');
    // A click waits until nothing covers the button. The dispatched event goes straight to it, so
    // the busy state can be ended from under its own cover.
    await (key.endsWith('hidePreloader') ? button.dispatchEvent('click') : button.click());
    const output = row.locator('output');
    await expect
      .poll(async () => {
        // The text is read before the dialog is dismissed, so an answer that this brings is seen
        // in the next round.
        const said = await output.textContent();
        if (said === '…') await dismiss(key);
        return said;
      })
      .toContain('errcode');
    // The answer alone ends the poll above, perhaps before the dialog has appeared. So it is
    // awaited here and then closed.
    if (LEAVES_OPEN.includes(key)) {
      await dialog.first().waitFor();
      await page.keyboard.press('Escape');
    }
    // A dialog that stayed would cover the button of the next operation.
    await expect.poll(() => dialog.count()).toBe(0);
    // The quote is optional: `"errcode":"400"` gives 400 and `"errcode":-1` gives -1. With no
    // number the code is empty, which counts as refused below.
    codes[key] = /"errcode":"?([-\d]+)/.exec((await output.textContent()) ?? '')?.[1] ?? '';
  }
  // By its second name the file may have come meanwhile.
  const refused = Object.entries(codes).filter(
    ([key, code]) => code !== '0' && key !== 'zelvox.file.open',
  );
  // The whole object is compared, so an operation that is newly refused fails the test, and so
  // does one of these that suddenly succeeds.
  expect(Object.fromEntries(refused)).toEqual({
    // For pages of our own servers alone.
    'zelvox.user.getInfo': '400',
    'biz.util.cropImgDataURLByRect': '400',
    // Nothing was kept, fetched or sent.
    'biz.util.getBlockActionSourceDetail': '-1',
    'biz.file.open': '120',
    'biz.file.share': '-1',
    'zelvox.file.share': '-1',
    'vantry.util.heartbeat': '100',
  });
});

test('an app begins anew, opens another app or a conversation, and closes itself', async () => {
  const app = page.frameLocator('.workbench-pane:not([inert]) iframe');
  const row = (key: string) => app.locator(`li[data-key="${key}"]`);
  const press = (key: string) => row(key).getByRole('button').click();
  const comeBack = async () => {
    await page.locator('.nav-item', { hasText: '工作台' }).click();
    await untilDrawn(page, app);
  };
  // The output of this harmless operation serves as a mark: once filled, it is empty again only if
  // the app has begun anew. Waiting for the answer first matters, as the output is also empty
  // before it.
  const used = row('biz.util.getItem').locator('output');
  for (const key of ['biz.navigation.reload', 'biz.navigation.restart']) {
    await press('biz.util.getItem');
    await expect.poll(() => used.textContent()).toContain('errcode');
    await press(key);
    await expect.poll(() => used.textContent()).toBe('');
    await untilDrawn(page, app);
  }
  await press('biz.util.openH5App');
  // This app is found by its own id, since `app` stands for whatever pane is in front.
  const calendar = page.frameLocator('iframe[data-h5app_ifr_id="2002"]');
  await calendar.getByText('客户端评审').waitFor();
  await comeBack();
  await press('biz.chat.toConversation');
  await page.locator('.im-content-head', { hasText: '李四' }).waitFor();
  await comeBack();
  // Closing comes last, because the frame that the other steps press in is gone after it.
  await press('biz.navigation.close');
  await tab('接口示例').waitFor({ state: 'detached' });
  await page.locator('[data-app-id="2006"]').first().waitFor();
});

test('an app in the navigation column greets its user, and stays as it was under other tabs', async () => {
  await page.locator('[data-appid="2001"]').click();
  const app = page.frameLocator('.skd-iframe-box:not(.ifr-hide) iframe[data-h5app_ifr_id="2001"]');
  await app.getByText('张三', { exact: true }).waitFor();
  await untilDrawn(page, app);
  // The first button is in the app and the second in the page around it. Their result must still
  // be in sight after the visit to another tab.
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
  // A panel without a box counts as 0, so the poll goes on until it is laid out. 512 pixels in a
  // window of 1280 give 0.4.
  const share = async () =>
    ((await panel.boundingBox())?.width ?? 0) / (await page.evaluate(() => innerWidth));
  // Two digits allow a difference below 0.005: 0.396 passes and 0.41 doesn't.
  await expect.poll(share).toBeCloseTo(0.4, 2);
  await page.keyboard.press('Escape');
  await panel.waitFor({ state: 'detached' });
});
