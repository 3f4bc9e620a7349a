/*
 * Walks through the sample mini-app as a user would: booking a room, calling its operations,
 * moving between pages, sharing, searching and starting anew. The tests share one client and its
 * main window, and each opens the app in a window of its own and closes it at the end. They also
 * share the app's stored data: the booking made in the first test must still be there in the last,
 * which then wipes it. So they have to run in order, and a test that leaves a window open can
 * mislead the next one.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { FrameLocator, Locator, Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { clickToClose } from '../tools/closing';
import { untilDrawn } from '../tools/drawn-app';
import type { Client } from '../tools/launch';
import { openClient } from '../tools/opened';

let client: Client;
let page: Page;

beforeAll(async () => {
  const opened = await openClient();
  ({ client, page } = opened);
  // Vitest calls a returned function after all tests, which is how the client gets closed.
  return opened.close;
});

interface MiniApp {
  /** The window's own page: the bars and dialogs around the app. */
  shell: Page;
  app: FrameLocator;
}

/** Each mini-app window has an address of its own that ends like this. */
const ADDRESS = '.localhost:';

async function opened(): Promise<MiniApp> {
  const shell = await client.page(ADDRESS);
  return { shell, app: shell.frameLocator('iframe') };
}

/**
 * Limited to the tab bar and to the exact name, since a page or a dialog may have a button with
 * similar words.
 */
const tabOf = ({ shell }: MiniApp, name: string) =>
  shell.locator('.tab-bar').getByRole('button', { name, exact: true });

/** Presses something on a page of the app that may just have come. */
async function press({ shell, app }: MiniApp, button: Locator): Promise<void> {
  // The button has to exist before it makes sense to wait for drawing, and a click before the page
  // is drawn could be lost.
  await button.waitFor();
  await untilDrawn(shell, app);
  await button.click();
}

async function openFromWorkbench(): Promise<MiniApp> {
  await page.locator('.nav-item', { hasText: '工作台' }).click();
  await page.locator('.workbench').getByRole('tab', { name: '人事行政', exact: true }).click();
  // The same app may be listed more than once on the workbench; any of its entries would do.
  await page.locator('[data-app-id="2005"]').first().click();
  return opened();
}

async function close({ shell }: MiniApp): Promise<void> {
  await clickToClose(shell.getByTitle('关闭', { exact: true }));
}

test('somebody books a room in the sample app, and finds it booked the next time', async () => {
  const first = await openFromWorkbench();
  const { shell, app } = first;
  // Matches only the start, because the button's name may go on after the room's.
  await press(first, app.getByRole('button', { name: /^302 会议室/ }));
  // The title belongs to the window and changes with the page, so this waits until the room's page
  // has come.
  await shell.locator('.title', { hasText: '302 会议室' }).waitFor();
  await press(first, app.getByRole('button', { name: '预订 17:00' }));
  // The question for a subject is a dialog of the window and not of the app, so it is looked for
  // in `shell`. The booking itself then appears in the app.
  await shell.getByRole('textbox').fill('看样机');
  // Without `exact`, the name would also fit the tab "我的预订".
  await shell.getByRole('button', { name: '预订', exact: true }).click();
  await app.getByText('看样机').waitFor();
  await shell.getByText('已预订').waitFor();

  await shell.getByTitle('返回').click();
  // The heading depends on which day the list shows, so either is accepted.
  await app.getByText('今天的会议室').or(app.getByText('明天的会议室')).waitFor();
  await tabOf(first, '我的预订').click();
  await app.getByText('看样机').waitFor();
  await close(first);

  // A second window starts with nothing in memory, so the booking can only be found if it was kept
  // outside the first one.
  const second = await openFromWorkbench();
  await tabOf(second, '我的预订').click();
  await second.app.getByText('看样机').waitFor();
  await close(second);
});

/** Operations that lead to another page or window. */
const LEADS_AWAY =
  /\.(navigateTo|redirectTo|switchTab|navigateBack|navigateToMiniProgram|toConversation)$/;

/** Closes what a call has opened, here or in the main window, as often as there is something. */
async function dismiss({ shell }: MiniApp): Promise<void> {
  // Dialogs can lie on top of each other; the last in the page is taken for the one in front.
  const panel = shell.getByRole('dialog').last();
  // Fits the rows of a list and the last button alike, and `first()` then takes whichever stands
  // first in the page. A dialog without rows is thus answered by its last button.
  const choices = panel.locator('.row').or(panel.getByRole('button').last());
  if (await panel.isVisible()) await choices.first().click();
  else if (await page.getByRole('dialog').first().isVisible()) await page.keyboard.press('Escape');
}

