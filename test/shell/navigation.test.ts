/*
 * Starts a server whose world is altered before anyone logs in, then checks the column of apps and
 * what becomes of dialogs when the login ends. The tests share one client and build on each
 * other's state, in the order in which they stand.
 */
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, SAMPLE, startServer } from '../../server/index';
import type { Client } from '../tools/launch';
import { FRAME, startLoggedIn } from '../tools/login-screen';

const MORE_APPS = 16;

let server: RunningServer;
let client: Client;
let page: Page;

beforeAll(async () => {
  server = await startServer();
  const { apps } = server.world;
  const [app] = [...apps.values()];
  if (!app) throw new Error('The sample organisation has no app');
  // Only the test's own apps are pinned, since the column has room for few.
  for (const one of apps.values()) one.pinned = false;
  // Copies of the first app, from app1 to app16, under names that the tests can count on. They
  // have to exist before the client logs in and shows them.
  for (let number = 1; number <= MORE_APPS; number += 1) {
    apps.set(`app${number}`, { ...app, id: `app${number}`, name: `App ${number}`, pinned: true });
  }
  ({ client, page } = await startLoggedIn(server));
});

afterAll(async () => {
  await client.close();
  await server.close();
});

const app = (number: number) => page.locator(`[data-appid=app${number}]`);
/**
 * The ids in document order, so a test can tell which apps the column holds and how many.
 */
const column = () =>
  page
    .locator('.panel-frame-head-menu > [data-appid]')
    .evaluateAll((items) => items.map((item) => item.getAttribute('data-appid')));

/**
 * Aims at the middle of the width but a quarter down: a box at 100 that is 60 high is met at 115.
 * The move is made in three steps, as dragging needs movement on the way.
 */
async function moveTo(place: Locator): Promise<void> {
  const { x, y, width, height } = (await place.boundingBox()) ?? {
    x: 0,
    y: 0,
    width: 0,
    height: 0,
  };
  await page.mouse.move(x + width / 2, y + height / 4, { steps: 3 });
}

test('an app that is dragged opens the list of the others, and stays where it was dropped', async () => {
  await app(1).click({ button: 'right' });
  await page.getByText('取消常驻').click();
  await expect.poll(column).not.toContain('app1');

  await moveTo(app(2));
  await page.mouse.down();
  // Moving over the neighbour starts the drag, which opens the "more" list.
  await moveTo(page.locator('.nav-item:has(+ [data-appid=app2])'));
  await app(1).waitFor();
  await moveTo(app(1));
  // The list has to have accepted the place before the button is let go.
  await page.locator('.drop-enter').waitFor();
  await page.mouse.up();
  await expect.poll(column).not.toContain('app2');
  await app(1).waitFor({ state: 'detached' });

  await page.locator('.btn-more-menu').click();
  const others = page.locator('[data-tit="其他应用"] .tit');
  // App 1 was met in its upper quarter, so App 2 lands before it.
  expect(await others.allTextContents()).toEqual(['App 2', 'App 1']);
  await page.keyboard.press('Escape');
});

test('the column follows the height of the window and of its items', async () => {
  const before = (await column()).length;
  await page.locator('.btn-navs-unfolded').click();
  await expect.poll(async () => (await column()).length).toBeGreaterThan(before);
  // Folds the column again and leaves it as it was.
  await page.locator('.btn-navs-unfolded').click();
  await expect.poll(async () => (await column()).length).toBe(before);
});

test('a login that ends takes its dialogs along', async () => {
  await page.getByRole('button', { name: '设置', exact: true }).click();
  await page.getByRole('menuitem', { name: '修改密码' }).click();
  await page.getByPlaceholder('请输入当前密码').waitFor();
  // Ends the session from the server's side, so no later test can rely on this login. One dialog
  // may remain, the one that tells why.
  server.kick(SAMPLE.uid, 'elsewhere');
  await page.locator(FRAME).waitFor({ state: 'detached' });
  await expect
    .poll(() => page.getByRole('dialog').allTextContents())
    .toEqual([expect.stringContaining('其他设备登录')]);
});
