/*
 * Exercises the dialog that opens when a page in the launched client asks for a screen. The four
 * sources are offered once, before the tests. A new request is opened ahead of each test, its
 * ending kept in `window.outcome`, and the test then settles it by a choice, a withdrawal or a
 * key. A request left open would spoil the next test, because a second one is refused while the
 * first is pending.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Client, launch } from '../tools/launch';
import { openPlainPage } from '../tools/plain-page';

const ICON =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR4nGP4z8DwHwAFAAH/iZk9HQAAAABJRU5ErkJggg==';

let client: Client;
let page: Page;

beforeAll(async () => {
  client = await launch();
  page = await openPlainPage(client);
  await client.offerSources([
    { id: 'screen:0:0', name: 'Screen' },
    { id: 'window:1:0', name: 'Letter <b>', appIcon: ICON },
    { id: 'window:2:0', name: 'Terminal' },
    { id: 'window:3:0', name: 'Report', appIcon: ICON },
  ]);
});
afterAll(() => client?.close());

/** Each test asks for a screen; `outcome` tells how the request ended. */
beforeEach(async () => {
  // The closing `undefined` is what `evaluate` returns. Without it the value would be the promise
  // itself, and `evaluate` would wait for a choice that the test has yet to make.
  await page.evaluate(`window.outcome = navigator.mediaDevices.getDisplayMedia({ video: true }).then(
    (stream) => stream.getVideoTracks()[0].readyState,
    (error) => error.message,
  ); undefined`);
  await page.waitForSelector('.source');
});

/**
 * `evaluate` waits for the promise, so this returns once the request has ended, with a track state
 * or an error message.
 */
const outcome = () => page.evaluate('outcome');

test('the picker shares the window that the user chooses', async () => {
  expect(await page.isDisabled('text=确定')).toBe(true);
  // Two applications: theirs and the one without an icon.
  await page.click('.tab:nth-child(2)');
  // 'Terminal' has no icon and is hidden under this tab, while the screen stays. 'Letter <b>' must
  // come back as typed: read as markup, it would lose its tag.
  expect(await page.locator('.source:visible').allInnerTexts()).toEqual([
    'Screen',
    'Letter <b>',
    'Report',
  ]);
  await page.click('.tab:nth-child(1)');
  await page.click('text=Terminal');
  await page.click('text=确定');
  expect(await outcome()).toBe('live');
  expect(await page.locator('screen-picker').count()).toBe(0);
});

test('one request is open at a time, and the page can take it back', async () => {
  const second = `navigator.mediaDevices.getDisplayMedia().catch((error) => error.message)`;
  expect(await page.evaluate(second)).toBe('Please do not repeat the operation!');
  await page.evaluate('getDisplayMediaReject()');
  expect(await outcome()).toBe('NotAllowedError: Permission denied');
  expect(await page.evaluate('typeof getDisplayMediaReject')).toBe('undefined');
});

test('Escape cancels, and the page does nothing with it', async () => {
  await page.evaluate(
    `addEventListener('keydown', () => document.body.append('heard')); undefined`,
  );
  await page.keyboard.press('Escape');
  expect(await outcome()).toBe('NotAllowedError: Permission denied');
  expect(await page.locator('text=heard').count()).toBe(0);
});
