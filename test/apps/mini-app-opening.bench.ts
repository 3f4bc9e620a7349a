/*
 * Times how long a mini-app takes from its link being opened in the main window to the first paint
 * in the app's frame. Everything is built first, then a server and a logged-in client are started
 * and the app is opened once without being counted. The timed rounds follow one after another,
 * each closing its window at the end, and their median is reported against the limit.
 */
import type { Page } from 'playwright-core';
import type { Bench } from '../../scripts/bench';
import { buildAll } from '../../scripts/build';
import { startServer } from '../../server/index';
import { clickToClose } from '../tools/closing';
import type { Client } from '../tools/launch';
import { startLoggedIn } from '../tools/login-screen';
import { median } from '../tools/measure';

/**
 * An odd number, so the median is a time that was really measured: the fifth of nine in order.
 */
const TIMES = 9;
const ACCEPTABLE_MS = 300;
/** The host opens at most one mini-app by a link in this time: further links wait. */
const BETWEEN_LINKS_MS = 1000;

/** When the page of a frame first shows something, on a clock that all pages share. */
async function paintedAt(shell: Page): Promise<number> {
  const app = shell.frameLocator('iframe');
  // A button shows that the app has drawn. Read too early, the paint entry would be missing and
  // the result NaN.
  await app.locator('button').first().waitFor();
  return app.locator('html').evaluate(() => {
    const [first] = performance.getEntriesByName('first-contentful-paint');
    return performance.timeOrigin + (first?.startTime ?? Number.NaN);
  });
}

async function openApp(client: Client, page: Page): Promise<number> {
  await page.waitForTimeout(BETWEEN_LINKS_MS);
  const clickedAt = await page.evaluate(() => {
    window.open('zelvox://umapp?app_id=2005');
    return performance.timeOrigin + performance.now();
  });
  const shell = await client.page('.localhost:');
  // Each page counts from its own start, so both times have `timeOrigin` added before they are
  // subtracted.
  const took = (await paintedAt(shell)) - clickedAt;
  await clickToClose(shell.getByTitle('关闭', { exact: true }));
  return took;
}

const bench: Bench = async () => {
  await buildAll();
  const server = await startServer({ keepRequests: false });
  const { client, page } = await startLoggedIn(server);
  try {
    // This first opening is left out of the times, since the figure is about an app that has been
    // opened before.
    await openApp(client, page);
    const times: number[] = [];
    while (times.length < TIMES) times.push(await openApp(client, page));
    return [
      {
        name: 'link to a mini-app to its first words, the second time',
        measured: median(times),
        yardstick: ACCEPTABLE_MS,
        unit: 'ms',
        atMost: 1,
      },
    ];
  } finally {
    await client.close();
    await server.close();
  }
};

export default bench;
