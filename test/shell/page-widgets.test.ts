/*
 * Drives the gallery's page widgets with mouse and keys: calendars, menus, a resizable edge, a
 * draggable window and hints. The gallery is loaded once in a window of 900 by 640, and the tests
 * share that page without a reload. Each therefore has to close what it opened and to restore the
 * window's size, and some start from where the one before has left a widget.
 */
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findBrowser } from '../../scripts/browser';
import { buildGallery } from '../../scripts/gallery';

let browser: Browser;
let page: Page;

beforeAll(async () => {
  const address = await buildGallery();
  browser = await chromium.launch({ executablePath: findBrowser() });
  page = await browser.newPage({ viewport: { width: 900, height: 640 } });
  await page.goto(`${address}?en`);
});
afterAll(() => browser.close());

const section = (name: string) => page.locator(`section[aria-label="${name}"]`);
/**
 * Measured from the window's corner, so what is to be dragged has to be scrolled into view before.
 * It throws when there is no box, so a test doesn't go on with made-up coordinates.
 */
const boxOf = async (selector: string) => {
  const box = await page.locator(selector).boundingBox();
  if (!box) throw new Error(`${selector} isn't shown`);
  return box;
};

test('a calendar in a dialog opens by one click, stays, and closes by a click beside it', async () => {
  await section('Date and time').getByText('In a dialog').click();
  const panel = page.locator('.panel-datepicker-box');
  await page.locator('.kv-modal input').click();
  // Gives a calendar that mistakes the opening click for one beside it the time to close.
  await page.waitForTimeout(100);
  expect(await panel.isVisible()).toBe(true);

  // Turning the month and clicking in the title are clicks within the panel, so they must not
  // close it.
  await panel.locator('.datepicker-next-month-btn').click();
  await panel.locator('.datepicker-title button').first().click();
  expect(await panel.isVisible()).toBe(true);
  await page.locator('.kv-modal--title').click();
  expect(await panel.isVisible()).toBe(false);

  await page.locator('.kv-modal input').press('Enter');
  // A part of the label is enough, so this finds a date that ends in -15, whatever month is shown.
  await panel.getByLabel('-15').first().click();
  expect(await panel.isVisible()).toBe(false);
  expect(await page.locator('.kv-modal input').inputValue()).toMatch(/-15$/);
  // The dialog would otherwise cover the page for the tests that follow.
  await page.locator('.kv-modal').getByText('Cancel').click();
});

test('a click into another field closes a calendar and keeps the focus there', async () => {
  await section('Date and time').locator('input').first().click();
  const panel = page.locator('.panel-datepicker-box:visible');
  await panel.waitFor();
  const other = section('Fields').locator('input').first();
  await other.click();
  await panel.waitFor({ state: 'detached' });
  // The closing calendar must not pull the focus back to its own field, as it does when it is left
  // by the keys.
  expect(await other.evaluate((element) => element.matches(':focus'))).toBe(true);
});

test('the keys alone pick a day and a time, and come back to the field', async () => {
  const field = section('Date and time').locator('input').nth(2);
  await field.press('Enter');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  expect(await page.evaluate(() => document.activeElement?.textContent)).toBe('OK');
  // One step beyond the OK button. Escape has to lead back to the field from there too.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Escape');
  await expect.poll(() => field.evaluate((element) => element.matches(':focus'))).toBe(true);

  const day = section('Date and time').locator('input').first();
  await day.press('Enter');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect.poll(() => day.evaluate((element) => element.matches(':focus'))).toBe(true);
  // Enter opened the calendar, the arrow moved to a day and the second Enter took it, so the field
  // isn't empty any more.
  expect(await day.inputValue()).not.toBe('');
});

