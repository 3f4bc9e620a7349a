/*
 * Checks that a change of language in the main page reaches the menus and the two small windows,
 * and that it lasts. The client starts in Chinese, switches to English, and is then left and
 * launched again with the same home, where the English menu must be back without another switch.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Client, launch } from '../tools/launch';

let client: Client;

beforeAll(async () => {
  client = await launch({ system: 'windows 10.0.19045' });
});
// Reads `client` when the tests are over, so it closes the one launched last.
afterAll(() => client?.close());

const mainPage = async () => {
  const page = await client.page('index.html');
  await page.waitForSelector('#app-main > *');
  return page;
};

/** What stands on the pages that the host keeps ready, and over them. */
const small = () =>
  Promise.all(
    ['msgbox', 'pic-preview'].map(async (address) => {
      const page = await client.page(address);
      return `${await page.title()} ${await page.locator('body').innerHTML()}`;
    }),
  );

/**
 * A single Chinese character in a title or body makes a window count as Chinese, so English must
 * be free of them altogether.
 */
const han = /\p{Script=Han}/u;

test('menus and small windows speak what the page speaks, and do so at the next start', async () => {
  const page = await mainPage();
  await page.evaluate(() => void window.zxBridge?.send('openPicPreview', { preload: true }));
  await client.clickMenu('窗口', '内容复原');
  expect(await small()).toEqual([expect.stringMatching(han), expect.stringMatching(han)]);

  await page.evaluate(() => void window._zxLang?.setLang('en', true));
  const english = expect.not.stringMatching(han);
  // Polled, because the windows follow the page a little later.
  await expect.poll(small).toEqual([english, english]);
  await client.clickMenu('Window', 'Actual size');

  await client.leave();
  // The old home is handed over, as the chosen language has to come from there.
  client = await launch({ home: client.home, system: 'windows 10.0.19045' });
  // `clickMenu` fails until the menu has an entry of that name.
  await expect.poll(() => client.clickMenu('Window', 'Actual size').then(() => true)).toBe(true);
});
