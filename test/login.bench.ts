/*
 * Times two parts of a login: from just before the page is opened until the field for the user
 * name has the focus, and from the click on the button until the main navigation exists. The
 * server has to start first, since the build runs with its address in the environment. Each round
 * gets a browser context of its own, and the medians are reported.
 */
import { type Browser, chromium } from 'playwright-core';
import type { Bench } from '../scripts/bench';
import { findBrowser } from '../scripts/browser';
import { buildAll } from '../scripts/build';
import { SAMPLE, startServer } from '../server/index';

const ROUNDS = 9;

/**
 * Sorts a copy. Of nine values it takes index 4, the fifth; of an even number the upper of the
 * middle two; of none it gives 0.
 */
const median = (values: number[]): number =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0;

/** Taken in the page: whoever waits from outside looks only now and then. */
const NOTE_THE_TIME = `addEventListener('focusin', ({ target }) => {
  if (target.name === 'username') window.readyAt ??= Date.now();
});`;

/** Milliseconds until somebody can type a password, and from the click on "log in" to the frame. */
async function logIn(browser: Browser, address: string): Promise<{ view: number; frame: number }> {
  const context = await browser.newContext();
  const start = Date.now();
  const page = await context.newPage();
  // This must come before `goto`, as an init script runs ahead of the page's own scripts and so
  // sees the first focus.
  await page.addInitScript(NOTE_THE_TIME);
  await page.goto(address, { waitUntil: 'commit' });
  const ready = await page.waitForFunction(() => Reflect.get(window, 'readyAt'));
  // The two times come from different processes. `Date.now()` is the same clock for both, while
  // `performance.now()` counts from another start in each.
  const view = Number(await ready.jsonValue()) - start;

  await page.locator('input[name=username]').fill(SAMPLE.account);
  await page.locator('input[name=password]').fill(SAMPLE.password);
  // Clicking and watching both happen in the page, once a frame, so no trip between the processes
  // adds to the figure.
  const frame = await page.evaluate(async () => {
    const clicked = performance.now();
    document.querySelector<HTMLElement>('.login-view .kv-button--primary')?.click();
    while (!document.querySelector('.panel-frame-nav')) {
      await new Promise((resolve) => requestAnimationFrame(resolve));
    }
    return performance.now() - clicked;
  });
  await context.close();
  return { view, frame };
}

const bench: Bench = async () => {
  const server = await startServer({ keepRequests: false });
  Object.assign(process.env, { PELLIN_SERVER: server.address, PELLIN_LOGIN_VIEW: 'password' });
  await buildAll();
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const times = [];
  // One after the other, so that the logins don't slow each other down.
  for (let round = 0; round < ROUNDS; round += 1) times.push(await logIn(browser, server.address));
  await browser.close();
  await server.close();
  const limits = { unit: 'ms', atMost: 1 };
  return [
    {
      name: 'window to password view',
      ...limits,
      measured: median(times.map(({ view }) => view)),
      yardstick: 1200,
    },
    {
      name: 'click to main frame',
      ...limits,
      measured: median(times.map(({ frame }) => frame)),
      yardstick: 600,
    },
  ];
};

export default bench;