test('a context menu stays in the window, and the keys choose from it without taking the focus', async () => {
  const place = section('Context menu, panel menu');
  await place.scrollIntoViewIfNeeded();
  const button = place.getByRole('button', { name: 'Context menu' });
  await button.focus();
  // Asks for the menu 5 pixels from the lower right corner, where it can't fit, so it has to be
  // moved inwards.
  await page.evaluate(() =>
    globalThis.__zxRightMenus__?.show({ top: 635, left: 895, list: [[{ title: 'Copy' }]] }),
  );
  const menu = await boxOf('.panel-right-bar');
  expect(menu.x + menu.width).toBeLessThanOrEqual(900);
  expect(menu.y + menu.height).toBeLessThanOrEqual(640);

  // Closes the menu that the script opened before another is opened by key.
  await page.mouse.click(5, 5);
  await button.press('Enter');
  // Up from a menu just opened goes to its last entry, and the toast tells that this was the one
  // chosen.
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('Enter');
  expect(await page.locator('.message-notice').textContent()).toBe('Delete');
  expect(await page.locator('.panel-right-bar').count()).toBe(0);
  // The keys steered the menu while the button kept the focus.
  expect(await button.evaluate((element) => element.matches(':focus'))).toBe(true);
});

test.each(['Shift+F10', 'ContextMenu'])(
  'a context menu opened by %s is walked through by keys, which type nothing behind it',
  async (key) => {
    const field = section('Context menu, panel menu').getByRole('textbox');
    await field.fill('draft');
    await field.press(key);
    const reached = page.locator('.right-menus-item.active');
    // From each key to the entry that it has to reach, walked through in this order. The empty key
    // stands for the state right after opening; f jumps to the entry that starts with that letter.
    const steps = { '': 'Copy', ArrowUp: 'Delete', Home: 'Copy', End: 'Delete', f: 'Forward' };
    for (const [step, title] of Object.entries(steps)) {
      if (step) await page.keyboard.press(step);
      // Comparing the whole list also proves that no second entry is marked.
      expect(await reached.allTextContents()).toEqual([title]);
    }
    // What is disabled is passed over.
    await page.keyboard.press('ArrowDown');
    expect(await reached.textContent()).toBe('Add to favourites');
    await page.keyboard.press('Escape');
    expect(await page.locator('.panel-right-bar').count()).toBe(0);
    // The field has kept the focus throughout, so the f pressed for the menu could have ended up
    // in it.
    expect(await field.inputValue()).toBe('draft');
    expect(await field.evaluate((element) => element.matches(':focus'))).toBe(true);
  },
);

test('a panel menu takes the focus and gives it back', async () => {
  const button = section('Context menu, panel menu').getByRole('button', { name: 'More' });
  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  await button.press('Enter');
  // Unlike the context menu above, this one moves the focus to its first entry, so it has to be
  // given back in the end.
  await expect.poll(focused).toBe('Send card');
  await page.keyboard.press('r');
  expect(await focused()).toBe('Remove contact');
  await page.keyboard.press('Escape');
  await expect.poll(focused).toBe('More');
  expect(await page.locator('.panel-meun-list-box').count()).toBe(0);
});

test('an edge is dragged between its limits', async () => {
  // The middle of the right edge as the pointer has to meet it, and the width to compare.
  const edge = async () => {
    const { x, y, width, height } = await boxOf('.resizable');
    return { x: x + width, y: y + height / 2, width };
  };
  await page.locator('.resizable').scrollIntoViewIfNeeded();
  const start = await edge();
  // The vertical position stays that of the start, since a change of width is what counts. Returns
  // the width after the button has been let go.
  const drag = async (from: number, by: number) => {
    await page.mouse.move(from, start.y);
    await page.mouse.down();
    await page.mouse.move(from + by, start.y, { steps: 3 });
    await page.mouse.up();
    return (await edge()).width;
  };
  expect(await drag(start.x - 10, 50)).toBe(200); // too far from the edge
  // Two pixels inside the edge still grab it, and 200 + 40 = 240. The edge now lies at start.x +
  // 40, so the next drag begins at + 38; it stops at the limit of 260, and from + 58 the last one
  // stops at 150.
  expect(await drag(start.x - 2, 40)).toBe(240);
  expect(await drag(start.x + 38, 500)).toBe(260);
  expect(await drag(start.x + 58, -500)).toBe(150);
});

test('a window that is dragged out of the page stops at its edges', async () => {
  await page.locator('.draggable').scrollIntoViewIfNeeded();
  const { x, y } = await boxOf('.draggable');
  await page.mouse.move(x + 5, y + 5);
  await page.mouse.down();
  await page.mouse.move(x - 2000, y + 5, { steps: 3 });
  expect((await boxOf('.draggable')).x).toBe(0);
  // The button is still down. The pointer was put down at x + 5, so x + 25 means 20 to the right
  // of the start: the way beyond the edge isn't added up, and the window follows the pointer again
  // at once.
  await page.mouse.move(x + 25, y + 5);
  await page.mouse.up();
  // A precision of -0.5 allows a difference of about 1.6 pixels, half of 10 to the power of 0.5.
  expect((await boxOf('.draggable')).x).toBeCloseTo(x + 20, -0.5);
  // The button is up, so this move must not take the window along.
  await page.mouse.move(x, y);
  expect((await boxOf('.draggable')).x).toBeCloseTo(x + 20, -0.5);
});

