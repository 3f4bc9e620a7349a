/*
 * Checks that a call reaches a user whose window is closed as a system notice, and that a click on
 * it brings the window back with the invitation. The colleague's page starts the conference, the
 * user's page tells which notices are open, and the client tells whether its window is visible.
 * All three are opened once before the test and shared through the variables below.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import type { Client } from './launch';
import { openWithColleague } from './opened';
import type { Writer } from './two-people';

let client: Client;
let page: Page;
let colleague: Writer;

beforeAll(async () => {
  const opened = await openWithColleague();
  ({ client, page, colleague } = opened);
  // Vitest runs a function returned from `beforeAll` as the teardown after the tests.
  return opened.close;
});

/**
 * Asks for the windows anew at each call, so it can be polled while the visibility changes.
 */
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
const call = (uid: string) =>
  colleague.page.evaluate(
    (users) =>
      globalThis.__zxImStore__?.action.conference.createConference({
        groupId: '',
        media: '1',
        users,
      }),
    [{ uid, name: '张三' }],
  );

test('who has closed the window sees who calls, and a click shows the invitation', async () => {
  const uid = await page.evaluate(() =>
    String(globalThis.__zxMainStore__?.state.loginInfo.loginInfo.get('uid')),
  );
  await page.context().grantPermissions(['notifications']);
  // A missing or empty list of handlers keeps this waiting; the call should come only when
  // something in the page listens for it.
  await page.waitForFunction(() => globalThis.__mainEvent__?.get('createConference')?.length);
  const { id } = (await mainWindow()) ?? { id: 0 };
  await client.closeWindow(id);
  // The closed window is still listed, merely not visible, and its page goes on running, which is
  // why `notices` can still be asked.
  await expect.poll(mainWindow).toMatchObject({ isVisible: false });
  await call(uid);
  await expect.poll(notices).toEqual(['李四: 邀请你加入会议...']);

  await page.evaluate(() => {
    const [open] = window.__zxDesktop__?.notifyArr.values() ?? [];
    // The notice is drawn outside the page, where Playwright cannot click, so the event goes to
    // the notification object itself.
    open?.notice.dispatchEvent(new Event('click'));
  });
  await expect.poll(mainWindow).toMatchObject({ isVisible: true });
  await page.getByRole('alert').getByText('李四').waitFor();
  await expect.poll(notices).toEqual([]);
});
