/*
 * Checks that `varnet-im` loads while the login form waits without leaving a store, stored values,
 * a database or an unexpected request behind. Then it logs in and compares the conversations in
 * the client with those on the server. Two users do this in turn in the same page, so the second
 * round also tells whether anything of the first user's remains.
 */
import { chromium, type Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { findBrowser } from '../../scripts/browser';
import { SAMPLE, startServer, type World } from '../../server/index';
import { inboxOf } from '../../server/world/inbox';
import { logIn, showPasswordView } from '../tools/login-screen';

/** What a user leaves in a page and on the disk. */
const traces = (page: Page) =>
  page.evaluate(async () => ({
    store: typeof globalThis.__zxImStore__,
    desktop: typeof window.__zxDesktop__,
    local: { ...localStorage },
    session: { ...sessionStorage },
    databases: (await indexedDB.databases()).map(({ name }) => name),
  }));

/** The conversations that the client knows, and those of its user. */
const known = (page: Page) =>
  page.evaluate(() =>
    [...(globalThis.__zxImStore__?.state.session.sessionInfo.keys() ?? [])].sort(),
  );
/**
 * Both lists are sorted because `toEqual` minds the order of an array, and the order is not what
 * is compared here.
 */
const listed = (world: World, uid: string) =>
  inboxOf(world, uid)
    .entries.filter(({ deleted }) => !deleted)
    .map(({ id }) => id)
    .sort();

test('the messages get ready while the login form waits, and nobody notices before the login', async () => {
  const server = await startServer();
  const { world } = server;
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const page = await browser.newPage();
  const colleague = [...world.users.values()].find(({ name }) => name === '李四')?.uid ?? '';
  const users = [
    { account: SAMPLE.account, uid: SAMPLE.uid },
    { account: 'lisi', uid: colleague },
  ];

  await page.goto(server.address);
  for (const { account, uid } of users) {
    await showPasswordView(page);
    const before = await traces(page);
    // The server's list also holds older requests, such as those of the first user. This marks
    // where the new ones begin.
    const asked = server.requests.length;
    await page.waitForFunction(() => window['varnet-im'] !== undefined);
    // If the module had started anything, it would have done so by now.
    await page.waitForTimeout(500);
    expect(await traces(page)).toEqual(before);
    expect(before).toMatchObject({ store: 'undefined', desktop: 'undefined' });
    const names = server.requests.slice(asked).map(({ name }) => name);
    // Requests under `qrcode/` are allowed while the form waits; any other name fails the test.
    expect(names.filter((name) => !name.startsWith('qrcode/'))).toEqual([]);

    await logIn(page, account);
    await expect.poll(() => known(page)).toEqual(listed(world, uid));
    await page.evaluate(() => globalThis.__zxMainStore__?.action.loginInfo.logout());
    // A reload starts with fresh globals, which the next round counts on when it expects the
    // stores to be undefined.
    await page.reload();
  }
  await browser.close();
  await server.close();
});
