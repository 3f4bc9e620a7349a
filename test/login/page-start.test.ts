/*
 * Checks how the built page starts, in the desktop window, from a server in a browser, and
 * straight from its file. The first two tests look at a good start: shell, classes, order of style
 * sheets, preloading, the question before leaving. The others break a script on its way to the
 * page and watch it recover by loading anew, or show what the user can do. They need a finished
 * build in the out folder, and the browser tests share one browser but open a page each.
 */
import { mkdirSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { type Browser, chromium } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findBrowser } from '../../scripts/browser';
import { startServer } from '../../server/index';
import { launch } from '../tools/launch';

const out = fileURLToPath(new URL('../../out', import.meta.url));
const file = pathToFileURL(join(out, 'dist/index.html')).href;
/**
 * Matches as soon as the application has put anything into its root element; an empty root counts
 * as a failed start.
 */
const SHELL = '#app-main > *';

let browser: Browser;
beforeAll(async () => {
  browser = await chromium.launch({ executablePath: findBrowser() });
});
afterAll(() => browser.close());

test('the desktop window starts the shell from the application’s files', async () => {
  // Wherever the user's folders lie, and in whatever letters the system writes.
  const home = join(mkdtempSync(join(tmpdir(), 'pellin-')), '张三');
  // mkdtempSync has made the parent folder, but not the one with the Chinese name.
  mkdirSync(home);
  const client = await launch({ system: 'windows 10.0.19045', home, env: { LC_ALL: 'C' } });
  const page = await client.page('dist/index.html');
  await page.waitForSelector(SHELL);
  await page.waitForSelector('body.is-mac.is-desktop-win.app-region-drag');
  expect(await page.evaluate('_tv_im_wss')).toBe(true);

  // The screens' style sheet comes last, so that its rules win over the kit's.
  const sheets = `[...document.styleSheets].flatMap(({ href }) => href ?? [])`;
  // Inline styles have no address and drop out of the list, so exactly these two files may remain,
  // in this order.
  expect(await page.evaluate(sheets)).toEqual([
    expect.stringContaining('/cdn/js/react-component-kv/'),
    expect.stringMatching(/dist\/main\.min\.css\?[0-9a-f]{20}$/),
  ]);

  // Scripts and style sheets that weren't preloaded: they would delay the start.
  const late = `(() => {
    const addresses = (kind) =>
      [...document.head.querySelectorAll(kind)].map(({ src, href }) => src ?? href);
    const near = new Set(addresses('link[rel=preload]'));
    return addresses('script[src], link[rel=stylesheet]').filter((address) => !near.has(address));
  })()`;
  // Scripts give their src, links their href. Whatever is left after the preloaded addresses are
  // taken away appears in the failure message by name.
  expect(await page.evaluate(late)).toEqual([]);

  // After the mouse is released, the class is removed and set again, so that the window computes
  // its drag region anew.
  await page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        // A resize does the same, so late ones are kept from the page.
        addEventListener('resize', (event) => event.stopImmediatePropagation(), true);
        // Remembers whether the class was missing at the last look. Removal sets it to true, and
        // the class's return then resolves the promise. Were the class removed and set within one
        // turn, the observer would see it present both times and the test would go on waiting.
        let isGone = false;
        new MutationObserver(() => {
          const isDraggable = document.body.classList.contains('app-region-drag');
          if (isGone && isDraggable) resolve();
          isGone = !isDraggable;
        }).observe(document.body, { attributeFilter: ['class'] });
        // Sent after the observer is in place, since the change would otherwise go unseen.
        document.body.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
      }),
  );
  await client.close();
});

test('a browser gets the same page from a server, and asks before it leaves', async () => {
  const server = await startServer({ content: out });
  const page = await browser.newPage();
  await page.goto(`${server.address}/?widget=1`);
  await page.waitForSelector(SHELL);
  expect(await page.getAttribute('body', 'class')).toMatch(/^is-web\b/);
  expect(await page.getAttribute('html', 'class')).toBe('browser-widget');

  await page.click('body'); // a page that nobody has touched may not ask
  // Waiting begins before the reload is set off, so the dialog can't slip by.
  const asked = page.waitForEvent('dialog');
  // The timer lets evaluate() return first. A reload from within it would be held up by the
  // dialog, which is answered further down.
  await page.evaluate('void setTimeout(() => location.reload())');
  const dialog = await asked;
  expect(dialog.type()).toBe('beforeunload');
  // A browser may forget to close a page that is just being loaded.
  const reloaded = page.waitForEvent('load');
  await dialog.accept();
  await reloaded;
  await page.close();
  await server.close();
});

test('a script error that leaves the page empty loads it anew', async () => {
  const page = await browser.newPage();
  const broken = { body: 'throw new Error("broken")' };
  // Breaks the first load alone; the second gets the real script and must fill the page.
  await page.route(/main\.min\.js/, (route) => route.fulfill(broken), { times: 1 });
  await page.goto(file);
  await page.waitForSelector(SHELL);
  await page.close();
});

test('a page that stays empty is loaded anew twice, and then says what to do', async () => {
  const page = await browser.newPage();
  let starts = 0;
  await page.route(/main\.min\.js/, (route) => {
    starts += 1;
    return route.fulfill({ body: 'throw new Error("broken")' });
  });
  await page.goto(file);
  // Waits for the element to be attached, not visible, because the texts are looked up separately
  // below.
  await page.waitForSelector('.has-failed', { state: 'attached' });
  // The texts come from the style sheet as content of ::before and ::after. They aren't part of
  // the document, so text locators can't find them, and the computed style is read instead.
  const said = (part: string) =>
    page.evaluate(
      (pseudo) =>
        getComputedStyle(document.getElementById('app-main') ?? document.body, pseudo).content,
      part,
    );
  expect(await said('::before')).toContain('请退出 Pellin 后重新打开');
  expect(await said('::after')).toContain('quit Pellin and start it again');
  // The first load and two more: the page gives up after the third failure and doesn't go on
  // reloading.
  expect(starts).toBe(3);
  await page.close();
});

test('a module that can’t be loaded leaves the texts that say what to do', async () => {
  const page = await browser.newPage();
  // The main script itself stays intact here; a module that it needs is missing.
  await page.route(/react-dom/, (route) => route.abort());
  await page.goto(file);
  const hint = `getComputedStyle(document.getElementById('app-main'), '::after').content`;
  await expect.poll(() => page.evaluate(hint)).toMatch(/(Command|Ctrl)\+R/);
  await page.close();
});
