/*
 * Checks how an incoming call reaches somebody who is busy elsewhere: writing a message, working
 * in a dialog, or with the window closed. A second person's page creates the meeting, and the
 * first person's page must ring without disturbing the work there. The tests share both pages and
 * run in order; the first two end by refusing the call, which leaves the page free for the next
 * one. The last leaves its invitation open.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import type { Client } from '../tools/launch';
import { openWithColleague } from '../tools/opened';
import type { Writer } from '../tools/two-people';

let client: Client;
let page: Page;
let colleague: Writer;

beforeAll(async () => {
  const opened = await openWithColleague();
  ({ client, page, colleague } = opened);
  // Vitest runs a function that beforeAll returns once the tests are over, so this closes what was
  // opened.
  return opened.close;
});

const mainWindow = async () =>
  (await client.windows()).find(({ url }) => url.includes('index.html'));

/** What the system shows of calls. */
const notices = () =>
  page.evaluate(() =>
    [...(window.__zxDesktop__?.notifyArr ?? [])]
      .filter(([tag]) => tag.startsWith('conference_'))
      .map(([, { notice }]) => `${notice.title}: ${notice.body}`),
  );

/** Makes the room alone: a page that also joins it needs a camera. */
async function call(): Promise<void> {
  // The user's own id is read in his page and passed on, because the invitation is made in the
  // colleague's page.
  const uid = await page.evaluate(() =>
    String(globalThis.__zxMainStore__?.state.loginInfo.loginInfo.get('uid')),
  );
  // Waits until the client has registered its listener for meetings, as a sign that its meeting
  // part has started.
  await page.waitForFunction(() => globalThis.__mainEvent__?.get('createConference')?.length);
  await colleague.page.evaluate(
    (users) =>
      globalThis.__zxImStore__?.action.conference.createConference({
        groupId: '',
        media: '1',
        users,
      }),
    [{ uid, name: '张三' }],
  );
}

const isFocused = (element: Element): boolean => element === document.activeElement;

test('who writes while somebody calls writes on, and answers by keys alone', async () => {
  await page.locator('.ses-main', { hasText: '李四' }).first().click();
  const editor = page.getByRole('textbox', { name: '消息输入框' });
  // Typing goes to whatever has the focus, so the editor must have it before the call comes.
  await editor.and(page.locator(':focus')).waitFor();
  await call();
  const refuse = page.getByRole('button', { name: '拒绝' });
  await refuse.waitFor();
  // The expected text shows what these keys may do. Tab puts a tab character into the message,
  // Enter and Escape neither send the draft nor answer the call, and the last word still lands in
  // the editor.
  await page.keyboard.type('半句');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
  await page.keyboard.type('话');
  expect(await editor.textContent()).toBe('半句\t话');

  // Now the keys go to the call: "refuse" has the focus first, one Tab further is "answer", and
  // Shift+Tab leads back.
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Tab');
  expect(await refuse.evaluate(isFocused)).toBe(true);
  await page.keyboard.press('Tab');
  expect(await page.getByRole('button', { name: '接听' }).evaluate(isFocused)).toBe(true);
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Enter');
  await refuse.waitFor({ state: 'detached' });
  // With the call gone, the focus must return to the editor by itself.
  await expect.poll(() => editor.evaluate(isFocused)).toBe(true);
});

test('who has a dialog open answers a call by keys, too, and goes on there', async () => {
  await page.getByRole('button', { name: '创建群聊、添加联系人' }).click();
  await page.getByRole('menuitem', { name: '创建群聊' }).click();
  const search = page.getByRole('dialog').getByPlaceholder('搜索');
  await search.and(page.locator(':focus')).waitFor();
  await call();
  const refuse = page.getByRole('button', { name: '拒绝' });
  await refuse.waitFor();
  // How many controls the dialog has doesn't matter: Tab is pressed until the button has the
  // focus, nine times at most.
  for (let step = 0; step < 9 && !(await refuse.evaluate(isFocused)); step += 1) {
    await page.keyboard.press('Tab');
  }
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  // Two more steps lead past both buttons of the call and back into the dialog.
  expect(await page.getByRole('dialog').locator(':focus').count()).toBe(1);
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await refuse.waitFor({ state: 'detached' });
  // The dialog outlives the refused call and has the focus again, so Escape closes it.
  expect(await page.getByRole('dialog').locator(':focus').count()).toBe(1);
  await page.keyboard.press('Escape');
});

test('who has closed the window sees who calls, and a click shows the invitation', async () => {
  await page.context().grantPermissions(['notifications']);
  // The id is fetched first because closing needs it. The 0 stands in if no window is found.
  const { id } = (await mainWindow()) ?? { id: 0 };
  await client.closeWindow(id);
  // Closing just hides the window. It stays in the list and its page goes on running, which is why
  // the page can still announce a call.
  await expect.poll(mainWindow).toMatchObject({ isVisible: false });
  await call();
  await expect.poll(notices).toEqual(['李四: 邀请你加入会议...']);

  // The system's own notice is out of the test's reach, so the click is sent to the object behind
  // it. One notice was checked above, so the first entry is the right one.
  await page.evaluate(() => {
    const [open] = window.__zxDesktop__?.notifyArr.values() ?? [];
    open?.notice.dispatchEvent(new Event('click'));
  });
  await expect.poll(mainWindow).toMatchObject({ isVisible: true });
  await page.getByRole('alert').getByText('李四').waitFor();
  // The notice has done its work and must be gone, not left beside the invitation.
  await expect.poll(notices).toEqual([]);
});
