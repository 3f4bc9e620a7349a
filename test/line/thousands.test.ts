/*
 * Checks in a browser that a group of thousands works: all members arrive, long lists draw a few
 * rows yet reach their end, and unknown senders are looked up together. One server and one page
 * serve all the tests, which run in order in the conversation that the set-up opens. State carries
 * over between them: the last test replaces the page's `Math.random` and empties the server's list
 * of requests, and later tests would notice both.
 */
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { CORPORATION, type RunningServer, startServer } from '../../server/index';
import { post } from '../../server/world/inbox';
import { inGroup } from '../../server/world/messages';
import type { User } from '../../server/world/world';
import { addCrowds, CROWD } from '../tools/crowd';
import { openWriters } from '../tools/two-people';

let server: RunningServer;
let page: Page;
let people: User[];
let me: string;
/** A group that nobody opens. */
let quiet: string;
let close: () => Promise<void>;

beforeAll(async () => {
  server = await startServer();
  const crowds = addCrowds(server.world, 2);
  people = crowds.people;
  quiet = crowds.ids[1] ?? '';
  const { browser, writers } = await openWriters(server, [CORPORATION.account]);
  if (!writers[0]) throw new Error('nobody is there');
  // The parentheses are needed: without them the line would begin a block and not an assignment to
  // the existing variables.
  ({ page, uid: me } = writers[0]);
  await page.locator(`[data-sid="${crowds.ids[0]}"]`).click();
  close = async () => {
    await browser.close();
    await server.close();
  };
});
// `close` is set at the very end of the set-up. If that fails earlier, there is nothing to call,
// and the first error stays the only one.
afterAll(() => close?.());

/**
 * Gives an empty list until the current conversation has its members, so callers can poll the
 * length without handling a missing store.
 */
const members = () =>
  page.evaluate(() => {
    const { session, group } = globalThis.__zxImStore__?.state ?? {};
    const known = group?.groupMembers.get(session?.current ?? '');
    return Array.isArray(known) ? known.map(({ uid, name }) => `${uid} ${name}`) : [];
  });

test('a group of thousands has them all, as the server knows them', async () => {
  await expect.poll(async () => (await members()).length, { timeout: 30_000 }).toBe(CROWD);
  // Sets ignore the order in which the members arrived. They would also hide a member listed
  // twice, which the length checked above rules out.
  expect(new Set(await members())).toEqual(
    new Set(people.map(({ uid, name }) => `${uid} ${name}`)),
  );
});

/** What a screen reader tells of a row: its number, and how many there are. */
const placeOf = async (row: Locator) => [
  await row.getAttribute('aria-posinset'),
  await row.getAttribute('aria-setsize'),
];

test('the arrow keys reach the last of thousands who can be mentioned', async () => {
  const editor = page.locator('.msg-rich-text-inner');
  await editor.click();
  await page.keyboard.type('@');
  const rows = page.locator('.at-menu-item');
  const active = page.locator('.at-menu-item.active');
  await active.waitFor();
  expect(await rows.count()).toBeLessThan(40);

  // From the first member up to "everybody", and from there to the last one.
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('ArrowUp');
  // The row for "everybody" comes on top of the members: with a crowd of 5000, both the place and
  // the total read "5001".
  const all = `${CROWD + 1}`;
  await expect.poll(() => placeOf(active)).toEqual([all, all]);
  const name = await active.locator('.one-line').first().innerText();
  // A row can be in the document and still be scrolled away or covered. So this asks which element
  // is on top at a point 9 pixels from the row's left edge, halfway down; `contains(null)` is
  // false for a point outside the window.
  const isSeen = () =>
    active.evaluate((row) => {
      const { left, top, height } = row.getBoundingClientRect();
      return row.contains(document.elementFromPoint(left + 9, top + height / 2));
    });
  await expect.poll(isSeen).toBe(true);
  // The focus stays in the editor, which names the active row by its id. The two must agree, and
  // once a name is chosen the attribute has to go, as it would point to a row of a closed menu.
  const spoken = await editor.getAttribute('aria-activedescendant');
  expect(await active.getAttribute('id')).toBe(spoken);

  await page.keyboard.press('Enter');
  await expect.poll(() => editor.innerText()).toContain(`@${name}`);
  expect(await editor.getAttribute('aria-activedescendant')).toBe(null);
});

// The notice and the readers leave one person out, hence one less than the crowd; the settings
// list everybody.
test.each([
  ['receivers of a strong notice', '[title="强通知"]', '.call-users', CROWD - 1],
  ['members in the settings', '[title="群设置"]', '.member-list', CROWD],
  ['readers of a message', 'button.unread', '.read-list', CROWD - 1],
])('of thousands of %s a few are drawn, down to the last', async (_, opener, list, count) => {
  await page.locator(opener).last().click();
  const rows = page.locator(`${list} li`);
  await rows.first().waitFor();
  expect(await placeOf(rows.first())).toEqual(['1', `${count}`]);
  expect(await rows.count()).toBeLessThan(60);
  // Scrolling replaces the drawn rows a little later, so the number of the last row is polled and
  // not read once.
  await page.locator(list).evaluate((box) => {
    box.scrollTop = box.scrollHeight;
  });
  await expect.poll(() => placeOf(rows.last())).toEqual([`${count}`, `${count}`]);
  expect(await rows.count()).toBeLessThan(60);
  await page.keyboard.press('Escape');
  // The next case uses the same page, so it must not start before this list is gone.
  await page.locator(list).waitFor({ state: 'detached' });
});

test('strangers who write to thousands cost one small request from each', async () => {
  await expect.poll(async () => (await members()).length).toBe(CROWD);
  // The client looks up strangers after a random time. This makes it about three seconds, so that
  // all of them have written by then.
  await page.evaluate(() => {
    Math.random = () => 0.1;
  });
  const strangers = people.slice(-3);
  // The open list of members still asks for their work states, which go out together a moment later.
  for (let before = -1; before !== server.requests.length; await page.waitForTimeout(1000)) {
    before = server.requests.length;
  }
  server.requests.length = 0;
  // Listening starts before the first message goes out, so the request can't be missed.
  const asked = server.next('2008');
  for (const { uid, name: n, avatar: a } of strangers) {
    const body = JSON.stringify({ r: { type: '1' }, u: { uid, n, a }, dt: [{ txt: { v: '好' } }] });
    const draft = { from: uid, type: '1', body };
    // The message is stored in the world first, because the push needs the id that it gets there.
    const { id: srv_msg_id } = post(server.world, inGroup(server.world, quiet), draft);
    server.push(me, '10009', { srv_msg_id, push_msg: body, from_group_id: quiet });
  }
  await asked;
  const names = () =>
    page.evaluate(
      (uids) =>
        uids.map((uid) => globalThis.__zxMainStore__?.state.userInfo.userInfo.get(uid)?.name),
      strangers.map(({ uid }) => uid),
    );
  await expect.poll(names).toEqual(strangers.map(({ name }) => name));
  // Any request that mentions one of the three counts. A single `2008` therefore proves that they
  // were looked up together, and not again one by one.
  const about = server.requests.filter(({ data }) =>
    strangers.some(({ uid }) => JSON.stringify(data).includes(uid)),
  );
  expect(about.map(({ name }) => name)).toEqual(['2008']);
});
