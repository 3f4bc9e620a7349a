import { pick } from 'lodash-es';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type RunningServer, SAMPLE, startServer } from '../../server/index';
import { TEXT } from '../../server/world/body';
import { post } from '../../server/world/inbox';
import { inGroup } from '../../server/world/messages';
import { LUNCH } from '../../server/world/sample/groups';
import { addKeepings } from '../../server/world/sample/keepings';
import type { Client } from '../tools/launch';
import { closeNewest } from '../tools/layers';
import { startLoggedIn } from '../tools/login-screen';
import { LONGEST_PAUSE_MS, longestTask } from '../tools/measure';
import { openingsOf } from '../tools/openings';

const LETTERS = ['W', '\u0301', 'ب', '😀', 'a '];

/** What people and groups are called, and what they say of themselves. */
const endless = (at: number): string => `${at}${LETTERS[at % LETTERS.length]?.repeat(20_000)}`;

let server: RunningServer;
let client: Client;
let page: Page;

function renameAll({ world }: RunningServer): void {
  for (const [at, user] of [...world.users.values()].entries()) {
    if (user.uid === SAMPLE.uid) continue;
    const said = endless(at);
    Object.assign(user, {
      name: said,
      enName: said,
      sign: said,
      introduction: said,
      address: said,
    });
    for (const one of user.posts) one.title = said;
  }
  for (const [at, group] of [...world.groups.values()].entries()) {
    group.name = endless(at);
    group.announce = JSON.stringify({
      groupNotice: endless(at),
      editTime: '1',
      editName: endless(at),
    });
  }
}

/** Everybody in the group writes as he is called. */
function writeAll({ world }: RunningServer): void {
  const people = [...(world.groups.get(LUNCH)?.members.keys() ?? [])];
  for (const [at, uid] of people.entries()) {
    const dt = [{ txt: { v: endless(at) } }];
    const body = JSON.stringify({ r: { type: TEXT }, u: { uid, n: endless(at) }, dt });
    post(world, inGroup(world, LUNCH), { from: uid, type: TEXT, body });
  }
}

beforeAll(async () => {
  server = await startServer();
  renameAll(server);
  writeAll(server);
  addKeepings(server.world, SAMPLE.uid, 20, 20);
  ({ client, page } = await startLoggedIn(server));
});

afterAll(async () => {
  await client?.close();
  await server?.close();
});

beforeEach(async () => {
  await expect.poll(() => closeNewest(page)).toBe(0);
  await page.locator('[data-appid=message]').click();
  const panel = page.locator('.train-head button');
  if (await panel.isVisible()) await panel.click();
  await page.locator(`.im-session-list li[data-sid="${LUNCH}"]`).click();
  await page.locator('.im-content-list-item').last().waitFor();
});

const click = (selector: string) => () => page.locator(selector).first().click();

const searchFor = (tab: string) => async () => {
  await page.getByRole('combobox', { name: '搜索' }).fill('a');
  await page.locator('.search-panel').getByRole('tab', { name: tab }).click();
  await page.locator('.search-panel .item-content.active').waitFor();
};

const inContacts = (list: number) => async () => {
  await page.locator('[data-appid=contact]').click();
  await page.locator('.collapse-title').nth(list).click();
  await page.locator('.collapse-item-active [role=treeitem]').first().click();
};

const openings = pick(
  openingsOf(() => page, ''),
  ...['the settings of the chat', 'the marked messages', 'the records of the chat'],
  ...['a strong notice', 'a name card', 'a message that goes on', 'a new group', 'favourites'],
  ...['the code of a group', 'the notice of a group', 'new members'],
);

const PLACES: Record<string, () => Promise<unknown>> = {
  'somebody’s card': async () => {
    await page.locator('.im-content-list-item .ulogo-wrap').last().click();
    await page.locator('.panel-personal').waitFor();
  },
  mentions: click('.msg-train .at'),
  'followed people': click('.msg-train .follow'),
  'messages for later': click('.msg-train .todo'),
  'all that is found': searchFor('全部'),
  'people that are found': searchFor('联系人'),
  'groups that are found': searchFor('群聊'),
  'messages that are found': searchFor('聊天记录'),
  'a department': inContacts(0),
  'the own groups': inContacts(3),
  ...Object.fromEntries(
    Object.entries(openings).map(([name, [open, box]]) => [
      name,
      () => open().then(() => box().waitFor()),
    ]),
  ),
};

test.for(Object.entries(PLACES))('endless names don’t hold up %s', async ([, open]) => {
  const pause = await longestTask(page, async () => {
    await open();
    // What comes from the server is drawn a moment later.
    await page.waitForTimeout(500);
  });
  expect(pause).toBeLessThan(LONGEST_PAUSE_MS);
});