test('every operation of the client answers the app', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'mini-app-'));
  // Some operations ask for a file, so a real one is made. It has to stay on disk until the last
  // call is answered, which is why the folder is removed only after the loop.
  const chosen = join(folder, 'chosen.png');
  writeFileSync(chosen, 'picture');
  await client.answer([chosen]);
  await client.answer([chosen]);

  const mini = await openFromWorkbench();
  await tabOf(mini, '接口').click();
  const rows = mini.app.locator('li[data-key]');
  await rows.first().waitFor();
  // The keys are read out as plain text first, so the loop doesn't depend on a list whose rows
  // change as they are answered.
  const keys = await rows.evaluateAll((all) =>
    all.map((row) => row.getAttribute('data-key') ?? ''),
  );
  // Guards against a list that is only half drawn. Whoever adds an operation to the sample app has
  // to raise this number.
  expect(keys).toHaveLength(55);
  const failures: Record<string, string> = {};
  // Operations such as `biz.util.navigateTo` would take the list of rows away in the middle of the
  // loop. The next test calls several of them.
  for (const key of keys.filter((one) => !LEADS_AWAY.test(one))) {
    const row = mini.app.locator(`li[data-key="${key}"]`);
    // One of the operations covers the page with a busy indicator, so the button can't be clicked
    // by the mouse.
    await row.getByRole('button').dispatchEvent('click');
    const said = () => row.locator('output').textContent();
    await expect
      .poll(async () => {
        // A row says "…" while its call is pending. Something may be waiting for the user then, so
        // each round of the poll closes one dialog until the answer comes.
        if ((await said()) === '…') await dismiss(mini);
        return said();
      })
      .toContain('errcode');
    // The poll has already seen "errcode" in the text, so there is an answer to parse.
    const { errcode, errmsg, data } = JSON.parse((await said()) ?? '');
    // If the main window answered, its answer is inside that of the host.
    if (errcode !== '0') failures[key] = errmsg;
    else if (data?.errCode) failures[key] = data.errMsg;
  }
  rmSync(folder, { recursive: true });
  // Operations that the client doesn't offer still answer, with this reason. Their number is
  // fixed, so one that stops working, or begins to work, is noticed.
  const unsupported = Object.values(failures).filter((reason) => reason === 'api not support');
  expect(unsupported).toHaveLength(12);
  const others = Object.entries(failures).filter(([, reason]) => reason !== 'api not support');
  // Sharing is the only other call that may fail, and "cancel" fits a loop that closes dialogs
  // without choosing anybody.
  expect(Object.fromEntries(others)).toEqual({ 'biz.util.shareApp': 'cancel' });
  await close(mini);
});

test('an app leads its user through its pages, and to a conversation', async () => {
  const mini = await openFromWorkbench();
  const { shell, app } = mini;
  const call = (key: string) =>
    press(mini, app.locator(`li[data-key="${key}"]`).getByRole('button'));
  // The calls are listed on this tab only, and the operation before has usually led away from it.
  const callFromTab = async (key: string) => {
    await tabOf(mini, '接口').click();
    await call(key);
  };
  const title = (words: string) => shell.locator('.title', { hasText: words }).waitFor();
  await callFromTab('biz.util.navigateTo');
  await title('302 会议室');
  await shell.getByTitle('返回').click();
  await title('接口示例');
  // Without `callFromTab`: the tab is open already, and another press would reload its page under
  // the next click.
  await call('biz.util.redirectTo');
  await title('401 会议室');
  // The redirect has replaced the last page, so the only way back is the button to the home page.
  await shell.getByTitle('首页').click();
  await app.getByRole('button', { name: /^302 会议室/ }).waitFor();
  await callFromTab('biz.util.switchTab');
  // The list of rooms is the sign of the home page, to which both this switch and the step back
  // below lead.
  await app.getByRole('button', { name: /^302 会议室/ }).waitFor();
  await callFromTab('biz.util.navigateBack');
  await app.getByRole('button', { name: /^302 会议室/ }).waitFor();
  await callFromTab('biz.chat.toConversation');
  // The conversation opens in the main window, so it is looked for in `page` and not in the app's
  // window.
  await page.locator('.im-content-head', { hasText: '李四' }).waitFor();
  await close(mini);
});

test('a room is shared into a conversation, whose members open it from there', async () => {
  const mini = await openFromWorkbench();
  await press(mini, mini.app.getByRole('button', { name: /^501 会议室/ }));
  await mini.shell.locator('.title', { hasText: '501 会议室' }).waitFor();
  await mini.shell.getByTitle('更多').click();
  await mini.shell.getByRole('button', { name: '转发' }).click();
  // Sharing starts in the app's window, but who receives it is chosen in a dialog of the main
  // window.
  const dialog = page.getByRole('dialog');
  await dialog.getByText('李四').first().click();
  await dialog.getByRole('button', { name: /确定|发送/ }).click();
  await close(mini);

  await page.locator('.nav-item', { hasText: '聊天' }).click();
  await page.locator('.im-session-list').getByTitle('李四', { exact: true }).click();
  // The conversation may hold older cards for the same room; the last is the one just sent.
  await page.locator('.msg-mini', { hasText: '501 会议室' }).last().getByRole('button').click();
  const again = await opened();
  await again.shell.locator('.title', { hasText: '501 会议室' }).waitFor();
  // An app opened from a card starts on the room's page with none before it, so the window offers
  // the way home, as it does after a redirect.
  await again.shell.getByTitle('首页').waitFor();
  await close(again);
});

test('the app is found by its name', async () => {
  await page.locator('.nav-item', { hasText: '聊天' }).click();
  await page.getByPlaceholder('搜索').first().fill('会议室');
  // Picks the result by the title that marks a match on the name, since other results may contain
  // the same word.
  await page
    .getByRole('option')
    .filter({ has: page.getByTitle('名称：会议室') })
    .click();
  const mini = await opened();
  await mini.shell.locator('.title', { hasText: '会议室' }).waitFor();
  await close(mini);
});

test('who starts the app anew finds it as on its first day', async () => {
  const mini = await openFromWorkbench();
  await tabOf(mini, '我的预订').click();
  // Relies on the booking from the first test. Without this check, the empty list at the end would
  // prove nothing.
  await mini.app.getByText('看样机').waitFor();
  await mini.shell.getByTitle('更多').click();
  // Starting anew closes this window and opens another, so the press is made as one that ends its
  // own page, and the new window is looked up afterwards.
  await clickToClose(mini.shell.getByRole('button', { name: '重新进入小程序' }));
  const anew = await opened();
  await tabOf(anew, '我的预订').click();
  await anew.app.getByText('还没有预订').waitFor();
  await close(anew);
});
