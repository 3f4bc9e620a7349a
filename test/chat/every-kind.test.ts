/*
 * Goes through one message of each kind in a conversation, checks that nothing sticks out at the
 * sides, and opens whatever a click can open. This is repeated for each mix of colours, language
 * and width, on one server, client and page that all the runs share. Each run therefore has to
 * close what it opened and leave the list ready for the next. Only a change of language loads the
 * page anew, and `spoken` carries the current language from run to run.
 */
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../server/index';
import { LUNCH } from '../../server/world/sample/groups';
import { clickToClose } from '../tools/closing';
import { oneOfEachKind, postTo } from '../tools/kinds';
import type { Client } from '../tools/launch';
import { startLoggedIn, untilLoggedIn } from '../tools/login-screen';
import { rowOf } from '../tools/opened';

let server: RunningServer;
let client: Client;
let page: Page;
let list: Locator;

beforeAll(async () => {
  server = await startServer();
  postTo(server.world, LUNCH, oneOfEachKind(server.world));
  ({ client, page } = await startLoggedIn(server));
  await rowOf(page, 'Lunch & Learn').click();
  // A locator is looked up afresh at each use, so this one still works after `speak` has reloaded
  // the page.
  list = page.locator('.im-content-list');
});

afterAll(async () => {
  // Either may be unset if the setup failed halfway, hence the question marks.
  await client?.close();
  await server?.close();
});

/** What a click opens inside the window, by what is clicked. Esc closes it. */
const OPENED = {
  '.msg-video-box': '.video-player',
  '.msg-person .card-button': '[role=dialog]',
  '.quote-box': '.quote-popup',
  '.msg-notice-head': '[role=dialog]',
  '.msg-combine .card-button': '.combine-detail',
};
/**
 * Kept apart from `OPENED`, because these open in a page of their own and not inside the window.
 */
const PICTURES = ['.msg-bubble-body-img .pic-frame', '.mixed-img-item'];

/** What lies beyond the edges of the list or of the window. */
const beyond = (box: Element, selector: string): string[] => {
  // Playwright runs this function inside the page, so it can use only its arguments and what the
  // browser offers. With a box from 300 to 800, an element ending at 800.6 passes as rounding, and
  // one ending at 801.5 is reported. Elements without width are skipped.
  const { left, right } = box.getBoundingClientRect();
  return [...box.querySelectorAll(selector)]
    .filter((element) => {
      const place = element.getBoundingClientRect();
      return place.width > 0 && (place.left < left - 1 || place.right > right + 1);
    })
    .map(({ className }) => String(className));
};

async function openAll(): Promise<void> {
  for (const [control, opened] of Object.entries(OPENED)) {
    await list.locator(control).last().click();
    const shown = page.locator(opened).last();
    await shown.waitFor();
    // The control stands on both sides of the comparison so that a failure tells which one it was.
    expect([control, await page.locator('body').evaluate(beyond, opened)]).toEqual([control, []]);
    await page.keyboard.press('Escape');
    await shown.waitFor({ state: 'hidden' });
  }
  for (const control of PICTURES) {
    const picture = list.locator(control).last();
    await picture.scrollIntoViewIfNeeded();
    // While the picture is a placeholder, a click only loads it.
    await expect.poll(() => picture.getAttribute('class')).not.toContain('img-placeholder');
    // The id is read before the click, to prove below that the viewer shows this very picture.
    const fid = await picture.locator('img').getAttribute('data-fid');
    await picture.click();
    const viewer = await client.page('pic-preview');
    await expect.poll(() => viewer.locator('.picture img').getAttribute('src')).toContain(fid);
    await viewer.keyboard.press('Escape');
  }
  const voice = list.locator('.msg-audio').last();
  await voice.getByRole('button').click();
  await expect.poll(() => voice.getAttribute('class')).toContain('is-playing');
  // The page is shared, so a voice left playing would satisfy the check above in the next run
  // without a click having done anything.
  await voice.getByRole('button').click();
}

/**
 * Has to match the language in which the page first appears, or the first `speak` would wrongly
 * reload or wrongly do nothing.
 */
let spoken = 'zh';

/** Pages, files and mini-apps open outside of the window. */
async function openOutside(): Promise<void> {
  const opened = async () => (await client.opened()).length;
  // The count goes on growing through all the runs, so it is compared with its value at the start:
  // one more after the link, two more after the file.
  const before = await opened();
  await list.locator('.msg-bubble-body-url .link-card').last().click();
  await expect.poll(opened).toBe(before + 1);

  const file = list.locator('.msg-file').last();
  const download = file.getByRole('link').first();
  // `isVisible` answers at once without waiting. In a later run the file may already be there,
  // with no link left to click.
  if (await download.isVisible()) await download.click();
  // A downloaded file has two buttons, one that is still loading only one.
  await file.getByRole('button').nth(1).waitFor();
  await file.getByRole('button').first().click();
  await expect.poll(opened).toBe(before + 2);

  await list.locator('.msg-mini .card-button').last().click();
  const app = await client.page('.localhost:');
  await clickToClose(app.getByTitle(spoken === 'en' ? 'Close' : '关闭', { exact: true }));
}

/** The page begins anew in another language, in the same conversation. */
async function speak(language: string): Promise<void> {
  if (language === spoken) return;
  // The wait begins before the language is set, since the load could otherwise be over before
  // anybody listens for it.
  const isThere = page.waitForEvent('load');
  await page.evaluate((to) => void window._zxLang?.setLang(to, true), language);
  await isThere;
  await untilLoggedIn(page);
  spoken = language;
}

/**
 * Gives eight views. Width changes fastest and colours slowest, so the language changes only three
 * times: at the third, the fifth and the seventh view.
 */
const VIEWS = (['light', 'dark'] as const).flatMap((colorScheme) =>
  (['zh', 'en'] as const).flatMap((language) =>
    [800, 1400].map((width) => [colorScheme, language, width] as const),
  ),
);

test.each(VIEWS)('every kind of message is shown and opens: %s, %s, %i pixels', async (...view) => {
  const [colorScheme, language, width] = view;
  await page.setViewportSize({ width, height: 800 });
  await page.emulateMedia({ colorScheme });
  await speak(language);
  // The checks below do not wait, and an empty list would pass them. This text also shows that the
  // messages are drawn in the right language.
  await list.getByText({ zh: '暂不支持显示', en: "can't be shown" }[language]).last().waitFor();
  expect(await list.evaluate(beyond, '.im-content-list-item *')).toEqual([]);
  await openAll();
  await openOutside();
});