test('a window that was dragged to the edge stays on a page that gets narrower', async () => {
  const { x, y } = await boxOf('.draggable');
  await page.mouse.move(x + 5, y + 5);
  await page.mouse.down();
  await page.mouse.move(x + 2000, y + 5, { steps: 3 });
  await page.mouse.up();
  // The window stands at the right edge of 900, so it would lie outside a page of 600 if it kept
  // its place.
  await page.setViewportSize({ width: 600, height: 640 });
  const right = async () => {
    const box = await boxOf('.draggable');
    return box.x + box.width;
  };
  await expect.poll(right).toBeLessThanOrEqual(600);
  // The following tests count on the first size.
  await page.setViewportSize({ width: 900, height: 640 });
});

test('a hint shows when the pointer rests, not when it passes', async () => {
  const anchor = section('Tabs, switch, check box, list, hint').getByText('Hint', { exact: true });
  const hint = page.locator('.panel-tooltip.shown');
  await anchor.hover();
  // Shorter than the rest that makes the hint show. The longer wait after leaving would reveal a
  // hint that was still on its way.
  await page.waitForTimeout(200);
  await page.mouse.move(5, 5);
  await page.waitForTimeout(500);
  expect(await hint.count()).toBe(0);
  await anchor.hover();
  await hint.waitFor();
  await page.mouse.move(5, 5);
  // The hint may stay in the document, so what is awaited is that none is marked as shown.
  await page.waitForFunction(() => !document.querySelector('.panel-tooltip.shown'));
});

test('hostile texts stay texts, and stay where they belong', async () => {
  const place = section('Hostile texts');
  await place.getByRole('button', { name: 'Show' }).click();
  const anchor = place.getByText('Name', { exact: true });
  await anchor.evaluate((element) => element.scrollIntoView({ block: 'center' }));
  await anchor.hover();
  await page.locator('.panel-tooltip.shown').waitFor();
  await place.getByRole('button', { name: 'Menus and toast' }).click();
  const selector = '.message-notice, .panel-meun-list-box, .panel-right-bar, .panel-tooltip';
  // Makes sure that the boxes are there, as the check for those outside the window would pass with
  // none at all.
  expect(await page.locator(selector).count()).toBeGreaterThanOrEqual(4);
  const outside = await page.locator(selector).evaluateAll((boxes) =>
    boxes
      .filter((box) => {
        const { left, top, right, bottom } = box.getBoundingClientRect();
        // The smallest distance to the four edges, negative as soon as one of them is crossed.
        return Math.min(left, top, innerWidth - right, innerHeight - bottom) < 0;
      })
      .map((box) => box.className),
  );
  expect(outside).toEqual([]);
  const parts = place.locator('*');
  const { x = 0, width = 0 } = (await place.boundingBox()) ?? {};
  const ends = await parts.evaluateAll((all) =>
    all.map((part) => part.getBoundingClientRect().right),
  );
  // The part that reaches furthest to the right still has to end within the section.
  expect(Math.max(...ends)).toBeLessThanOrEqual(x + width);
  expect(await page.locator('img[src=x]').count()).toBe(0);
});

test('an apostrophe stands within its word, in Chinese pages too', async () => {
  // Measures the word with and without its apostrophe in a span marked as Chinese, where a font
  // may give that sign the width of a whole character. If the word alone is 40 pixels wide, it has
  // to stay below 46 with it.
  const [without = 0, withIt = 0] = await page.evaluate(() =>
    ['Whats', 'What’s'].map((textContent) => {
      const word = Object.assign(document.createElement('span'), { lang: 'zh-CN', textContent });
      document.body.append(word);
      const { width } = word.getBoundingClientRect();
      word.remove();
      return width;
    }),
  );
  expect(withIt - without).toBeLessThan(6);
});
