/*
 * Measures the time from a click on an app to its first paint, and how fast a letter appears in
 * the chat editor with and without many apps open. Typing is timed before the first app opens and
 * again after the last, so the client is its own yardstick there, while opening is held against a
 * fixed time. Both results go to `clientBench`.
 */
import type { Page } from 'playwright-core';
import { clientBench } from '../tools/client-bench';
import { median, timeToElement } from '../tools/measure';

const TIMES = 7;
const OPEN_APPS = 20;
const ACCEPTABLE_MS = 300;

const toBench = (page: Page) => page.locator('.nav-item', { hasText: '工作台' }).click();
const listed = (page: Page, id: string) => page.locator(`.workbench-panel [data-app-id="${id}"]`);

/** From the click to the first words of the app on the screen. */
async function openApp(page: Page, id: string): Promise<number> {
  // The handle keeps the object in the page, where the listener fills it in at the click, to be
  // read once the app has painted.
  const clicked = await page.evaluateHandle(() => {
    const click = { at: 0 };
    addEventListener(
      'pointerdown',
      ({ timeStamp }) => {
        // An event's time counts from the start of its own document. With `timeOrigin` added it
        // can be compared with a time taken inside the app's frame.
        click.at = performance.timeOrigin + timeStamp;
      },
      { capture: true, once: true },
    );
    return click;
  });
  await listed(page, id).click();
  const frame = page.frameLocator(`.workbench iframe[data-h5app_ifr_id="${id}"]`);
  // It greets the user once it has talked with the client.
  const greeting = frame.locator('h1 small', { hasText: '张三' });
  await greeting.waitFor();
  const painted = await greeting.evaluate(() => {
    const [first] = performance.getEntriesByName('first-contentful-paint');
    // Without a paint entry the result is NaN rather than a number that looks plausible.
    return performance.timeOrigin + (first?.startTime ?? Number.NaN);
  });
  return painted - (await clicked.evaluate(({ at }) => at));
}

async function typingTime(page: Page): Promise<number> {
  await page.locator('.nav-item', { hasText: '聊天' }).click();
  await page.locator('.im-aside li', { hasText: '李四' }).first().click();
  const editor = page.getByRole('textbox', { name: '消息输入框' });
  await editor.click();
  const times: number[] = [];
  for (let count = 0; count < TIMES; count += 1) {
    // For a count of 2 the field holds "aa" and the key makes it "aab", so each round waits for a
    // text that no round before has shown.
    const words = `${'a'.repeat(count)}b`;
    await editor.fill('a'.repeat(count));
    times.push(await timeToElement(page, () => page.keyboard.press('b'), '[role=textbox]', words));
  }
  await editor.fill('');
  return median(times);
}

export default clientBench(async ({ server, page }) => {
  const { apps } = server.world;
  const [first] = [...apps.values()];
  if (!first) throw new Error('The sample organisation has no app');
  for (let count = 0; count < OPEN_APPS; count += 1) {
    apps.set(`app${count}`, { ...first, id: `app${count}`, name: `App ${count}`, pinned: false });
  }
  const typedBefore = await typingTime(page);

  await toBench(page);
  const opened: number[] = [];
  // Opened without being counted, so the median comes from the 19 apps after it.
  await openApp(page, 'app0');
  for (let count = 1; count < OPEN_APPS; count += 1) {
    await page.locator('.workbench-tab').first().getByRole('tab').click();
    opened.push(await openApp(page, `app${count}`));
  }
  const typedAfter = await typingTime(page);

  return [
    {
      name: 'click on an app to its first words',
      measured: median(opened),
      yardstick: ACCEPTABLE_MS,
      unit: 'ms',
      atMost: 1,
    },
    {
      name: `key to letter with ${OPEN_APPS} apps open, beside none`,
      measured: typedAfter,
      yardstick: typedBefore,
      unit: 'ms',
      atMost: 1.5,
    },
  ];
});
